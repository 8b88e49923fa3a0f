#include "platform/JsToGame.h"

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

void JsToGame::OnRecordGLBufferData(int32_t glBufferDataSize) { recordGLBufferData(glBufferDataSize); }
