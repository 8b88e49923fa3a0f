// The callback types that scripts can supply, by their script names; the list at the end is the registry's
// order.
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Delegate.h"
#include "engine/Math.h"
#include "script/ScriptValue.h"

namespace engine {
class AsyncOperation;
class PlayableDirector;
class Sprite;
class Texture;
class SceneObject;
struct RaycastHit;
}  // namespace engine
class Canvas;
class ListViewCell;
class PointerEventData;

template <size_t N>
struct CallbackName {
    char text[N];
    constexpr CallbackName(const char (&t)[N]) { std::copy_n(t, N, text); }
};
template <CallbackName N>
struct Named {
    static constexpr std::string_view Name{N.text};
};
template <class Signature, CallbackName N>
using NamedDelegate = base::Delegate<Signature, Named<N>>;

// Objects of packages whose classes the scripts know by their run-time type.
using PackageObject = std::shared_ptr<base::Typed>;
using ByteArray = std::shared_ptr<std::vector<uint8_t>>;

using Callback = NamedDelegate<void(), "Callback">;
using Callback_float = NamedDelegate<void(float), "Callback_float">;
using Callback_Director =
    NamedDelegate<void(const engine::Ref<engine::PlayableDirector>&), "Callback_Director">;
using Callback_bool_string = NamedDelegate<void(bool, const std::string&), "Callback_bool_string">;
using Callback_int = NamedDelegate<void(int32_t), "Callback_int">;
using Callback_bool = NamedDelegate<void(bool), "Callback_bool">;
using Callback_float_float = NamedDelegate<void(float, float), "Callback_float_float">;
using Callback_bool_int = NamedDelegate<void(bool, int32_t), "Callback_bool_int">;
using Callback_string = NamedDelegate<void(const std::string&), "Callback_string">;
using Callback_Texture = NamedDelegate<void(const engine::Ref<engine::Texture>&), "Callback_Texture">;
using Match_string = NamedDelegate<bool(const std::string&), "Match_string">;
using Match_Sprite = NamedDelegate<bool(const engine::Ref<engine::Sprite>&), "Match_Sprite">;
using Callback_SceneObject_int_int =
    NamedDelegate<void(const engine::Ref<engine::SceneObject>&, int32_t, int32_t),
                  "Callback_SceneObject_int_int">;
using Callback_int_SceneObject =
    NamedDelegate<void(int32_t, const engine::Ref<engine::SceneObject>&), "Callback_int_SceneObject">;
using Callback_strings = NamedDelegate<void(const std::vector<std::string>&), "Callback_strings">;
using Callback_double = NamedDelegate<void(double), "Callback_double">;
using Callback_int_EngineObject =
    NamedDelegate<void(int32_t, const engine::Ref<engine::Object>&), "Callback_int_EngineObject">;
using Callback_SceneObject =
    NamedDelegate<void(const engine::Ref<engine::SceneObject>&), "Callback_SceneObject">;
using Callback_string_AnimStateInfo =
    NamedDelegate<void(const std::string&, const PackageObject&), "Callback_string_AnimStateInfo">;
using Callback_UICanvas = NamedDelegate<void(const engine::Ref<Canvas>&), "Callback_UICanvas">;
using Callback_AsyncOp =
    NamedDelegate<void(const std::shared_ptr<engine::AsyncOperation>&), "Callback_AsyncOp">;

// Listeners of UI events.
using EventAction = NamedDelegate<void(), "EventAction">;
using EventAction_bool = NamedDelegate<void(bool), "EventAction_bool">;
using EventAction_string = NamedDelegate<void(const std::string&), "EventAction_string">;
using EventAction_float = NamedDelegate<void(float), "EventAction_float">;
using EventAction_Vec2 = NamedDelegate<void(engine::Vector2), "EventAction_Vec2">;
using EventAction_int = NamedDelegate<void(int32_t), "EventAction_int">;

// Nested in the client's classes.
using ClickGroundDelegate =
    NamedDelegate<void(const engine::RaycastHit&), "ClickManager.ClickGroundDelegate">;
using PointerEventDelegate = NamedDelegate<void(const std::shared_ptr<PointerEventData>&),
                                           "Kestrel.EventTriggerListener.PointerEventDelegate">;
