/*
 * Gives scripts control of cut scenes: the controller that plays a timeline with its actors, and
 * two attachment helpers that hold an offset and a rotation relative to a target. On both helpers
 * offset and rotation are plain fields, and UpdateImmediately is there for scripts that want an
 * update at once.
 */
#include "actors/CGController.h"
#include "script/Binding.h"

void BindAttachTransform(script::ClassTree& tree) {
    tree.Class<AttachTransform>()
        .Fn<&AttachTransform::UpdateImmediately>("UpdateImmediately")
        .Var<&AttachTransform::target>("target")
        .Var<&AttachTransform::offset>("offset")
        .Var<&AttachTransform::rotation>("rotation");
}

void BindCGAttachCamera(script::ClassTree& tree) {
    // Here target runs through a getter and a setter, while AttachTransform binds it as a field.
    // Both use the lower-case script name, so scripts assign it the same way on either class.
    tree.Class<CGAttachCamera>()
        .Fn<&CGAttachCamera::UpdateImmediately>("UpdateImmediately")
        .Var<&CGAttachCamera::offset>("offset")
        .Var<&CGAttachCamera::rotation>("rotation")
        .Property<&CGAttachCamera::Target, &CGAttachCamera::SetTarget>("target")
        .Var<&CGAttachCamera::Focus>("Focus");
}

void BindCGController(script::ClassTree& tree) {
    using script::none;
    using script::Opt;
    // SetPlayEndCallback may be called without its callback, in which case none is passed.
    // Callbacks for signals are separate from it and have their own add and remove calls.
    tree.Class<CGController>()
        .Fn<&CGController::SwitchToTimeLine>("SwitchToTimeLine")
        .Fn<&CGController::SetActorOffset>("SetActorOffset")
        .Fn<&CGController::SetActorRotation>("SetActorRotation")
        .Fn<&CGController::AddActor>("AddActor")
        .Fn<&CGController::AddFaceAndHair>("AddFaceAndHair")
        .Fn<&CGController::SetTrackMute>("SetTrackMute")
        .Fn<Opt<&CGController::SetPlayEndCallback, none>>("SetPlayEndCallback")
        .Fn<&CGController::Play>("Play")
        .Fn<&CGController::Stop>("Stop")
        .Fn<&CGController::Pause>("Pause")
        .Fn<&CGController::Resume>("Resume")
        .Fn<&CGController::Skip>("Skip")
        .Fn<&CGController::Clear>("Clear")
        .Fn<&CGController::SetCameraActive>("SetCameraActive")
        .Fn<&CGController::AddSignalCallBack>("AddSignalCallBack")
        .Fn<&CGController::RemoveSignalCallBack>("RemoveSignalCallBack")
        .Fn<&CGController::ClearGenericBinding>("ClearGenericBinding")
        .Var<&CGController::Camera>("Camera");
}
