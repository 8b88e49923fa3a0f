// A single mesh, animated like a particle: place, colour and sprite sheet follow its age.
#pragma once

#include <optional>
#include <vector>

#include "engine/AnimationCurve.h"
#include "engine/Component.h"
#include "engine/FieldVisitor.h"
#include "engine/Gradient.h"
#include "engine/Renderer.h"

namespace QelEngine::Particle {

// The numbers behind the names follow the order of the list, so a new state belongs at the end;
// put in the middle it would renumber those after it.
enum class ParticlePlayState : int32_t { Stop, Waiting, Playing, Pause };
enum class ParticleType : int32_t { Mesh, LoopMesh, Particle };
enum class MoveType : int32_t { TargetDistance, Square, Curve };
enum class SquareMoveDir : int32_t { Z, Y, X };
enum class ParticleRotationType : int32_t { TargetEuler, Curve };
enum class ParticleScaleType : int32_t { TargetScale, Curve };

using engine::AnimationCurve;
using engine::Vector2;
using engine::Vector3;
using engine::Vector4;

// ---- the animations, by the part of the life that has passed -------------------------------------

struct ColorGradient {
    // On unless switched off, unlike the other animations below, which start disabled.
    bool enable = true;
    // Being enabled does not promise a gradient: this can still be empty and has to be tested
    // apart from enable.
    std::optional<engine::Gradient> gradient;
};

// Const and without running state: the angles come from progress and the authored fields, so a run
// can be restarted or jump without anything here to reset.
struct Rotation {
    Vector3 GetTrsRotation(float progress) const;

    bool enable = false;
    ParticleRotationType type = ParticleRotationType::TargetEuler;
    // The ones in braces belong to axesVelocityPow alone; axesVelocity is left to Vector3's own
    // default.
    Vector3 axesVelocity, axesVelocityPow{1, 1, 1};
    AnimationCurve curveX, curveY, curveZ;
    Vector3 curveScale{1, 1, 1};
};

struct Move {
    Vector3 GetTrsMove(float progress) const;

    bool enable = false;
    MoveType type = MoveType::Curve;
    Vector3 moveDistance, moveAxesPow{1, 1, 1};
    Vector2 moveSquareDistance;  // side, laps
    SquareMoveDir squareMoveDir = SquareMoveDir::Z;
    AnimationCurve curveX, curveY, curveZ;
    Vector3 curveDisScale;
};

struct Scale {
    Vector3 GetTrsScale(float progress) const;

    bool enable = false;
    // Starts at the second enumerator, where Rotation starts at its first.
    ParticleScaleType type = ParticleScaleType::Curve;
    Vector3 scaleTarget{1, 1, 1};
    // Four components for three axes; the last starts at 0, not 1.
    Vector4 scaleAxesPow{1, 1, 1, 0};
    Vector3 scaleAxesOffset;
    bool enableFollowCurveX = true;  // for all axes
    AnimationCurve curveX, curveY, curveZ;
    Vector3 curveScale{1, 1, 1};
};

struct UVAnimation {
    Vector4 GetSheet(float progress) const;  // offset, tiles

    // One column by one row makes the whole texture a single tile.
    int32_t columns = 1, rows = 1;
    AnimationCurve lifeCurve;
    int32_t count = 1;
    float cycles = 1;
    bool enable = false;
};

struct UV0ZWAnimation {
    Vector4 GetUV(float progress) const;

    bool enable = false;
    AnimationCurve uvZCurve, uvWCurve;
};

// One authored setting: which one, and its value.
template <class T>
struct ParticleValue {
    int32_t id = 0;
    // The empty braces value-initialise T, so a plain int32_t or float starts at 0 instead of
    // being indeterminate.
    T value{};
    void Fields(engine::FieldVisitor& v) {
        v("id", id);
        v("value", value);
    }
};

// ---- the components -----------------------------------------------------------------------------

// How far a run has come.
struct ParticleClock {
    // Duration, delay and looping come in as arguments because each component owns its settings;
    // the clock keeps only what changes during a run.
    void Advance(float deltaTime, float duration, float startDelay, bool isLoop);

    float delayPassTime = 0, passTime = 0;
    ParticlePlayState playState = ParticlePlayState::Stop;
};

// The clock is a private base, so outsiders read the run through GetPlayState and Progress and
// cannot set its times directly.
class MeshParticleRenderer final : public engine::Component, private ParticleClock {
    TYPED(MeshParticleRenderer, engine::Component, "QelEngine.Particle.MeshParticleRenderer")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void Update() override;
    void OnDestroy() override;