using GetCellSizeDelegate = NamedDelegate<engine::Vector2(int32_t), "Kestrel.ListView.GetCellSizeDelegate">;
using DropCallBackAction = NamedDelegate<void(const ScriptValue&, const engine::Ref<engine::SceneObject>&),
                                         "UIDrag.DropCallBackAction">;
using ListNumberOfCellsDelegate = NamedDelegate<int32_t(), "ListViewSimpleDelegate.NumberOfCellsDelegate">;
using ListCellSizeDelegate = NamedDelegate<int32_t(int32_t), "ListViewSimpleDelegate.CellSizeDelegate">;
using ListCellRefreshDelegate = NamedDelegate<void(const engine::Ref<ListViewCell>&, int32_t, int32_t),
                                              "ListViewSimpleDelegate.CellRefreshDelegate">;
using PageNumberOfCellsDelegate = NamedDelegate<int32_t(), "PageViewSimpleDelegate.NumberOfCellsDelegate">;
using PageCellRefreshDelegate = NamedDelegate<void(int32_t, const engine::Ref<engine::SceneObject>&),
                                              "PageViewSimpleDelegate.CellRefreshDelegate">;
using ReceiveMessageDelegate =
    NamedDelegate<void(std::string_view, int32_t), "WebGLSocketNetClient.ReceiveMessageDelegate">;
using ReceiveDelegate =
    NamedDelegate<void(const ByteArray&, int32_t), "QelEngine.WebGL.BaseNetClient.ReceiveDelegate">;
using DisconnectDelegate = NamedDelegate<void(), "QelEngine.WebGL.BaseNetClient.DisconnectDelegate">;
using ConnectDelegate = NamedDelegate<void(bool), "QelEngine.WebGL.BaseNetClient.ConnectDelegate">;
using GetSceneNameDelegate =
    NamedDelegate<std::optional<std::string>(int32_t), "QelEngine.WebGL.RSceneEngine.GetSceneNameDelegate">;

// Of packages.
using ScrollingChangedDelegate =
    NamedDelegate<void(const engine::Ref<engine::Object>&, bool), "ScrollingChangedDelegate">;
using SwipeBeganHandler = NamedDelegate<void(const PackageObject&), "SwipeBeganHandler">;
using SwipeMovedHandler = NamedDelegate<void(const PackageObject&), "SwipeMovedHandler">;
using SwipeEndedHandler = NamedDelegate<void(const PackageObject&), "SwipeEndedHandler">;
using PinchChangedHandler = NamedDelegate<void(const PackageObject&), "PinchChangedHandler">;
using TapHandler = NamedDelegate<void(const PackageObject&), "TapHandler">;  // not registered
using TrackCallback = NamedDelegate<void(const PackageObject&), "TrackCallback">;
using TrackEventCallback =
    NamedDelegate<void(const PackageObject&, const PackageObject&), "TrackEventCallback">;
using TweenHook = NamedDelegate<void(), "TweenHook">;
using SampleReadCallback =
    NamedDelegate<void(const std::shared_ptr<std::vector<float>>&), "SampleReadCallback">;
using SamplePositionCallback = NamedDelegate<void(int32_t), "SamplePositionCallback">;

template <class... D>
struct TypeList {};

using CallbackTypes =
    TypeList<Callback, EventAction, EventAction_bool, Callback_float, EventAction_string, EventAction_float,
             Callback_Director, Callback_bool_string, Callback_int, Callback_bool, ClickGroundDelegate,
             Callback_float_float, Callback_bool_int, PointerEventDelegate, GetCellSizeDelegate,
             Callback_string, DropCallBackAction, ScrollingChangedDelegate, ListNumberOfCellsDelegate,
             ListCellSizeDelegate, ListCellRefreshDelegate, PageNumberOfCellsDelegate,
             PageCellRefreshDelegate, SwipeBeganHandler, SwipeMovedHandler, SwipeEndedHandler,
             PinchChangedHandler, Callback_Texture, TrackCallback, TrackEventCallback, Match_string,
             Match_Sprite, Callback_SceneObject_int_int, TweenHook, Callback_int_SceneObject,
             Callback_strings, Callback_double, ReceiveMessageDelegate, ReceiveDelegate, DisconnectDelegate,
             ConnectDelegate, Callback_int_EngineObject, Callback_SceneObject, GetSceneNameDelegate,
             SampleReadCallback, SamplePositionCallback, Callback_string_AnimStateInfo, Callback_UICanvas,
             EventAction_Vec2, EventAction_int, Callback_AsyncOp>;
