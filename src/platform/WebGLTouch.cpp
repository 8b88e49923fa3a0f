/*
 * Turns the host's touch messages into touches that the UI's input module can poll, and into
 * events. A message is split into touches; each one first updates the input source, if there is
 * one, and then raises the event. The source keeps one entry per identifier from the first start
 * or move on, and LateUpdate removes it after an end or cancel. Initialize attaches the source to
 * the event system's object and depends on the channel and the device's platform being known.
 */
#include "platform/WebGLTouch.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include "base/Parse.h"
#include "core/QELTime.h"
#include "engine/Engine.h"
#include "platform/WebGLChannelAgent.h"
#include "platform/WebGLDevice.h"
#include "ui/events/EventSystem.h"

using engine::TouchPhase;
using engine::Vector2;

// ---- the input source ---------------------------------------------------------------------------

WebGLTouchInputOverride::Pool WebGLTouchInputOverride::touchDataPool([](TouchData& data) { data = {}; });

// Fractions are cut off, so differences come in whole seconds: 12.9 and 14.1 give 14 - 12 = 2.
static int64_t WholeSeconds() { return int64_t(QelEngine::QELTime::GetFrameTime()); }

void WebGLTouchInputOverride::Awake() { inputModule = Get<BaseInputModule>(); }
// The module may be missing on this object, hence the test here and in OnDisable.
void WebGLTouchInputOverride::OnEnable() {
    if (inputModule) inputModule->inputOverride = this;
}
void WebGLTouchInputOverride::OnDisable() {
    if (inputModule) inputModule->inputOverride = nullptr;
}

// An ended touch stays visible for the frame its message came in.
void WebGLTouchInputOverride::LateUpdate() {
    // Began lasts for one frame. Without this step a finger held still would look newly pressed in
    // the next frame too.
    for (const auto& data : _touches)
        if (data->touch.phase == TouchPhase::Began) data->touch.phase = TouchPhase::Stationary;
    // The predicate also releases the entry to the pool. That works because it is applied exactly
    // once to each element.
    std::erase_if(_touches, [](const Pool::Element& data) {
        if (data->touch.phase != TouchPhase::Ended && data->touch.phase != TouchPhase::Canceled) return false;
        touchDataPool.Release(data);
        return true;
    });
}

engine::Touch WebGLTouchInputOverride::GetTouch(int32_t index) const {
    // An index out of range, negative ones included, gives a default touch.
    return index >= 0 && index < TouchCount() ? _touches[index]->touch : engine::Touch();
}

WebGLTouchInputOverride::TouchData* WebGLTouchInputOverride::Find(int32_t identifier) const {
    for (const auto& data : _touches)
        if (data->touch.fingerId == identifier) return data.get();
    return nullptr;
}

WebGLTouchInputOverride::TouchData& WebGLTouchInputOverride::FindOrCreate(int32_t identifier,
                                                                          Vector2 position) {
    // A known identifier keeps its entry and position; the caller sets the phase in both cases.
    if (TouchData* known = Find(identifier)) return *known;
    // The reference is to the data behind the pool's element, not to the vector's slot, so growth
    // of the vector doesn't move it.
    TouchData& data = *_touches.emplace_back(touchDataPool.Get());
    data.touch.fingerId = identifier;
    // Starting at the given position makes the delta 0 when a move is the first message for a
    // finger.
    data.touch.position = data.touch.rawPosition = position;
    data.touch.tapCount = 1;
    data.touch.pressure = data.touch.maximumPossiblePressure = 1;
    data.timeStamp = WholeSeconds();
    return data;
}

void WebGLTouchInputOverride::Move(TouchData& data, TouchPhase phase, Vector2 position) {
    data.touch.phase = phase;
    // Must precede the assignment of position, or the delta would be 0. From (10,20) to (15,18) it
    // is (5,-2).
    data.touch.delta = position - data.touch.position;
    data.touch.position = position;
    data.touch.deltaTime = float(WholeSeconds() - data.timeStamp);
}

