/*
 * Draws mirrored views of the scene at an object's plane, in two ways that share
 * ReflectionUtility::GetMatrixs for the mirrored view and projection. ReflectionCom registers a
 * pass with Features while it is enabled, and the pipeline runs that pass to fill a temporary
 * target. PlaneReflection instead reacts when a camera is about to draw its object: it finds or
 * makes a mirror camera for that camera, renders it into one texture kept until OnDisable, and
 * hands the texture to a material. A flag and a name check keep mirror cameras from starting
 * reflections of their own.
 */
#include "render/MirrorReflection.h"

#include <cmath>

#include "base/Format.h"
#include "base/Numbers.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "render/ReflectionUtility.h"
#include "render/RenderTextures.h"

namespace QelEngine {

using engine::Camera;
using engine::Ref;

// ---- inside the pipeline ------------------------------------------------------------------------

void MirrorReflection::Execute(PassEvent, PipelineContext& context) {
    // Until SetPlane has given a plane there is nothing to mirror at, and no target is taken.
    if (!transform) return;
    auto descriptor = RenderTextures::GetColorRtDescriptor(context, rtSise, false);
    // The mirrored scene is depth-tested against itself, so the target needs depth of its own.
    descriptor.SetDepthBits(16);
    engine::Matrix4x4 view, projection;
    ReflectionUtility::GetMatrixs(*context.camera, transform->Up(), transform->Position(), 0.07f, view,
                                  projection);
    // The target has to be requested before the push below names it by its identifier.
    engine::Commands("MirrorReflection")->GetTemporary(rtHandle.id, descriptor);
    // Named on purpose: it lives to the end of the function and so spans Render, where an unnamed
    // temporary would already be gone.
    const MirroredView mirrored(*context.camera, view, projection);
    RenderTarget& target = RenderTarget::Instance();
    target.PushColorRt(context, rtHandle.Identifier(), RenderBufferAction::ColorOnlyStoreClearAll());
    Render(context);
    // Balances the push above, so the target used before is current again for later passes.
    target.Pop(context);
}

void ReflectionCom::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("m_reflectionLayers", m_reflectionLayers);
    v("isUIReflection", isUIReflection);
    v("rtSise", rtSise);
}
void ReflectionCom::OnEnable() {
    // Size, layers and camera kind are read here, so a change to them takes effect at the next
    // enable.
    reflection = std::make_shared<MirrorReflection>(rtSise);
    reflection->SetPlane(&Transform(), m_reflectionLayers);
    Features::Instance().AddFeature(reflection,
                                    isUIReflection ? CameraTagFlag::UICamera : CameraTagFlag::MainCamera,
                                    PassEvent::BeforeEarlyDrawPass, true, nullptr, true);
}
// The exchange clears the field while passing the feature on, so this component keeps no share in
// a removed pass.
void ReflectionCom::OnDisable() { Features::Instance().RemoveFeature(std::exchange(reflection, nullptr)); }

// ---- by cameras of its own ----------------------------------------------------------------------

static const char* const CameraName = "reFlectCamera";

void PlaneReflection::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("reflectionMaterial", reflectionMaterial);
    v("m_ReflectLayers", m_ReflectLayers);
    v("clipPlaneOffset", clipPlaneOffset);
    v("renderTextureScale", renderTextureScale);
    v("skyboxMaterial", skyboxMaterial);
}

void PlaneReflection::OnWillRenderObject() {
    const Ref<Camera> camera = engine::Current().graphics->RenderingCamera();
    // The flag stops this object from re-entering while its mirror renders. The name check also
    // turns away mirror cameras made by other PlaneReflections, since two mirrors in view of each
    // other would otherwise set each other off.
    if (isReflectionCameraRendering || !camera || camera->Name().find(CameraName) != std::string::npos)
        return;
    isReflectionCameraRendering = true;
    engine::Guarded([&] { Render(camera); });
    // Without this reset each later call would return at the check above and the reflection would
    // freeze.
    isReflectionCameraRendering = false;
}

