/*
 * Hands each message of the page on to the part of the game it concerns and keeps none of it here.
 * Touches go to WebGLTouch, and only on a mobile web device, while the profile data goes to the
 * hooks of the core. Initialize needs the plat setting to be loaded, because IsWeb answers false
 * until then and no object would be created.
 */
#include "platform/JsToGame.h"

#include "core/ProfileHooks.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLDevice.h"
#include "platform/WebGLTouch.h"

void JsToGame::Initialize() {
    if (WebGLChannelAgent::IsWeb()) CheckInstance();
}

void JsToGame::OnTouchStart(const std::string& info) {
    if (WebGLDevice::IsMobileWeb()) WebGLTouch::OnWebTouchStart(info);
}
void JsToGame::OnTouchMove(const std::string& info) {
    if (WebGLDevice::IsMobileWeb()) WebGLTouch::OnWebTouchMove(info);
}
void JsToGame::OnTouchEnd(const std::string& info) {
    if (WebGLDevice::IsMobileWeb()) WebGLTouch::OnWebTouchEnd(info);
}
void JsToGame::OnTouchCancel(const std::string& info) {
    if (WebGLDevice::IsMobileWeb()) WebGLTouch::OnWebTouchCancel(info);
}

// Needs no null check as it starts out as a function that does nothing.
void JsToGame::OnRecordGLBufferData(int32_t glBufferDataSize) { recordGLBufferData(glBufferDataSize); }

void JsToGame::SetWebGLRenderInfo(const std::string& inforStr) {
    QelEngine::WebGL::GLRenderInfoHooks::RecordInfo(inforStr);
}
void JsToGame::ConsoleErrorLog(const std::string& errorLog) {
    QelEngine::WebGL::ErrorLogHooks::ConsoleErrorLog(errorLog);
}
void JsToGame::SetFrameDebugGLCmdNames(const std::string& glCmdNames) {
    QelEngine::WebGL::FrameDebugHooks::SetFrameDebugGLCmdNames(glCmdNames);
}
void JsToGame::OnCaptureFrameDebugCmdData(const std::string& frameCmdData) {
    QelEngine::WebGL::FrameDebugHooks::OnCaptureFrameDebugCmdData(frameCmdData);
}
