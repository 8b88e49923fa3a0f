/*
 * Records whether the client runs from asset bundles and, on devices with little memory, sets the
 * maxCount of three mesh pools.
 */
#include "ui/UIStartup.h"

#include "ui/graphics/UIMesh.h"

void UIStartup::Initialize(bool isLowMemDevice, bool isAssetBundle) {
    s_IsAssetBunlde = isAssetBundle;
    if (!isLowMemDevice) return;
    UIMeshPool::Of(UIMeshKind::Skeleton).maxCount = 128;
    UIMeshPool::Of(UIMeshKind::Text).maxCount = 256;
    UIMeshPool::Of(UIMeshKind::General).maxCount = 256;
}
