/*
 * Drives the water effects near and below the surface. SceneWaterDepthCom tests the camera against
 * its boxes each frame and, when it crosses a border, switches materials and the depth feature
 * together. UnderWaterStartup registers a full-screen pass while it is enabled and lets bubbles
 * rise from a template. Values travel down by being written into a template just before it is
 * copied: from the startup to a bubble, and from a bubble to its small bubbles. Each bubble then
 * moves itself and is destroyed above the water level.
 */
#include "render/UnderWater.h"

#include <algorithm>
#include <cmath>

#include "engine/AuthoredData.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "render/Cameras.h"
#include "render/RenderTarget.h"

using engine::Vector3;
using QelEngine::CameraTagFlag;
using QelEngine::Features;
using QelEngine::PassEvent;
using QelEngine::RenderBufferAction;
using QelEngine::RenderTarget;

// ---- near water ---------------------------------------------------------------------------------

bool SceneWaterDepthCom::Area::Contains(Vector3 p) const {
    // Half the size to either side, borders included: with center.x 10 and extens.x 4, x may run
    // from 8 to 12.
    return std::fabs(p.x - center.x) <= extens.x / 2 && std::fabs(p.y - center.y) <= extens.y / 2 &&
           std::fabs(p.z - center.z) <= extens.z / 2;
}
void SceneWaterDepthCom::Area::Fields(engine::FieldVisitor& v) {
    v("center", center);
    v("extens", extens);
}
void SceneWaterDepthCom::WaterItem::Fields(engine::FieldVisitor& v) {
    v("renderer", renderer);
    v("originalMaterial", originalMaterial);
    v("highQualityMaterial", highQualityMaterial);
}
void SceneWaterDepthCom::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("areas", areas);
    v("waterItems", waterItems);
}

void SceneWaterDepthCom::OnEnable() {
    depthMapFeature = std::make_shared<WaterDepthFeature>();
    // A camera on the same object is preferred; without one, Update falls back to the main camera
    // and keeps trying until there is one.
    camera = Get<engine::Camera>();
}

void SceneWaterDepthCom::Update() {
    if (!camera) camera = QelEngine::Cameras::mainCamera();
    // Worked out anew each frame, so setting forceNoDepth while inside takes effect at the next
    // Update, just as leaving the boxes does.
    const bool inside =
        !forceNoDepth && camera && std::any_of(areas.begin(), areas.end(), [&](const Area& area) {
            return area.Contains(camera->Transform().Position());
        });
    SetInside(inside);
}

void SceneWaterDepthCom::SetInside(bool inside) {
    // Acts only on a change. This pairs each AddFeature with one RemoveFeature and spares setting
    // the materials every frame.
    if (std::exchange(isAddFeature, inside) == inside) return;
    if (inside)
        Features::Instance().AddFeature(depthMapFeature, CameraTagFlag::MainCamera,
                                        PassEvent::BeforeRenderingTransparents, true, nullptr, true);
    else
        Features::Instance().RemoveFeature(depthMapFeature);
    // The items switch together, whichever of the boxes the camera is in.
    for (const WaterItem& item : waterItems)
        if (item.renderer)
            item.renderer->SetSharedMaterial(inside ? item.highQualityMaterial : item.originalMaterial);
}

// ---- below it -----------------------------------------------------------------------------------

void UnderWater::Execute(PassEvent, QelEngine::PipelineContext& context) {
    RenderTarget& target = RenderTarget::Instance();
    const auto source = target.GetIntermediateColorRT();
    // Must leave before the next target is asked for: from there on the pass has to draw into it
    // and revert.
    if (!m_material || !source) return;
    const auto next = target.NextIntermediateColorRT(context, RenderBufferAction::ColorOnlyStoreClearColor());
    {
        // The braces end the life of the commands before RevertRenderTarget runs.
        engine::Commands commands("Under Water");
        commands->Blit(source, next, m_material, 0);
    }
    target.RevertRenderTarget(context);
}

void UnderWaterStartup::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("material", material);
    v("maximumBubbleCount", maximumBubbleCount);
    v("spawnBubbles", spawnBubbles);
    v("bubble", bubble);
    v("waterLevel", waterLevel);
}

static float Random(float from, float to) {
    return std::uniform_real_distribution<float>(from, to)(engine::Current().random);
}

void UnderWaterStartup::Awake() {
    underWater = std::make_shared<UnderWater>(material);
    // Both ends are included, so a maximum of 10 gives 5 to 9. The inner max keeps the range valid
    // for small values: a maximum of 0 would otherwise give 0 to -1, which the distribution
    // doesn't allow.
    const int32_t least = maximumBubbleCount / 2, most = std::max(maximumBubbleCount - 1, least);
    maxBubbleCount = std::uniform_int_distribution<int32_t>(least, most)(engine::Current().random);
}
void UnderWaterStartup::OnEnable() {
    Features::Instance().AddFeature(underWater, CameraTagFlag::MainCamera,
                                    PassEvent::AfterRenderingTransparents, true);
}
void UnderWaterStartup::OnDisable() { Features::Instance().RemoveFeature(underWater); }
void UnderWaterStartup::OnDestroy() { engine::Destroy(bubbleContainer); }

