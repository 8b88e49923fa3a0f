/*
 * Fills the given registry with the engine's built-in classes, one Add call for each, in a fixed
 * order. Nothing is kept here; what is registered lives in `types`. A new built-in class needs its
 * header above and a line in the list. The header names Types only by a forward declaration, so
 * whoever calls the function isn't tied to these many includes.
 */
#include "engine/RegisterTypes.h"

#include "engine/Animation.h"
#include "engine/Animator.h"
#include "engine/AudioListener.h"
#include "engine/AudioSource.h"
#include "engine/Camera.h"
#include "engine/Collider.h"
#include "engine/Collider2D.h"
#include "engine/Font.h"
#include "engine/LODGroup.h"
#include "engine/Light.h"
#include "engine/Material.h"
#include "engine/MeshCollider.h"
#include "engine/Particles.h"
#include "engine/PlayableDirector.h"
#include "engine/PolygonCollider2D.h"
#include "engine/Projector.h"
#include "engine/ReflectionProbe.h"
#include "engine/SceneEnvironment.h"
#include "engine/SignalReceiver.h"
#include "engine/SkeletonData.h"
#include "engine/SpriteAtlas.h"
#include "engine/Transform.h"
#include "engine/Types.h"
#include "engine/Volume.h"

namespace engine {

void RegisterTypes(Types& types) {
    types.Add<Transform>();
    types.Add<RectTransform>();
    types.Add<Camera>();
    types.Add<Skybox>();
    types.Add<Light>();
    types.Add<Projector>();
    types.Add<BoxCollider>();
    types.Add<MeshCollider>();
    types.Add<Collider2D>();
    types.Add<PolygonCollider2D>();
    types.Add<MeshFilter>();
    types.Add<MeshRenderer>();
    types.Add<SkinnedMeshRenderer>();
    types.Add<SpriteRenderer>();
    types.Add<TrailRenderer>();
    types.Add<ParticleSystem>();
    types.Add<ParticleRenderer>();
    types.Add<Animation>();
    types.Add<Animator>();
    // The 1 is given for this type alone; the others leave that argument out. The director has to
    // come after the animators, so the number must stay with it when the list is edited.
    types.Add<PlayableDirector>(1);  // moves what the animators have moved
    types.Add<SignalReceiver>();
    types.Add<LODGroup>();
    types.Add<AudioListener>();
    types.Add<ReflectionProbe>();
    types.Add<AudioSource>();
    types.Add<Volume>();
    types.Add<SceneEnvironment>();

    // The second group holds things that the first refers to, as a Projector does to its Material
    // and a ReflectionProbe to its Texture.
    types.Add<TextAsset>();
    types.Add<Texture>();
    types.Add<Sprite>();
    types.Add<SpriteAtlas>();
    types.Add<Mesh>();
    types.Add<RenderTexture>();
    types.Add<Shader>();
    types.Add<ComputeShader>();
    types.Add<Material>();
    types.Add<ShaderVariantCollection>();
    types.Add<AnimationClip>();
    types.Add<Avatar>();
    types.Add<AnimatorController>();
    types.Add<AnimatorOverrideController>();
    types.Add<AnimationPlayableAsset>();
    types.Add<TimelineAsset>();
    types.Add<AnimationTrack>();
    types.Add<SignalTrack>();
    types.Add<SignalAsset>();
    types.Add<SkeletonData>();
    types.Add<SkeletonAtlas>();
    types.Add<Font>();
    types.Add<VolumeProfile>();
    types.Add<AudioClip>();
    types.Add<AudioMixerGroup>();
}

}  // namespace engine