// A start for an identifier that is still listed reuses its entry. If that touch had ended in the
// same frame, it is back at Began and LateUpdate keeps it.
void WebGLTouchInputOverride::OnTouchStart(int32_t identifier, Vector2 position) {
    TouchData& data = FindOrCreate(identifier, position);
    data.touch.phase = TouchPhase::Began;
    data.touch.position = data.touch.rawPosition = position;
    data.timeStamp = WholeSeconds();
}
void WebGLTouchInputOverride::OnTouchMove(int32_t identifier, Vector2 position) {
    Move(FindOrCreate(identifier, position), TouchPhase::Moved, position);
}
void WebGLTouchInputOverride::OnTouchEnd(int32_t identifier, Vector2 position) {
    // An end for an unknown finger creates nothing, unlike a move; cancel behaves the same.
    if (TouchData* data = Find(identifier)) Move(*data, TouchPhase::Ended, position);
}
void WebGLTouchInputOverride::OnTouchCancel(int32_t identifier, Vector2 position) {
    if (TouchData* data = Find(identifier)) Move(*data, TouchPhase::Canceled, position);
}

// ---- the host's messages ------------------------------------------------------------------------

bool WebGLTouch::IsUseWebGLTouch() {
    // The mobile web test needs the platform name, so WebGLDevice::Initialize has to come first.
    return WebGLChannelAgent::IsWeixin() || WebGLDevice::IsMobileWeb() || WebGLChannelAgent::IsByteGame();
}

void WebGLTouch::Initialize() {
    if (!IsUseWebGLTouch()) return;
    // GetOrAdd lets a repeated call find the existing component instead of adding a second one.
    if (auto object = engine::Current().Find("GameRoot/EventSystem"))
        touchInputOverride = object->GetOrAdd<WebGLTouchInputOverride>();
}

static int32_t ToInteger(std::string_view text) {
    if (const auto value = base::ToInteger<int32_t>(text)) return *value;
    throw std::runtime_error("no touch number: \"" + std::string(text) + '"');
}

std::vector<WebGLTouch::WebTouchItem> WebGLTouch::GetWebTouchList(std::string_view arg) {
    std::vector<std::string_view> pieces;
    while (!arg.empty()) {
        // Without a further comma find gives npos, and min turns that into the rest of the text.
        // The min below keeps remove_prefix within the text after the last piece.
        size_t end = std::min(arg.find(','), arg.size());
        pieces.push_back(arg.substr(0, end));
        arg.remove_prefix(std::min(end + 1, arg.size()));
    }
    std::vector<WebTouchItem> touches;
    // Takes complete groups of three. "1,10,20,2,30" gives one touch, 1 at (10,20); the leftover
    // "2" and "30" are dropped without being parsed.
    for (size_t i = 0; i + 3 <= pieces.size(); i += 3)
        touches.push_back(
            {ToInteger(pieces[i]), {float(ToInteger(pieces[i + 1])), float(ToInteger(pieces[i + 2]))}});
    return touches;
}

template <auto Update, class Event>
static void Dispatch(std::string_view info, const Event& event, bool lifted) {
    // The whole message is parsed before the first touch is handled, so a bad number throws before
    // anything has changed.
    for (const WebGLTouch::WebTouchItem& item : WebGLTouch::GetWebTouchList(info)) {
        if (lifted) EventSystem::UnUseRaycastStopOptimizeInSwipe(item.identifier);
        // Looked up for each touch, since a handler raised for the one before may have removed the
        // component. The event is raised even without it, and after the update, so handlers that
        // poll see the new state.
        if (auto* source = WebGLTouch::touchInputOverride.Get())
            (source->*Update)(item.identifier, item.position);
        event.Raise(item.identifier, item.position);
    }
}

void WebGLTouch::OnWebTouchStart(std::string_view info) {
    Dispatch<&WebGLTouchInputOverride::OnTouchStart>(info, On_TouchStart, false);
}
// Moves raise On_TouchDown, so its handlers may run many times for one finger.
void WebGLTouch::OnWebTouchMove(std::string_view info) {
    Dispatch<&WebGLTouchInputOverride::OnTouchMove>(info, On_TouchDown, false);
}
void WebGLTouch::OnWebTouchEnd(std::string_view info) {
    Dispatch<&WebGLTouchInputOverride::OnTouchEnd>(info, On_TouchUp, true);
}
void WebGLTouch::OnWebTouchCancel(std::string_view info) {
    Dispatch<&WebGLTouchInputOverride::OnTouchCancel>(info, On_TouchCancel, true);
}

int32_t WebGLTouch::GetTouchCount() { return touchInputOverride ? touchInputOverride->TouchCount() : 0; }

TouchPhase WebGLTouch::GetTouchPhase(int32_t index) {
    // An index at or past the count reads as Stationary, so without an input source index 0 does
    // too.
    return index < GetTouchCount() ? touchInputOverride->GetTouch(index).phase : TouchPhase::Stationary;
}
