/*
 * Animates a mesh as a single particle: a clock turns frame time into progress, and the animations
 * turn progress into place, rotation, scale, tint and texture offsets. OnEnable starts it; Update
 * gathers time, advances the clock and, while the renderer is visible or updates are forced,
 * writes the results to the transform and, through MaterialPropertyBlocks, to the shader. The
 * animations depend on progress alone, so a skipped update loses nothing. Awake may fill them from
 * arrays tagged with ids. The last tint and UV values are kept, so that unchanged ones are not
 * sent again.
 */
#include "render/MeshParticleRenderer.h"

#include <algorithm>
#include <cmath>

#include "assets/RendererVisibles.h"
#include "base/Numbers.h"
#include "core/SystemInfos.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "render/MaterialPropertyBlocks.h"

namespace QelEngine::Particle {

using engine::Shader;
using WebGL::MaterialPropertyBlocks;

// ---- the animations -----------------------------------------------------------------------------

// Axis by axis; Scale is a class here.
static Vector3 Times(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
// Each axis has its own exponent: 1 runs evenly, 2 starts slowly (0.5 gives 0.25), and 0 gives 1
// even at base 0, so that axis has its full value from the start.
static Vector3 Pow(float base, Vector3 exponent) {
    return {std::pow(base, exponent.x), std::pow(base, exponent.y), std::pow(base, exponent.z)};
}
static Vector3 At(float progress, const AnimationCurve& x, const AnimationCurve& y, const AnimationCurve& z) {
    return {x.Evaluate(progress), y.Evaluate(progress), z.Evaluate(progress)};
}

// Gives angles to add to the start angles. With TargetEuler, an axis with velocity 90 and power 2
// has turned 0.25 * 90 = 22.5 degrees at progress 0.5; any other type reads the curves.
Vector3 Rotation::GetTrsRotation(float p) const {
    if (!enable) return {};
    if (type == ParticleRotationType::TargetEuler) return Times(Pow(p, axesVelocityPow), axesVelocity);
    return Times(At(p, curveX, curveY, curveZ), curveScale);
}

// Once around a square that has the start in its middle.
static Vector2 OnSquare(float side, float lap) {
    // Starts at the corner {-half, half}, runs along y = half, down x = half, back along y = -half
    // and up x = -half, a quarter lap each. With side 2 and lap 0.125, x is 4 * 2 * 0.125 - 1 = 0,
    // which gives {0, 1}.
    const float half = side / 2;
    if (lap <= 0.25f) return {4 * side * lap - half, half};
    if (lap <= 0.5f) return {half, side * (1 - 4 * (lap - 0.25f)) - half};
    if (lap <= 0.75f) return {side * (1 - 4 * (lap - 0.5f)) - half, -half};
    return {-half, 4 * side * (lap - 0.75f) - half};
}

Vector3 Move::GetTrsMove(float p) const {
    if (!enable) return {};
    if (type == MoveType::TargetDistance) return Times(Pow(p, moveAxesPow), moveDistance);
    if (type == MoveType::Curve) return Times(At(p, curveX, curveY, curveZ), curveDisScale);
    // For the square, x is the side and y the number of laps. With {2, 3} at progress 0.5 that is
    // 1.5 laps; the whole lap is cut off and lap 0.5 gives the corner {1, -1}.
    const float laps = moveSquareDistance.y * p;
    const Vector2 at = OnSquare(moveSquareDistance.x, laps - std::trunc(laps));
    switch (squareMoveDir) {
        case SquareMoveDir::Z:
            return {at.x, at.y, 0};
        case SquareMoveDir::Y:
            return {at.y, 0, at.x};
        // X shares the return below with values that name no direction, which can occur because
        // the setting is cast from a plain integer.
        case SquareMoveDir::X:
            break;
    }
    return {0, at.x, at.y};
}

// The result is a factor on the start scale, so an animation that is off returns 1; a 0 would make
// the mesh vanish.
Vector3 Scale::GetTrsScale(float p) const {
    if (!enable) return {1, 1, 1};
    if (type == ParticleScaleType::TargetScale)
        return Times(Pow(p, {scaleAxesPow.x, scaleAxesPow.y, scaleAxesPow.z}), scaleTarget) + scaleAxesOffset;
    const float x = curveX.Evaluate(p) * curveScale.x + scaleAxesOffset.x;
    // One curve drives all three axes; the y and z curves, scales and offsets are then ignored.
    if (enableFollowCurveX) return {x, x, x};
    return {x, curveY.Evaluate(p) * curveScale.y + scaleAxesOffset.y,
            curveZ.Evaluate(p) * curveScale.z + scaleAxesOffset.z};
}

Vector4 UVAnimation::GetSheet(float p) const {
    // Columns and rows are divisors below, so a sheet without them shows the whole texture as one
    // tile.
    if (!enable || columns <= 0 || rows <= 0) return {0, 0, 1, 1};
    const float t = cycles * p, wide = float(columns), high = float(rows);
    // Only the fraction of the cycles counts, so a whole number of them is back at the curve's
    // start. With count 8 and a curve value of 0.8, 0.8 * 7 = 5.6 gives frame 5; count - 1 keeps a
    // curve value of 1 on the last frame.
    const float frame = std::floor(lifeCurve.Evaluate(t - std::floor(t)) * float(count - 1));
    const float row = std::floor(frame / wide);
    // Offset of the tile, then the grid size. Rows are counted from the high end of the second
    // axis: frame 5 on 4 columns and 2 rows is row 1, column 1, so {0.25, 0, 4, 2}, while frame 0
    // gives {0, 0.5, 4, 2}.
    return {(frame - row * wide) / wide, (high - row - 1) / high, wide, high};
}

Vector4 UV0ZWAnimation::GetUV(float p) const {
    return enable ? Vector4{uvZCurve.Evaluate(p), uvWCurve.Evaluate(p), 0, 0} : Vector4{};
}

// ---- authored settings --------------------------------------------------------------------------

void MeshParticleRenderer::Fields(engine::FieldVisitor& v) {
    // Run state such as playState and passTime is not visited, and neither are the animations:
    // SetSerializedData builds them from the id arrays below.
    Component::Fields(v);
    v("color", color);
    v("startLocalPos", startLocalPos);
    v("startLocalEuler", startLocalEuler);
    v("startLocalScale", startLocalScale);
    v("isLocal", isLocal);
    v("isLoop", isLoop);
    v("enableFollowScale", enableFollowScale);
    v("duration", duration);
    v("startTime", startTime);
    v("startDelay", startDelay);
    v("enableBillBoard", enableBillBoard);
    v("forceInvisiblesUpdate", forceInvisiblesUpdate);
    v("enableParticleFunc", enableParticleFunc);
    v("intValueArray", intValueArray);
    v("floatValueArray", floatValueArray);
    v("vector4ValueArray", vector4ValueArray);
    v("vertor3IntValueArray", vertor3IntValueArray);
    v("animCurveValueArray", animCurveValueArray);
    v("gradientValueArray", gradientValueArray);
    v("meshRenderer", meshRenderer);
}

// Ids say which value is meant; those of an animation that is off, and unknown ones, mean nothing.
void MeshParticleRenderer::SetSerializedData() {
    auto make = [&](int32_t bit, auto& animation) {
        // emplace starts from the defaults, so values from an earlier call do not survive. This
        // has to come before the loops below, which write only into animations that exist.
        if (!(enableParticleFunc & bit)) return;
        animation.emplace();
        animation->enable = true;
    };
    // One bit for each animation: an enableParticleFunc of 10 is 2 + 8 and creates move and scale.
    make(1, vertColor);
    make(2, moveParticles);
    make(4, rotationParticles);
    make(8, scaleParticles);
    make(16, uvAnimation);
    make(32, uv0ZWAnimation);
    auto& move = moveParticles;
    auto xyz = [](Vector4 v) { return Vector3{v.x, v.y, v.z}; };

    // In the number, float, vector and curve arrays the hundreds tell the animation: 1 move, 2
    // rotation, 3 scale, 4 sheet, 5 UV0 ZW. The gradient array has its own numbering.
    for (const auto& [id, value] : intValueArray) {
        if (move && id == 101) move->type = MoveType(value);
        if (move && id == 105) move->squareMoveDir = SquareMoveDir(value);
        if (rotationParticles && id == 201) rotationParticles->type = ParticleRotationType(value);
        if (scaleParticles && id == 301) scaleParticles->type = ParticleScaleType(value);
        if (scaleParticles && id == 305) scaleParticles->enableFollowCurveX = value == 1;
        if (uvAnimation && id == 401) uvAnimation->count = value;
    }
    for (const auto& [id, value] : floatValueArray)
        if (uvAnimation && id == 402) uvAnimation->cycles = value;
    for (const auto& [id, value] : vector4ValueArray) {
        if (move && id == 102) move->moveAxesPow = xyz(value);
        if (move && id == 103) move->moveDistance = xyz(value);
        if (move && id == 104) move->moveSquareDistance = {value.x, value.y};
        if (move && id == 109) move->curveDisScale = xyz(value);
        if (rotationParticles && id == 202) rotationParticles->axesVelocityPow = xyz(value);
        if (rotationParticles && id == 203) rotationParticles->axesVelocity = xyz(value);
        if (rotationParticles && id == 207) rotationParticles->curveScale = xyz(value);
        if (scaleParticles && id == 309) scaleParticles->curveScale = xyz(value);
        if (scaleParticles && id == 310) scaleParticles->scaleAxesOffset = xyz(value);
    }
    for (const auto& [id, value] : vertor3IntValueArray)
        if (uvAnimation && id == 403) {
            uvAnimation->columns = base::TruncToInt(value.x);
            uvAnimation->rows = base::TruncToInt(value.y);
        }
    for (const auto& [id, value] : animCurveValueArray) {
        // The three curves have consecutive ids: with first = 106, id 107 is curveY. The captures
        // i and c rename the structured bindings, which a lambda could not capture directly before
        // C++20.
        auto curves = [&, &i = id, &c = value](auto& animation, int32_t first) {
            if (!animation) return;
            if (i == first) animation->curveX = c;
            if (i == first + 1) animation->curveY = c;
            if (i == first + 2) animation->curveZ = c;
        };
        curves(moveParticles, 106);
        curves(rotationParticles, 204);
        curves(scaleParticles, 306);
        if (uvAnimation && id == 404) uvAnimation->lifeCurve = value;
        if (uv0ZWAnimation && id == 501) uv0ZWAnimation->uvZCurve = value;
        if (uv0ZWAnimation && id == 502) uv0ZWAnimation->uvWCurve = value;
    }
    for (const auto& [id, value] : gradientValueArray)
        if (vertColor && id == 1) vertColor->gradient = value;
}

// ---- its life -----------------------------------------------------------------------------------

void MeshParticleRenderer::Awake() {
    // The animations must exist before PlayParticle shows the first pose, or that pose is made
    // from the start values alone.
    if (SystemInfos::GetIsAssetBundle()) SetSerializedData();
}

void MeshParticleRenderer::OnEnable() {
    playState = ParticlePlayState::Stop;
    // A billboard writes its renderer's instance id into the block, and a shared value would give
    // all instances the id of the first. This turns sharing off for its tint and UV values too.
    sharedBlock = !enableBillBoard;
    if (!meshRenderer) {
        meshRenderer = Get<engine::MeshRenderer>();
        // Shadows and probes are switched off only on a renderer found here; one that was assigned
        // in the settings keeps its own.
        if (meshRenderer) {
            meshRenderer->castShadows = meshRenderer->receiveShadows = false;
            meshRenderer->lightProbeUsage = meshRenderer->reflectionProbeUsage = 0;
        }
    }
    Hide(true);
    PlayParticle();
}
void MeshParticleRenderer::Update() { UpdateParticle(engine::Current().time.delta); }
void MeshParticleRenderer::OnDestroy() {
    WebGL::RendererVisibles::UnRegister(meshRenderer);
    // Without this, the block stays in the table under a destroyed renderer until OnGameStop.
    MaterialPropertyBlocks::UnRegister(meshRenderer);
}

void MeshParticleRenderer::Hide(bool hidden) {
    WebGL::RendererVisibles::SetForceRenderingOff(meshRenderer, hidden, WebGL::RenderingReason::MeshParticle);
}

void MeshParticleRenderer::PlayParticle() {
    delayPassTime = simulationFrameRateTime = 0;
    // A start time beyond the duration wraps: 7 in a duration of 3 begins at 1. A duration of 0 is
    // kept away from fmod, which would return NaN.
    passTime = duration > 0 ? std::fmod(startTime, duration) : 0;
    simulationSpeed = 1;
    // Has to run before UpdateProperty, which adds the animation to the start values.
    if (!isLocal) TakeStart();
    const bool waits = startDelay > 0;
    Hide(waits);
    playState = waits ? ParticlePlayState::Waiting : ParticlePlayState::Playing;
    // Writes the first pose at once, even during the delay, so the mesh is in place when it is
    // shown.
    UpdateProperty();
}
// Under its parent, where it is put, too. What it has moved by itself begins where it did the last time.
void MeshParticleRenderer::TakeStart() {
    // Compares the transform with what UpdateTrs left in `moved`; a difference means that
    // something else has moved it. If the start was x = 1 and the animation ended at 3, a replay
    // that finds 3 keeps 1, while one that finds 5 starts from 5. Taking 3 as the start would add
    // the animation's offset again on every replay.
    const engine::Transform& now = Transform();
    if (!moved || moved->place != now.Place()) startLocalPos = now.Place();
    if (!moved || moved->rotation != now.LocalRotation())
        startLocalEuler = engine::EulerAngles(now.LocalRotation());
    if (!moved || moved->scale != now.LocalScale()) startLocalScale = now.LocalScale();
}
void MeshParticleRenderer::PauseParticle() {
    // A second pause changes nothing; otherwise lastState would become Pause and ResumeParticle
    // could not get out of it. The mesh stays shown while paused.
    if (playState != ParticlePlayState::Pause) lastState = std::exchange(playState, ParticlePlayState::Pause);
}
void MeshParticleRenderer::ResumeParticle() {
    if (playState == ParticlePlayState::Pause) playState = lastState;
}
void MeshParticleRenderer::StopParticle() {
    playState = ParticlePlayState::Stop;
    Hide(true);
    passTime = 0;
}

// Moves only the clock, and only while playing or waiting; showing and hiding is left to
// UpdateTime, which compares the state before and after.
void ParticleClock::Advance(float deltaTime, float duration, float startDelay, bool isLoop) {
    if (playState == ParticlePlayState::Playing) {
        passTime += deltaTime;
        if (passTime < duration) return;
        if (isLoop && duration > 0) {
            // Keeps the overshoot so that loops stay even: 2.2 in a duration of 2 goes on at 0.2.
            passTime = std::fmod(passTime, duration);
            return;
        }
        // The end of a single run, and of a loop without a duration, which could not be wrapped.
        passTime = duration;
        playState = ParticlePlayState::Stop;
    } else if (playState == ParticlePlayState::Waiting) {
        delayPassTime += deltaTime;
        // Time beyond the delay is not carried over: playing begins at the passTime that
        // PlayParticle set.
        if (startDelay <= delayPassTime) playState = ParticlePlayState::Playing;
    }
}

void MeshParticleRenderer::UpdateTime(float deltaTime) {
    const ParticlePlayState before = playState;
    Advance(deltaTime, duration, startDelay, isLoop);
    // Touches the renderer only on a change: shown when the delay is over, hidden when the run
    // ends.
    if (playState != before) Hide(playState != ParticlePlayState::Playing);
}

void MeshParticleRenderer::UpdateParticle(float deltaTime) {
    if (playState != ParticlePlayState::Waiting && playState != ParticlePlayState::Playing) return;
    // Keeps the division below away from zero; at this lowest speed a step lasts 1 second.
    simulationSpeed = std::max(simulationSpeed, 1 / 60.0f);
    simulationFrameRateTime += deltaTime;
    // simulationSpeed sets how often the particle steps, not how fast its time runs. At 0.5 a step
    // needs 1/30 s: a first frame of 0.02 s waits, and the second hands the full 0.04 s to the
    // clock.
    if (simulationFrameRateTime < 1 / (simulationSpeed * 60)) return;
    UpdateTime(std::exchange(simulationFrameRateTime, 0));
    // The clock has already moved on by now, so a mesh that is hidden or out of view comes back at
    // the right progress and not where it was last drawn.
    if (playState != ParticlePlayState::Playing || !meshRenderer || meshRenderer->forceRenderingOff) return;
    if (forceInvisiblesUpdate || meshRenderer->IsVisible()) UpdateProperty();
}

// ---- what shows ---------------------------------------------------------------------------------

void MeshParticleRenderer::UpdateProperty() {
    UpdateTrs();
    UpdateVertColor();
    UpdateUV();
}

static float Distance(Vector4 a, Vector4 b) {
    // Returns the square of the distance, which saves the root; limits compared with it must be
    // squares as well.
    const float x = a.x - b.x, y = a.y - b.y, z = a.z - b.z, w = a.w - b.w;
    return x * x + y * y + z * z + w * w;
}
// As a limit on the squared distance, this treats values less than about 0.00001 apart as the
// same.
static constexpr float Same = 9.9999994e-11f;
static bool IsSame(Vector3 a, Vector3 b) { return Distance({a.x, a.y, a.z, 0}, {b.x, b.y, b.z, 0}) < Same; }

void MeshParticleRenderer::UpdateTrs() {
    const float p = Progress();
    const Vector3 turn = rotationParticles ? rotationParticles->GetTrsRotation(p) : Vector3{};
    const Vector3 way = moveParticles ? moveParticles->GetTrsMove(p) : Vector3{};
    const Vector3 size = scaleParticles ? scaleParticles->GetTrsScale(p) : Vector3{1, 1, 1};
    // Rotation is added as angles before it becomes a rotation, while scale is multiplied: a
    // factor of 2 on a start scale of 0.5 gives 1.
    const Vector3 angles = turn + startLocalEuler, scale = Times(size, startLocalScale);
    Transform().SetPlace(way + startLocalPos);
    Transform().SetLocalRotation(engine::Euler(angles));
    // With enableFollowScale the transform keeps its scale, and the animated one reaches only the
    // billboard values.
    if (!enableFollowScale) Transform().SetLocalScale(scale);
    // Read back from the transform instead of taken from the values above, so that the exact
    // comparison in TakeStart is made against what the transform really holds.
    moved = {Transform().Place(), Transform().LocalRotation(), Transform().LocalScale()};
    if (enableBillBoard) UpdateBillboard(angles, scale);
}

void MeshParticleRenderer::UpdateBillboard(Vector3 angles, Vector3 scale) {
    static const int32_t scaleId = Shader::PropertyToID("_BillboardScale"),
                         rotationId = Shader::PropertyToID("_BillboardRot");
    // With enableFollowScale the world scale takes part too and can change while the particle's
    // own values stand still, so the values are then sent each time.
    if (!enableFollowScale && IsSame(scale, blockLocalScale) && IsSame(angles, blockLocalRot)) return;
    const Vector3 shown = enableFollowScale ? Times(scale, Transform().WorldScale()) : scale;
    // fmod keeps the sign: 450 becomes 90 and -450 becomes -90.
    const Vector3 turn{std::fmod(angles.x, 360.0f), std::fmod(angles.y, 360.0f), std::fmod(angles.z, 360.0f)};
    const float id = meshRenderer ? float(meshRenderer.InstanceId()) : 0;
    MaterialPropertyBlocks::SetPropertyBlockVector(meshRenderer, scaleId, {shown.x, shown.y, shown.z, id},
                                                   sharedBlock);
    MaterialPropertyBlocks::SetPropertyBlockVector(meshRenderer, rotationId, {turn.x, turn.y, turn.z, 0},
                                                   sharedBlock);
    blockLocalRot = turn;
    blockLocalScale = scale;
}

void MeshParticleRenderer::UpdateVertColor() {
    static const int32_t id = Shader::PropertyToID("_VertColor");
    engine::Color c = color;
    if (vertColor && vertColor->enable && vertColor->gradient) {
        const engine::Color by = vertColor->gradient->Evaluate(Progress());
        // The gradient tints the base colour channel by channel, alpha included: 0.5 times 0.5
        // gives 0.25.
        c = {c.r * by.r, c.g * by.g, c.b * by.b, c.a * by.a};
    }
    const Vector4 value{c.r, c.g, c.b, c.a};
    if (Distance(value, blockVertColor) < Same) return;
    MaterialPropertyBlocks::SetPropertyBlockColor(meshRenderer, id, c, sharedBlock);
    blockVertColor = value;
}

void MeshParticleRenderer::WriteIfChanged(int32_t id, Vector4 value, Vector4& written) {
    // Compares with the value last sent, not with that of the last step, so a slow drift still
    // gets through once it has added up to more than the limit.
    if (Distance(value, written) < Same) return;
    MaterialPropertyBlocks::SetPropertyBlockVector(meshRenderer, id, value, sharedBlock);
    written = value;
}
void MeshParticleRenderer::UpdateUV() {
    static const int32_t sheet = Shader::PropertyToID("_UVAnimationSheet"),
                         zw = Shader::PropertyToID("_UV0_ZW");
    const float p = Progress();
    // Without the animation the neutral value is offered, the whole texture as one tile, so the
    // shader does not depend on the animation being there.
    WriteIfChanged(sheet, uvAnimation ? uvAnimation->GetSheet(p) : Vector4{0, 0, 1, 1}, blockSheetData);
    WriteIfChanged(zw, uv0ZWAnimation ? uv0ZWAnimation->GetUV(p) : Vector4{}, blockUV0_ZW);
}

// ---- what only keeps its settings ---------------------------------------------------------------

void GPUParticle::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("particleType", particleType);
    v("isLocal", isLocal);
    v("isLoop", isLoop);
    v("duration", duration);
    v("startTime", startTime);
    v("startDelay", startDelay);
    v("startSpeed", startSpeed);
}
// Goes straight to Playing from time zero; startTime and startDelay are not read here.
void GPUParticle::PlayParticle() {
    delayPassTime = passTime = 0;
    playState = ParticlePlayState::Playing;
}
void GPUParticle::StopParticle() {
    playState = ParticlePlayState::Stop;
    // delayPassTime is left as it is; the next PlayParticle clears it.
    passTime = 0;
}

void TimelineEffectPlayer::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("time", time);
}

}  // namespace QelEngine::Particle
