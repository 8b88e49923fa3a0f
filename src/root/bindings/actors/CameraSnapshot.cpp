/*
 * Registers two snapshot classes for scripts. Both offer SnapShot and DelSnapShotImg, and
 * UICameraSnapshotK2 adds a separate grabbed texture with its own delete call, so freeing one
 * picture and freeing the other are two steps.
 */
#include "actors/CameraSnapshot.h"

#include "script/Binding.h"

void BindCameraSnapshot(script::ClassTree& tree) {
    tree.Class<CameraSnapshot>()
        .Fn<&CameraSnapshot::SnapShot>("SnapShot")
        .Fn<&CameraSnapshot::DelSnapShotImg>("DelSnapShotImg");
}

void BindUICameraSnapshotK2(script::ClassTree& tree) {
    using Snapshot = UICameraSnapshotK2;
    tree.Class<Snapshot>()
        .Fn<&Snapshot::SetCloseMainCameraFunc>("SetCloseMainCameraFunc")
        .Fn<&Snapshot::SnapShot>("SnapShot")
        .Fn<&Snapshot::GetGrabTex>("GetGrabTex")
        .Fn<&Snapshot::DelSnapShotImg>("DelSnapShotImg")
        .Fn<&Snapshot::DelGrabImg>("DelGrabImg");
}
