// The callback types that scripts can supply.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Delegate.h"
#include "engine/Math.h"
#include "script/ScriptValue.h"

namespace engine {
// The signatures below name these types only inside Ref, shared_ptr or a reference, so a
// declaration is enough and the headers that define them need not be included here. Code that
// makes or receives such a call and touches the object has to include the full definition itself.
// Vector2 is different: EventAction_Vec2 takes it and GetCellSizeDelegate returns it by value, so
// a call needs the complete type, which comes in through an include. RaycastHit is declared with
// struct; keep that keyword the same as in its definition, since some compilers warn or form other
// symbol names when the two differ.
class AsyncOperation;
class PlayableDirector;
class Sprite;
class Texture;
class SceneObject;
struct RaycastHit;
}  // namespace engine
// These three live outside the engine namespace, and the callbacks below name them without a
// prefix. Moved into the block above, they would become engine::Canvas and so on, which are
// different types, and Callback_UICanvas, ListCellRefreshDelegate and PointerEventDelegate would
// no longer compile. How they are passed differs as well: Canvas and ListViewCell travel in an
// engine::Ref, PointerEventData in a shared_ptr.
class Canvas;
class ListViewCell;
class PointerEventData;

// A callback type and the name that scripts and reports know it by. The name is no template argument: it
// would stand, letter by letter, in every symbol made from the type.
#define CALLBACK(Type, name, ...)                     \
    struct Type##Name {                               \
        static constexpr std::string_view Name{name}; \
    };                                                \
    using Type = base::Delegate<__VA_ARGS__, Type##Name>;

// Objects of packages whose classes the scripts know by their run-time type.
using PackageObject = std::shared_ptr<base::Typed>;
using ByteArray = std::shared_ptr<std::vector<uint8_t>>;

// Each entry makes a small struct holding the name and an alias for a Delegate tagged with that
// struct. The tag keeps types with equal signatures apart: Callback, EventAction, TweenHook and
// DisconnectDelegate are all void(), yet four different types. The first argument is pasted into
// an identifier, so it must be one plain word and unique here, while the string may contain dots.
// That is why two nested types that both end in NumberOfCellsDelegate are told apart as
// ListNumberOfCellsDelegate and PageNumberOfCellsDelegate. New entries belong above the #undef at
// the end.
CALLBACK(Callback, "Callback", void())
CALLBACK(Callback_float, "Callback_float", void(float))
CALLBACK(Callback_Director, "Callback_Director", void(const engine::Ref<engine::PlayableDirector>&))
CALLBACK(Callback_bool_string, "Callback_bool_string", void(bool, const std::string&))
CALLBACK(Callback_int, "Callback_int", void(int32_t))
CALLBACK(Callback_bool, "Callback_bool", void(bool))
CALLBACK(Callback_float_float, "Callback_float_float", void(float, float))
CALLBACK(Callback_bool_int, "Callback_bool_int", void(bool, int32_t))
CALLBACK(Callback_string, "Callback_string", void(const std::string&))
CALLBACK(Callback_Texture, "Callback_Texture", void(const engine::Ref<engine::Texture>&))
CALLBACK(Match_string, "Match_string", bool(const std::string&))
CALLBACK(Match_Sprite, "Match_Sprite", bool(const engine::Ref<engine::Sprite>&))
CALLBACK(Callback_SceneObject_int_int, "Callback_SceneObject_int_int",
         void(const engine::Ref<engine::SceneObject>&, int32_t, int32_t))
CALLBACK(Callback_int_SceneObject, "Callback_int_SceneObject",
         void(int32_t, const engine::Ref<engine::SceneObject>&))
CALLBACK(Callback_strings, "Callback_strings", void(const std::vector<std::string>&))
CALLBACK(Callback_double, "Callback_double", void(double))
CALLBACK(Callback_int_EngineObject, "Callback_int_EngineObject",
         void(int32_t, const engine::Ref<engine::Object>&))
CALLBACK(Callback_SceneObject, "Callback_SceneObject", void(const engine::Ref<engine::SceneObject>&))
CALLBACK(Callback_string_AnimStateInfo, "Callback_string_AnimStateInfo",
         void(const std::string&, const PackageObject&))
