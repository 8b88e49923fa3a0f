/*
 * Runs a controller's layers of states on an object and poses what lies below it. IsReady sets up
 * parameters, layers and behaviours when the controller's source changes, and Begin starts them
 * over. Animate leads to Advance, which steps the layers through wanted plays, running time, fades
 * and transitions, then poses the objects and sends the clips' events last. Behaviours are called
 * in the middle of this and may restart everything; the counter `beginning` tells the code around
 * such a call that its layers are no longer valid.
 */
#include "engine/Animator.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/AuthoredData.h"
#include "engine/Engine.h"
#include "engine/FieldVisitor.h"
#include "engine/OptimizedHierarchy.h"
#include "engine/Renderer.h"

namespace engine {

Animator::Animator() = default;
Animator::~Animator() = default;

void Animator::Fields(FieldVisitor& v) {
    Component::Fields(v);
    v("avatar", avatar);
    v("controller", controller);
    v("cullingMode", cullingMode);
    v("speed", speed);
}

// ---- beginnings ---------------------------------------------------------------------------------

bool Animator::IsReady() {
    const Ref<AnimatorController> source = controller ? controller->Source() : nullptr;
    const int32_t id = source ? source.InstanceId() : 0;
    if (id != sourceId) {
        sourceId = id;
        DropBehaviours();
        if (source) CopyBehaviours(*source);
        Begin();
    } else if (isStale && Owner().IsActive() && IsEnabled()) {
        // A disabled animator starts over only once it is active and enabled again. Parameters set
        // before that are written to the old values and lost here.
        Begin();
    }
    return id != 0;
}

// Clears the layers, so a reference to one held across this call dangles; the raised counter is
// how callers find out. Each layer that has states starts in its first one, and OnStateEnter
// follows with the first step.
void Animator::Begin() {
    ++beginning;
    isStale = false;
    values.clear();
    layers.clear();
    if (!sourceId) return;
    const Ref<AnimatorController> source = controller->Source();
    for (const AnimatorParameter& parameter : source->parameters) values.push_back(parameter.value);
    for (const AnimatorLayer& authored : source->layers) {
        Layer& layer = layers.emplace_back();
        layer.weight = authored.weight;
        if (!authored.states.empty()) layer.now.state = 0;
    }
}

// Puts the objects back first, then resets parameters and layers. The behaviours stay the same
// copies unless the source has changed.
void Animator::Rebind() {
    TakeRest();
    if (IsReady()) Begin();
}

void Animator::SetController(const Ref<RuntimeAnimatorController>& value) {
    if (controller == value) return;
    controller = value;
    // Forgetting the id makes IsReady copy and begin anew even when both controllers share one
    // source.
    sourceId = 0;
    IsReady();
}

void Animator::OnDisable() {
    isStale = true;
    // Ends a step under way, for instance when a behaviour disables the animator from within it.
    ++beginning;
}

void Animator::OnDestroy() {
    DropBehaviours();
    hierarchy.reset();
}

// Each animator gets its own copies, so that those sharing a controller don't share what their
// behaviours remember. Their order here, by layer, state and authoring, is the one in which Tell
// calls them.
void Animator::CopyBehaviours(const AnimatorController& source) {
    for (size_t layer = 0; layer < source.layers.size(); ++layer)
        for (size_t state = 0; state < source.layers[layer].states.size(); ++state)
            for (const auto& authored : source.layers[layer].states[state].behaviours)
                if (authored)
                    behaviours.push_back(
                        {layer, int32_t(state), Cast<StateMachineBehaviour>(CloneAsset(*authored))});
}
void Animator::DropBehaviours() {
    // The list is emptied before the first copy is destroyed, so that code run by the destruction
    // finds none of them in it.
    for (const Attached& one : std::exchange(behaviours, {})) DestroyImmediate(one.behaviour);
}

// ---- parameters ---------------------------------------------------------------------------------

double* Animator::Find(AnimatorKey key, AnimatorParameterType type) {
    // `values` runs parallel to the source's parameters, and IsReady has to bring both in step
    // first. The hash and the type must both match: a float asked for as a bool isn't found, reads
    // as 0 and can't be set. The pointer holds until the next Begin.
    if (!IsReady()) return nullptr;
    const auto& parameters = controller->Source()->parameters;
    for (size_t i = 0; i < parameters.size(); ++i)
        if (parameters[i].nameHash == key.hash && parameters[i].type == type) return &values[i];
    return nullptr;
}
double Animator::Value(AnimatorKey key, AnimatorParameterType type) {
    const double* value = Find(key, type);
    return value ? *value : 0;
}
void Animator::Set(AnimatorKey key, AnimatorParameterType type, double to) {
    if (double* value = Find(key, type)) *value = to;
}
std::vector<AnimatorParameter> Animator::Parameters() {
    return IsReady() ? controller->Source()->parameters : std::vector<AnimatorParameter>();
}

// ---- layers and states --------------------------------------------------------------------------

Animator::Layer* Animator::LayerAt(int32_t index) {
    return index >= 0 && index < LayerCount() ? &layers[size_t(index)] : nullptr;
}
float Animator::LayerWeight(int32_t index) {
    const Layer* layer = LayerAt(index);
    // The first layer counts fully, whatever weight was set for it; Pose does the same.
    return !layer ? 0 : index == 0 ? 1 : layer->weight;
}
void Animator::SetLayerWeight(int32_t index, float weight) {
    if (Layer* layer = LayerAt(index)) layer->weight = std::clamp(weight, 0.0f, 1.0f);
}

const AnimatorState* Animator::StateAt(size_t layer, const Moment& moment) const {
    const Ref<AnimatorController> source = controller ? controller->Source() : nullptr;
    // The indices in a moment belong to the source from which the layers were made. With another
    // one in the controller they could point past its states.
    if (!source || source.InstanceId() != sourceId || moment.state < 0) return nullptr;
    return &source->layers[layer].states[size_t(moment.state)];
}
Ref<AnimationClip> Animator::ClipOf(size_t layer, const Moment& moment) const {
    const AnimatorState* state = StateAt(layer, moment);
    return state && state->clip ? controller->Played(state->clip) : nullptr;
}
AnimatorStateInfo Animator::InfoOf(size_t layer, const Moment& moment) const {
    AnimatorStateInfo info;
    const AnimatorState* state = StateAt(layer, moment);
    if (!state) return info;
    const Ref<AnimationClip> clip = ClipOf(layer, moment);
    info.shortNameHash = state->nameHash;
    info.speed = state->speed;
    // A state without a clip counts as one second long, which agrees with how Proceed moves its
    // time.
    info.length = clip ? clip->length : 1;
    info.normalizedTime = moment.time;
    info.loop = clip && clip->loop;
    return info;
}

AnimatorStateInfo Animator::CurrentState(int32_t index) {
    const Layer* layer = LayerAt(index);
    return layer ? InfoOf(size_t(index), layer->now) : AnimatorStateInfo();
}
AnimatorStateInfo Animator::NextState(int32_t index) {
    const Layer* layer = LayerAt(index);
    return layer ? InfoOf(size_t(index), layer->next) : AnimatorStateInfo();
}

static std::vector<Ref<AnimationClip>> ListOf(const Ref<AnimationClip>& clip) {
    return clip ? std::vector{clip} : std::vector<Ref<AnimationClip>>();
}
std::vector<Ref<AnimationClip>> Animator::CurrentClips(int32_t index) {
    const Layer* layer = LayerAt(index);
    return ListOf(layer ? ClipOf(size_t(index), layer->now) : nullptr);
}
std::vector<Ref<AnimationClip>> Animator::NextClips(int32_t index) {
    const Layer* layer = LayerAt(index);
    return ListOf(layer ? ClipOf(size_t(index), layer->next) : nullptr);
}

// Only notes the wish; the layer's next step carries it out. A negative `wanted` takes the first
// layer that has such a state. Asking without a time for the state that already plays alone
// changes nothing and also withdraws an earlier wish, yet succeeds. During a fade the same call
// restarts the state at 0.
bool Animator::Play(AnimatorKey key, int32_t wanted, std::optional<float> normalizedTime) {
    if (!IsReady()) return false;
    const Ref<AnimatorController> source = controller->Source();
    for (size_t i = 0; i < layers.size(); ++i) {
        if (wanted >= 0 && i != size_t(wanted)) continue;
        const auto& states = source->layers[i].states;
        const auto found = std::ranges::find(states, key.hash, &AnimatorState::nameHash);
        if (found == states.end()) continue;
        const auto state = int32_t(found - states.begin());
        const bool playsAlready = layers[i].now.state == state && layers[i].next.state < 0;
        layers[i].asked = {playsAlready && !normalizedTime ? -1 : state, normalizedTime.value_or(0)};
        return true;
    }
    return false;
}

// ---- a step -------------------------------------------------------------------------------------

void Animator::Animate() {
    if (cullingMode != AnimatorCulling::CullCompletely || IsSeen()) Advance(Current().time.delta);
}

void Animator::Advance(float seconds) {
    // The flag turns away a behaviour that calls Advance from within a step, which would otherwise
    // step layers that are half way through theirs.
    if (!IsInitialized() || std::exchange(isStepping, true)) return;
    const uint32_t begun = beginning;
    Events due;
    for (size_t i = 0; i < layers.size() && beginning == begun; ++i) Step(i, double(seconds) * speed, due);
    isStepping = false;
    // After a restart the collected events belong to states that are gone, so they are dropped
    // along with the pose.
    if (beginning != begun) return;
    // Unless CullCompletely has stopped it earlier, an unseen animator still runs its states and
    // sends events; it only saves the work of posing.
    if (cullingMode == AnimatorCulling::AlwaysAnimate || IsSeen()) Pose();
    SendEvents(*this, due);
}

// Behaviours may do anything in between; where Tell says so, the layer has gone.
void Animator::Step(size_t index, double seconds, Events& due) {
    Layer& layer = layers[index];
    // A wanted state takes up the whole step: it is entered at its given time, which starts to run
    // with the next one.
    if (layer.now.state < 0 || TakeAsked(index)) return;
    if (!std::exchange(layer.begun, true)) {
        Tell(index, layer.now, &StateMachineBehaviour::OnStateEnter);
        return;
    }
    // Both sides of a fade move on before a behaviour hears of either, so each is told the new
    // times.
    Proceed(index, layer.now, seconds, due);
    Proceed(index, layer.next, seconds, due);
    if (!Tell(index, layer.now, &StateMachineBehaviour::OnStateUpdate)) return;
    if (!Tell(index, layer.next, &StateMachineBehaviour::OnStateUpdate)) return;
    // Transitions are looked at only while nothing fades. A fade that ends in this step still
    // counts as one, so the next transition waits for the following step.
    if (!Fade(index, seconds)) Change(index);
}

void Animator::Proceed(size_t index, Playing& playing, double seconds, Events& due) const {
    const AnimatorState* state = StateAt(index, playing);
    if (!state) return;
    // Kept for IsPast, which has to know whether a round ended within this step.
    playing.lastTime = playing.time;
    seconds *= state->speed;
    const Ref<AnimationClip> clip = ClipOf(index, playing);
    if (!clip) {
        playing.time = std::clamp(playing.time + (std::isnan(seconds) ? 0 : seconds), 0.0, 1.0);
        return;
    }
    playing.time = clip->After(playing.time, seconds);
    // A layer without weight sends no events, though its time runs on.
    if (index == 0 || layers[index].weight > 0) clip->CollectEvents(playing.lastTime, playing.time, due);
}

bool Animator::TakeAsked(size_t index) {
    Layer& layer = layers[index];
    if (layer.asked.state < 0) return false;
    // Copied before the layer changes, since a behaviour may clear the layers while being told. A
    // state that was wanted away before its first step was not entered, so it isn't told of an
    // exit either.
    const Moment left[] = {layer.begun ? layer.now : Moment(), layer.next};
    // The wish is cleared before anyone is told, so that a behaviour may ask for another state,
    // which the next step then takes.
    const Moment entered = std::exchange(layer.asked, {});
    // Replaces only state and time. The targets found for the previous clip stay, and Find notices
    // whether they still fit.
    static_cast<Moment&>(layer.now) = entered;
    layer.next = {};
    layer.begun = true;
    if (Tell(index, left[0], &StateMachineBehaviour::OnStateExit) &&
        Tell(index, left[1], &StateMachineBehaviour::OnStateExit))
        Tell(index, entered, &StateMachineBehaviour::OnStateEnter);
    return true;
}

// False when no state fades into another.
bool Animator::Fade(size_t index, double seconds) {
    Layer& layer = layers[index];
    if (layer.next.state < 0) return false;
    // The amount counts without its sign, so a fade also finishes when the animator runs backward.
    // With 0.25 seconds to fade, a step of 0.05 adds 0.2. Change starts fades only with a duration
    // above 0, so this doesn't divide by zero.
    layer.faded += std::fabs(seconds) / layer.fadeSeconds;
    if (!(layer.faded < 1)) {
        // The next state moves over whole, with its time and targets, and plays on without a jump.
        // It was told of its entry when the fade began, so only the exit of the old one remains.
        const Moment left = std::exchange(layer.now, std::exchange(layer.next, {}));
        Tell(index, left, &StateMachineBehaviour::OnStateExit);
    }
    return true;
}

void Animator::Change(size_t index) {
    const AnimatorTransition* transition = Choose(index);
    if (!transition) return;
    Layer& layer = layers[index];
    const Moment entered{transition->index, 0};
    // With a duration, the new state is entered now, and the old one is left when Fade ends.
    // Without one, the old is left first and the new entered at once, unless a behaviour starts
    // the animator over in between.
    if (transition->duration > 0) {
        static_cast<Moment&>(layer.next) = entered;
        layer.faded = 0;
        layer.fadeSeconds = transition->duration;
    } else {
        const Moment left = std::exchange(static_cast<Moment&>(layer.now), entered);
        if (!Tell(index, left, &StateMachineBehaviour::OnStateExit)) return;
    }
    Tell(index, entered, &StateMachineBehaviour::OnStateEnter);
}

// One that loops can be left in each round after its exit time.
static bool IsPast(float exitTime, double before, double now, bool loops) {
    if (exitTime < 0) return true;
    // Time stops at 1 here, so a later exit time would not be reached; it counts as 1.
    if (!loops) return now >= std::min(exitTime, 1.0f);
    // Beyond 1 the exit time counts rounds: 2.5 is the middle of the third, and from there on it
    // stays past.
    if (exitTime > 1) return now >= exitTime;
    // The second part catches a step across the end of a round: from 1.7 to 2.1 with an exit time
    // of 0.75, the part 0.1 is too small, but 1.75 was passed.
    return now - std::floor(now) >= exitTime || std::floor(now) > std::floor(before);
}

// Takes the triggers back that decided.
const AnimatorTransition* Animator::Choose(size_t index) {
    const Playing& now = layers[index].now;
    const AnimatorState* state = StateAt(index, now);
    if (!state) return nullptr;
    const Ref<AnimationClip> clip = ClipOf(index, now);
    // The first transition that fits wins, so their order is their priority. One without
    // conditions depends on its exit time alone.
    for (const AnimatorTransition& transition : state->transitions) {
        if (transition.index < 0 ||
            !IsPast(transition.exitTime, now.lastTime, now.time, clip && clip->loop) ||
            !std::ranges::all_of(transition.conditions, [this](const auto& one) { return Holds(one); }))
            continue;
        // Only the chosen transition uses up its triggers; those in transitions that failed stay
        // set for later steps. Holds has already turned away negative indices.
        for (const AnimatorCondition& condition : transition.conditions)
            if (controller->Source()->parameters[size_t(condition.index)].type ==
                AnimatorParameterType::Trigger)
                values[size_t(condition.index)] = 0;
        return &transition;
    }
    return nullptr;
}

bool Animator::Holds(const AnimatorCondition& condition) const {
    // A condition without a parameter doesn't hold, which blocks its whole transition.
    if (condition.index < 0) return false;
    const double value = values[size_t(condition.index)];
    switch (condition.comparison) {
        case AnimatorComparison::IsTrue:
            return value != 0;
        case AnimatorComparison::IsFalse:
            return value == 0;
        case AnimatorComparison::Greater:
            return value > condition.value;
        case AnimatorComparison::Less:
            return value < condition.value;
        case AnimatorComparison::Equal:
            return value == condition.value;
        case AnimatorComparison::NotEqual:
            return value != condition.value;
    }
    return false;
}

// Takes the moment by value, because the layer it came from may be cleared during the calls. All
// behaviours of the state get the same info. The counter is compared before each access to the
// list, as a restart may have emptied it. A moment without a state has nobody to tell and counts
// as success; after false, the caller must not touch its layer again.
bool Animator::Tell(size_t layer, Moment moment, Reaction reaction) {
    const uint32_t begun = beginning;
    if (moment.state < 0) return true;
    const AnimatorStateInfo info = InfoOf(layer, moment);
    for (size_t i = 0; beginning == begun && i < behaviours.size(); ++i) {
        if (behaviours[i].layer != layer || behaviours[i].state != moment.state) continue;
        if (const Ref<StateMachineBehaviour> behaviour = behaviours[i].behaviour)
            Guarded([&] { (behaviour.Get()->*reaction)(*this, info, int(layer), {*this}); });
    }
    return beginning == begun;
}

// ---- the objects below --------------------------------------------------------------------------

SceneObject& Animator::Bones() const { return hierarchy ? hierarchy->Bones() : Owner(); }

// Has to run before the clip first moves its objects, since it takes their present values as those
// at rest. Place, rotation and scale are kept apart and only where the clip has keys for them, so
// that what no clip moves is left to other code. What an earlier clip already noted stays, because
// the object may have been moved since.
void Animator::Remember(const ClipTargets& targets, const AnimationClip& clip) {
    std::erase_if(rests, [](const Rest& rest) { return !rest.bone; });
    for (size_t i = 0; i < clip.transforms.size(); ++i) {
        const TransformKeys& keys = clip.transforms[i];
        const Ref<engine::Transform>& bone = targets.Found()[i];
        if (!bone || keys.path.empty()) continue;  // its own place belongs to whoever moves it around
        auto rest = std::ranges::find(rests, bone, &Rest::bone);
        if (rest == rests.end()) rest = rests.insert(rests.end(), {bone, {}, {}, {}});
        if (!keys.positions.empty() && !rest->position) rest->position = bone->Place();
        if (!keys.rotations.empty() && !rest->rotation) rest->rotation = bone->LocalRotation();
        if (!keys.scales.empty() && !rest->scale) rest->scale = bone->LocalScale();
    }
}

void Animator::TakeRest() {
    for (const Rest& rest : rests) {
        engine::Transform* bone = rest.bone.Get();
        if (!bone) continue;
        if (rest.position) bone->SetPlace(*rest.position);
        if (rest.rotation) bone->SetLocalRotation(*rest.rotation);
        if (rest.scale) bone->SetLocalScale(*rest.scale);
    }
}

void Animator::Pose() {
    // Move blends from where an object is. Without going back to rest first, partial weights would
    // add up from frame to frame, and objects the new state doesn't move would keep the old
    // state's pose.
    TakeRest();
    for (size_t i = 0; i < layers.size(); ++i) {
        Layer& layer = layers[i];
        const float weight = i == 0 ? 1 : layer.weight;
        // One after the other: the second takes its part away from the first, too.
        const float second = layer.next.state < 0 ? 0 : weight * float(layer.faded);
        // With a weight of 0.8 and a fade at 0.5, the second gets 0.4 and the first 0.4 / 0.6,
        // about 0.67. After both, each state has a share of 0.4, and 0.2 is left of what lay
        // below. The check keeps the divisor from being 0.
        const float first = second < 1 ? (weight - second) / (1 - second) : 0;
        for (auto [playing, part] : {std::pair(&layer.now, first), std::pair(&layer.next, second)}) {
            const Ref<AnimationClip> clip = ClipOf(i, *playing);
            if (!clip) continue;
            // New targets are remembered before the Move below changes them.
            if (playing->targets.Find(Owner(), Bones(), *clip)) Remember(playing->targets, *clip);
            playing->targets.Move(Owner(), Bones(), *clip, clip->SecondsAt(playing->time), part);
        }
    }
    if (hierarchy) hierarchy->Follow();
}

// Adds a clip from outside the states on top of the present pose, without going back to rest. What
// it moves is remembered, so the next Pose or Rebind undoes it.
void Animator::Move(ClipTargets& targets, const AnimationClip& clip, float seconds, float weight,
                    const ClipTargets::Offset& offset) {
    if (targets.Find(Owner(), Bones(), clip)) Remember(targets, clip);
    targets.Move(Owner(), Bones(), clip, seconds, weight, offset);
    if (hierarchy) hierarchy->Follow();
}

// Collecting the renderers below is costly, so the list is kept between looks. With an id of 5 it
// is renewed in frames 11, 27 and so on; new renderers may go unnoticed until then. An empty list
// is renewed with each call, and renderers destroyed meanwhile are skipped.
bool Animator::IsSeen() {
    constexpr int FramesBetweenLooks = 16;  // spread over the animators
    if (renderers.empty() || (Current().time.frameCount + InstanceId()) % FramesBetweenLooks == 0)
        renderers = Owner().GetInChildren<Renderer>();
    return std::ranges::any_of(renderers, [](const auto& one) { return one && one->IsVisible(); });
}

void Animator::OptimizeHierarchy(const std::vector<std::string>& exposedPaths) {
    if (hierarchy) return;
    // The hierarchy is built from the objects at rest, not from a pose in the middle of a clip.
    // The rests are then dropped, as Bones() may lead to other objects from here on; Remember
    // collects them anew.
    TakeRest();
    rests.clear();
    hierarchy = std::make_unique<OptimizedHierarchy>(Owner(), exposedPaths);
}
void Animator::RestoreHierarchy() {
    if (!hierarchy) return;
    TakeRest();
    rests.clear();
    // The member is empty before Restore runs, so Bones() already answers with the owner during
    // it.
    std::exchange(hierarchy, nullptr)->Restore();
}

}  // namespace engine