    void PlayParticle();
    void PauseParticle();
    void ResumeParticle();
    void StopParticle();
    // The step is an argument, so a caller can advance the particle by a time of its own choosing.
    void UpdateParticle(float deltaTime);
    ParticlePlayState GetPlayState() const { return playState; }
    // Returns a reference to the member itself; copy the Ref to hold it longer than this component
    // lives.
    const engine::Ref<engine::Renderer>& GetMeshRenderer() const { return meshRenderer; }
    // With duration 20 and passTime 5 this is 0.25. A zero or negative duration gives 0 instead of
    // a division by zero. The result is not clamped here.
    float Progress() const { return duration > 0 ? passTime / duration : 0; }

    engine::Color color{1, 1, 1, 1};
    Vector3 startLocalPos, startLocalEuler, startLocalScale{1, 1, 1};
    bool isLocal = false;  // keeps these; else they are how the object stands at play
    bool isLoop = false;
    bool enableFollowScale = false;  // leaves the object's scale alone
    float duration = 20, startTime = 0, startDelay = 0;
    bool enableBillBoard = false;
    float simulationSpeed = 1;  // how often it moves, not how fast
    bool forceInvisiblesUpdate = false;

    int32_t enableParticleFunc = 0;  // a bit an animation
    // One list for each value type, since a vector holds a single T. The id inside an entry tells
    // entries apart, and the vectors themselves do not prevent the same id from occurring twice.
    std::vector<ParticleValue<int32_t>> intValueArray;
    std::vector<ParticleValue<float>> floatValueArray;
    // Both lists hold Vector4, so the compiler will not notice if one is searched in place of the
    // other.
    std::vector<ParticleValue<Vector4>> vector4ValueArray, vertor3IntValueArray;
    std::vector<ParticleValue<AnimationCurve>> animCurveValueArray;
    std::vector<ParticleValue<engine::Gradient>> gradientValueArray;

    // Two tests apply to each of these: an empty optional means there is no such animation, while
    // enable switches off one that exists. Test the optional first, as reading through an empty
    // one is undefined.
    std::optional<ColorGradient> vertColor;
    std::optional<Move> moveParticles;
    std::optional<Rotation> rotationParticles;
    std::optional<Scale> scaleParticles;
    std::optional<UVAnimation> uvAnimation;
    std::optional<UV0ZWAnimation> uv0ZWAnimation;

private:
    void SetSerializedData();
    void UpdateTime(float deltaTime);
    void TakeStart();
    void UpdateProperty();
    void UpdateTrs();
    void UpdateBillboard(Vector3 angles, Vector3 scale);
    void UpdateVertColor();
    void UpdateUV();
    void Hide(bool hidden);
    // The last written value comes in by reference so that it can be compared and then replaced.
    // Only the Vector4 caches fit; blockLocalScale and blockLocalRot are Vector3 and cannot bind
    // to it.
    void WriteIfChanged(int32_t id, Vector4 value, Vector4& written);

    float simulationFrameRateTime = 0;
    ParticlePlayState lastState = ParticlePlayState::Stop;  // before a pause
    engine::Ref<engine::Renderer> meshRenderer;
    bool sharedBlock = false;
    struct Trs {
        Vector3 place;
        engine::Quaternion rotation;
        Vector3 scale;
    };
    // Empty says that nothing has been recorded, which no Trs value could express.
    std::optional<Trs> moved;  // how it has put the object last
    // As last written; the first values differ from these.
    Vector3 blockLocalScale, blockLocalRot;
    Vector4 blockSheetData, blockUV0_ZW{-1, 0, 0, 0}, blockVertColor{0.0001f, 0, 0, 1};
};

// A particle that shaders would move. Content has it; it keeps its time and shows nothing.
class GPUParticle final : public engine::Component, private ParticleClock {
    TYPED(GPUParticle, engine::Component, "QelEngine.Particle.GPUParticle")

    void Fields(engine::FieldVisitor& v) override;

    void PlayParticle();
    // Changes the state alone; passTime and delayPassTime stay, so GetProgress gives the same
    // value right after as before.
    void PauseParticle() { playState = ParticlePlayState::Pause; }
    void StopParticle();
    // Hands this component's own settings to the shared clock, which keeps the timing rules the
    // same for both kinds of particle.
    void UpdateTime(float deltaTime) { Advance(deltaTime, duration, startDelay, isLoop); }
    ParticlePlayState GetPlayState() const { return playState; }
    // Guards the division as the mesh particle does: 10 of 20 gives 0.5, and a duration of 0 gives
    // 0.
    float GetProgress() const { return duration > 0 ? passTime / duration : 0; }

    ParticleType particleType = ParticleType::Mesh;
    bool isLocal = false, isLoop = false;
    float duration = 20, startTime = 0, startDelay = 0, startSpeed = 1;
};

// Content carries it; it does nothing.
class TimelineEffectPlayer final : public engine::Component {
    TYPED(TimelineEffectPlayer, engine::Component, "QelEngine.Particle.TimelineEffectPlayer")

    void Fields(engine::FieldVisitor& v) override;

    float time = 0;
};

}  // namespace QelEngine::Particle