void PlaneReflection::Render(const Ref<Camera>& camera) {
    const Ref<Camera> mirror = CreateMirrorObjects(camera);
    TryCreateTexture(*camera);
    UpdateCamearaParams(*camera, *mirror);
    mirror->targetTexture = reflectionRT;
    // ~16 clears bit 4 whatever the field holds: the default -1 becomes 0xFFFFFFEF.
    mirror->cullingMask = m_ReflectLayers & ~16;
    engine::Matrix4x4 view, projection;
    ReflectionUtility::GetMatrixs(*camera, Transform().Up(), Transform().Position(), clipPlaneOffset, view,
                                  projection);
    mirror->view = view;
    mirror->projection = projection;
    // Mirroring reverses the winding of triangles, so front faces would be culled as back faces.
    // The inversion is global to rendering, hence it is set just around mirror->Render() and taken
    // back at once.
    auto invert = [](bool on) {
        engine::Commands commands("PlaneReflection");
        commands->SetInvertCulling(on);
    };
    invert(true);
    mirror->Render();
    invert(false);
    // The renderer's material is fetched once and kept in the field; with no renderer it stays
    // null and the texture is not assigned.
    if (!reflectionMaterial) {
        if (auto renderer = Get<engine::Renderer>()) reflectionMaterial = renderer->OwnMaterial();
    }
    if (reflectionMaterial) reflectionMaterial->textures["_MainTex"] = reflectionRT;
}

void PlaneReflection::TryCreateTexture(const Camera& camera) {
    // One texture serves all cameras: the first one decides its size, and it stays so until
    // OnDisable.
    if (reflectionRT) return;
    auto scaled = [&](int32_t pixels) {
        // Truncates, so 1079 pixels at 0.5 give 539; the lower bound of 1 keeps a tiny view or
        // scale from asking for an empty texture.
        return std::max(base::TruncToInt(renderTextureScale * float(pixels)), 1);
    };
    reflectionRT = engine::Current().graphics->GetTemporary(
        {.width = scaled(camera.PixelWidth()), .height = scaled(camera.PixelHeight())});
    reflectionRT->SetName(base::Format("name is {0}", InstanceId()));
}

static void DestroyMirror(const Ref<Camera>& mirror) {
    // Destroys the whole object, not just the camera, so the Skybox beside it goes too.
    if (mirror) engine::DestroyImmediate(&mirror->Owner());
}

Ref<Camera> PlaneReflection::CreateMirrorObjects(const Ref<Camera>& currentCamera) {
    // A known entry counts only while its mirror still exists; otherwise a new one is made and
    // replaces it below.
    if (const auto known = m_ReflectionCameras.find(currentCamera);
        known != m_ReflectionCameras.end() && known->second)
        return known->second;
    // Runs only when a mirror has to be made: entries whose source camera is gone are dropped, and
    // their mirrors destroyed with them.
    std::erase_if(m_ReflectionCameras, [](const auto& old) {
        if (!old.first) DestroyMirror(old.second);
        return !old.first;
    });
    auto object = engine::SceneObject::Create(base::Format("{0}{1}", CameraName, InstanceId()));
    object->SetActive(false);  // it is rendered by hand
    const Ref<Camera> mirror = m_ReflectionCameras[currentCamera] = object->AddComponent<Camera>();
    mirror->SetEnabled(false);
    object->AddComponent<engine::Skybox>();
    object->Transform().SetPosition(Transform().Position());
    object->Transform().SetRotation(Transform().Rotation());
    return mirror;
}

// Repeated for each render, because the source camera's settings may have changed since the last
// one.
void PlaneReflection::UpdateCamearaParams(const Camera& from, Camera& to) {
    to.clearFlags = engine::CameraClear::Skybox;
    to.backgroundColor = from.backgroundColor;
    to.farClipPlane = from.farClipPlane;
    to.nearClipPlane = from.nearClipPlane;
    to.orthographic = from.orthographic;
    to.fieldOfView = from.fieldOfView;
    to.orthographicSize = from.orthographicSize;
    auto sky = to.Get<engine::Skybox>();
    // Skipping an equal material also keeps the log line below to actual changes.
    if (!sky || sky->material == skyboxMaterial) return;
    engine::LogInfo("skybox  not same ");
    sky->material = skyboxMaterial;
}

void PlaneReflection::OnDisable() {
    // Destroyed, as the material goes on naming it; the pool only strikes it off.
    if (reflectionRT) engine::DestroyImmediate(reflectionRT);
    engine::Current().graphics->ReleaseTemporary(std::exchange(reflectionRT, nullptr));
    // The map is emptied before the loop, which walks the detached contents while the mirrors are
    // destroyed.
    for (const auto& [camera, mirror] : std::exchange(m_ReflectionCameras, {})) DestroyMirror(mirror);
}

}  // namespace QelEngine
