// Touches that the host sends as texts, for web pages and mini-game hosts.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/Delegate.h"
#include "core/ObjectPool.h"
#include "ui/events/BaseInputModule.h"

// The held touches as an input source of the UI.
class WebGLTouchInputOverride final : public BaseInput {
    TYPED(WebGLTouchInputOverride, BaseInput, "WebGLTouchInputOverride")

    struct TouchData {
        engine::Touch touch;
        int64_t timeStamp = 0;  // whole seconds, at the touch's start
    };

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;

    bool TouchSupported() const override { return true; }
    int32_t TouchCount() const override { return int32_t(_touches.size()); }
    engine::Touch GetTouch(int32_t index) const override;

    void OnTouchStart(int32_t identifier, engine::Vector2 position);
    void OnTouchMove(int32_t identifier, engine::Vector2 position);
    void OnTouchEnd(int32_t identifier, engine::Vector2 position);
    void OnTouchCancel(int32_t identifier, engine::Vector2 position);

private:
    using Pool = ObjectPool<TouchData>;

    TouchData* Find(int32_t identifier) const;
    TouchData& FindOrCreate(int32_t identifier, engine::Vector2 position);
    static void Move(TouchData& data, engine::TouchPhase phase, engine::Vector2 position);

    static Pool touchDataPool;
    std::vector<Pool::Element> _touches;  // in the order they were first seen
    engine::Ref<BaseInputModule> inputModule;
};

class WebGLTouch {
public:
    struct WebTouchItem {
        int32_t identifier = 0;
        engine::Vector2 position;
    };
    using TouchStartHandler = base::Delegate<void(int32_t, engine::Vector2), struct TouchStart>;
    using TouchDownHandler = base::Delegate<void(int32_t, engine::Vector2), struct TouchDown>;
    using TouchUpHandler = base::Delegate<void(int32_t, engine::Vector2), struct TouchUp>;
    using TouchCancelHandler = base::Delegate<void(int32_t, engine::Vector2), struct TouchCancel>;

    static bool IsUseWebGLTouch();
    static void Initialize();
    static void Dispose() {}  // the override goes with the root's tree

    // "id,x,y,id,x,y…"; a piece that is no integer fails the whole message.
    static void OnWebTouchStart(std::string_view info);
    static void OnWebTouchMove(std::string_view info);
    static void OnWebTouchEnd(std::string_view info);
    static void OnWebTouchCancel(std::string_view info);
    static std::vector<WebTouchItem> GetWebTouchList(std::string_view arg);

    static int32_t GetTouchCount();
    static engine::TouchPhase GetTouchPhase(int32_t index);

    static inline base::Event<TouchStartHandler> On_TouchStart;
    static inline base::Event<TouchDownHandler> On_TouchDown;  // for moves
    static inline base::Event<TouchUpHandler> On_TouchUp;
    static inline base::Event<TouchCancelHandler> On_TouchCancel;
    static inline engine::Ref<WebGLTouchInputOverride> touchInputOverride;  // gone with the root's tree
};
