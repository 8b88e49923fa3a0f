/*
 * Enters the asset components and settings in the engine's type table, one Add for each class. A
 * new one needs both its include and its line here.
 */
#include "assets/RegisterTypes.h"

#include "assets/ActorAnimControllerSetting.h"
#include "assets/AnimationAttach.h"
#include "assets/AvatarAttach.h"
#include "assets/FontAttach.h"
#include "assets/ImageAttach.h"
#include "assets/MaterialAttach.h"
#include "assets/MeshAttach.h"
#include "assets/RawImageAttach.h"
#include "assets/ReflectionProbeAttach.h"
#include "assets/ShaderWarmup.h"
#include "assets/ShapeMeshAttach.h"
#include "assets/SpriteAttach.h"
#include "assets/TextWarmup.h"
#include "assets/TimelineAssetAttach.h"
#include "assets/UILods.h"
#include "assets/UIMinLods.h"
#include "assets/WebGLBaseRes.h"
#include "assets/WebGLXinshouAssets.h"

// The using directive stays inside the function, so the QelEngine::WebGL names do not spread over
// the rest of the source.
void assets::RegisterTypes(engine::Types& types) {
    using namespace QelEngine::WebGL;
    types.Add<ActorAnimControllerSetting>();
    types.Add<AnimationAttach>();
    types.Add<AvatarAttach>();
    types.Add<FontAttach>();
    types.Add<ImageAttach>();
    types.Add<MaterialAttach>();
    types.Add<MeshAttach>();
    types.Add<RawImageAttach>();
    // The nested ReflectionProbeItem has no entry of its own, since its fields are visited through
    // the probes field of this component.
    types.Add<ReflectionProbeAttach>();
    types.Add<ShaderWarmupSetting>();
    types.Add<ShapeMeshAttach>();
    types.Add<SpriteAttach>();
    types.Add<TextWarmupSetting>();
    types.Add<TimelineAssetAttach>();
    types.Add<UILodsSetting>();
    types.Add<UIMinLodsSetting>();
    types.Add<WebGLBaseResSetting>();
    types.Add<WebGLXinshouAssets>();
}
