// All callback types that the scripts can supply, in the registry's order. It stands up here, where the
// classes that they pass are known.
#include "engine/AsyncOperation.h"
#include "script/CallbackTypes.h"
#include "script/ScriptDelegate.h"
#include "script/ScriptTarget.h"
#include "ui/events/EventData.h"

// The comma fold calls DelegateFactory::Add once for each type in the pack, from left to right, so
// the order of the template arguments is the order of registration. Each call pairs the type's
// traits with the MakeTarget instantiated for it, so a type that lacks either doesn't compile.
template <class... D>
static void AddAll() {
    (DelegateFactory::Add(script::DelegateTraits<D>::Info, &script::MakeTarget<D>), ...);
}

void DelegateFactory::Register() {
    // The position in this list matters: a type put in the middle moves all that follow it one
    // place on, while one added at the end leaves the others where they are.
    AddAll<Callback, EventAction, EventAction_bool, Callback_float, EventAction_string, EventAction_float,
           Callback_Director, Callback_bool_string, Callback_int, Callback_bool, ClickGroundDelegate,
           Callback_float_float, Callback_bool_int, PointerEventDelegate, GetCellSizeDelegate,
           Callback_string, DropCallBackAction, ScrollingChangedDelegate, ListNumberOfCellsDelegate,
           ListCellSizeDelegate, ListCellRefreshDelegate, PageNumberOfCellsDelegate, PageCellRefreshDelegate,
           SwipeBeganHandler, SwipeMovedHandler, SwipeEndedHandler, PinchChangedHandler, Callback_Texture,
           TrackCallback, TrackEventCallback, Match_string, Match_Sprite, Callback_SceneObject_int_int,
           TweenHook, Callback_int_SceneObject, Callback_strings, Callback_double, ReceiveMessageDelegate,
           ReceiveDelegate, DisconnectDelegate, ConnectDelegate, Callback_int_EngineObject,
           Callback_SceneObject, GetSceneNameDelegate, SampleReadCallback, SamplePositionCallback,
           Callback_string_AnimStateInfo, Callback_UICanvas, EventAction_Vec2, EventAction_int,
           Callback_AsyncOp>();
}
