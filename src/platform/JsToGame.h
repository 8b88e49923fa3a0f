// Receives the messages of the page that hosts a web build; the page finds it by its object's name.
#pragma once

#include <string>

#include "core/Singleton.h"

class JsToGame final : public Kestrel::PersistentSingleton<JsToGame> {
    TYPED(JsToGame, engine::Component, "JsToGame")

    static void Initialize();  // creates it, on web builds only

    void OnTouchStart(const std::string& info);
    void OnTouchMove(const std::string& info);
    void OnTouchEnd(const std::string& info);
    void OnTouchCancel(const std::string& info);
    void OnFocusCanvas(int32_t is_focus) { isFocusGame = is_focus != 0; }

    // For the profiles.
    void SetWebGLRenderInfo(const std::string& inforStr);
    void ConsoleErrorLog(const std::string& errorLog);
    void SetFrameDebugGLCmdNames(const std::string& glCmdNames);
    void OnCaptureFrameDebugCmdData(const std::string& frameCmdData);

    void OnRecordGLBufferData(int32_t glBufferDataSize);

    static inline void (*recordGLBufferData)(int32_t size) = [](int32_t) {};  // root/ fills it in
    static inline bool isFocusGame = true;
};