CALLBACK(Callback_UICanvas, "Callback_UICanvas", void(const engine::Ref<Canvas>&))
CALLBACK(Callback_AsyncOp, "Callback_AsyncOp", void(const std::shared_ptr<engine::AsyncOperation>&))

// Listeners of UI events.
CALLBACK(EventAction, "EventAction", void())
CALLBACK(EventAction_bool, "EventAction_bool", void(bool))
CALLBACK(EventAction_string, "EventAction_string", void(const std::string&))
CALLBACK(EventAction_float, "EventAction_float", void(float))
CALLBACK(EventAction_Vec2, "EventAction_Vec2", void(engine::Vector2))
CALLBACK(EventAction_int, "EventAction_int", void(int32_t))

// Nested in the client's classes.
CALLBACK(ClickGroundDelegate, "ClickManager.ClickGroundDelegate", void(const engine::RaycastHit&))
CALLBACK(PointerEventDelegate, "Kestrel.EventTriggerListener.PointerEventDelegate",
         void(const std::shared_ptr<PointerEventData>&))
CALLBACK(GetCellSizeDelegate, "Kestrel.ListView.GetCellSizeDelegate", engine::Vector2(int32_t))
CALLBACK(DropCallBackAction, "UIDrag.DropCallBackAction",
         void(const ScriptValue&, const engine::Ref<engine::SceneObject>&))
CALLBACK(ListNumberOfCellsDelegate, "ListViewSimpleDelegate.NumberOfCellsDelegate", int32_t())
CALLBACK(ListCellSizeDelegate, "ListViewSimpleDelegate.CellSizeDelegate", int32_t(int32_t))
CALLBACK(ListCellRefreshDelegate, "ListViewSimpleDelegate.CellRefreshDelegate",
         void(const engine::Ref<ListViewCell>&, int32_t, int32_t))
CALLBACK(PageNumberOfCellsDelegate, "PageViewSimpleDelegate.NumberOfCellsDelegate", int32_t())
CALLBACK(PageCellRefreshDelegate, "PageViewSimpleDelegate.CellRefreshDelegate",
         void(int32_t, const engine::Ref<engine::SceneObject>&))
CALLBACK(ReceiveMessageDelegate, "WebGLSocketNetClient.ReceiveMessageDelegate",
         void(std::string_view, int32_t))
CALLBACK(ReceiveDelegate, "QelEngine.WebGL.BaseNetClient.ReceiveDelegate", void(const ByteArray&, int32_t))
CALLBACK(DisconnectDelegate, "QelEngine.WebGL.BaseNetClient.DisconnectDelegate", void())
CALLBACK(ConnectDelegate, "QelEngine.WebGL.BaseNetClient.ConnectDelegate", void(bool))
CALLBACK(GetSceneNameDelegate, "QelEngine.WebGL.RSceneEngine.GetSceneNameDelegate",
         std::optional<std::string>(int32_t))

// Of packages.
CALLBACK(ScrollingChangedDelegate, "ScrollingChangedDelegate", void(const engine::Ref<engine::Object>&, bool))
CALLBACK(SwipeBeganHandler, "SwipeBeganHandler", void(const PackageObject&))
CALLBACK(SwipeMovedHandler, "SwipeMovedHandler", void(const PackageObject&))
CALLBACK(SwipeEndedHandler, "SwipeEndedHandler", void(const PackageObject&))
CALLBACK(PinchChangedHandler, "PinchChangedHandler", void(const PackageObject&))
CALLBACK(TapHandler, "TapHandler", void(const PackageObject&))  // not registered
CALLBACK(TrackCallback, "TrackCallback", void(const PackageObject&))
CALLBACK(TrackEventCallback, "TrackEventCallback", void(const PackageObject&, const PackageObject&))
CALLBACK(TweenHook, "TweenHook", void())
CALLBACK(SampleReadCallback, "SampleReadCallback", void(const std::shared_ptr<std::vector<float>>&))
CALLBACK(SamplePositionCallback, "SamplePositionCallback", void(int32_t))

#undef CALLBACK