void UnderWaterStartup::Update() {
    if (!spawnBubbles || !bubble) return;
    // Made only when bubbles are really wanted, and destroyed with the component in OnDestroy.
    if (!bubbleContainer) bubbleContainer = engine::SceneObject::Create("Bubble Container");
    t2 += engine::Current().time.delta;
    // At most one bubble a frame. After a long frame the timer lags behind t2, and the following
    // frames catch up one by one.
    if (t2 > bubbleSpawnTimer) SpawnBubble();
}

// The copy takes on what its template has at this moment.
void UnderWaterStartup::SpawnBubble() {
    if (auto behaviour = bubble->Get<VellBubbleBehaviour>()) {
        behaviour->waterLevel = waterLevel;
        // Between 0.7 and 1.3, drawn anew for each bubble.
        behaviour->averageUpdrift = 1 + Random(-0.3f, 0.3f);
    }
    // One number for all three axes, so the bubble keeps its proportions. As the template is set
    // back to 0.06 below, the bubbles after the first are 0.06 to 0.12 in size; the first one
    // builds on the authored scale.
    const float growth = Random(0, 0.06f);
    bubble->Transform().SetLocalScale(bubble->Transform().LocalScale() + Vector3{growth, growth, growth});
    // The first maxBubbleCount bubbles start up to 3 units away to each side and follow each other
    // quickly; later ones stay within 0.5 and may take up to 0.2 seconds. The count never falls,
    // so this happens once in the component's life.
    const bool isSpread = bubbleCount < maxBubbleCount;
    const float reach = isSpread ? 3 : 0.5f;
    auto copy = engine::Instantiate(bubble, bubbleContainer);
    copy->Transform().SetPosition(Transform().Position() +
                                  Vector3{Random(-reach, reach), -0.4f, Random(-reach, reach)});
    copy->Transform().SetRotation({});
    bubbleSpawnTimer += Random(0.02f, isSpread ? 0.1f : 0.2f);
    if (isSpread) ++bubbleCount;
    // Without this the growth would add up from copy to copy.
    bubble->Transform().SetLocalScale({0.06f, 0.06f, 0.06f});
}

// ---- bubbles ------------------------------------------------------------------------------------

// Up, and gone at the surface.
static void Rise(engine::Component& bubble, float speed, float waterLevel) {
    engine::Transform& place = bubble.Transform();
    // Scaled by the frame time: a speed of 1 over a frame of 0.02 seconds lifts by 0.02.
    place.SetPosition(place.Position() + Vector3{0, engine::Current().time.delta * speed, 0});
    // Destroys the whole object, not just this component.
    if (place.Position().y > waterLevel) engine::Destroy(&bubble.Owner());
}

void VellBubbleBehaviour::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("averageUpdrift", averageUpdrift);
    v("waterLevel", waterLevel);
    v("smallBubble", smallBubble);
}
void VellBubbleBehaviour::Update() {
    constexpr int32_t maxSmallBubbleCount = 1;
    Rise(*this, averageUpdrift, waterLevel);
    if (smallBubble && smallBubbleCount <= maxSmallBubbleCount) SpawnSmallBubble();
}
void VellBubbleBehaviour::SpawnSmallBubble() {
    // Between a twentieth and a fifth of this bubble's size. It is written into the template
    // first, so that the copy below has it from the start.
    smallBubble->Transform().SetLocalScale(Transform().LocalScale() * Random(0.05f, 0.2f));
    if (auto behaviour = smallBubble->Get<VellSmallBubbleBehaviour>()) {
        behaviour->averageUpdrift = averageUpdrift * 0.5f;
        behaviour->waterLevel = waterLevel;
    }
    // The copy becomes a sibling, not a child, so it rises by its own speed instead of being
    // carried along.
    auto copy = engine::Instantiate(smallBubble, Owner().Parent());
    copy->Transform().SetPosition(Transform().Position() +
                                  Vector3{Random(-0.1f, 0.1f), -Random(0.01f, 1), Random(-0.1f, 0.1f)});
    copy->Transform().SetRotation({});
    ++smallBubbleCount;
}

void VellSmallBubbleBehaviour::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("averageUpdrift", averageUpdrift);
    v("waterLevel", waterLevel);
}
void VellSmallBubbleBehaviour::Start() {
    // At an averageUpdrift of 0.5 the reach is 0.375, which gives speeds from 0.125 to 0.875, so a
    // small bubble with a positive updrift still rises. The absolute value keeps the lower bound
    // below the upper one for a negative updrift.
    const float reach = std::fabs(0.75f * averageUpdrift);
    updriftFactor = Random(-reach, reach);
}
void VellSmallBubbleBehaviour::Update() { Rise(*this, averageUpdrift + updriftFactor, waterLevel); }
