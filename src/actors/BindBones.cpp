/*
 * Keeps the parts of a character bound to one skeleton, rests the animation when the main view is
 * not near, and takes the bones out of the scene and back. The state field drives the last of
 * these: WaitOptimize runs out a delay, Optimizing and Deoptimizing wait for a turn in a static
 * queue, and Optimized lasts until a part comes or an enabling finds the option off. A part that
 * is added while the bones are out is only listed; Deoptimize binds it together with the others.
 */
#include "actors/BindBones.h"

#include <algorithm>
#include <utility>

#include "actors/ActorAnimController.h"
#include "actors/ActorRender.h"
#include "actors/Bones.h"
#include "actors/MainViewTest.h"
#include "base/Format.h"
#include "core/QELTime.h"
#include "delivery/StringPool.h"
#include "engine/FieldVisitor.h"
#include "engine/Log.h"

using engine::Ref;
using QelEngine::QELTime;
using QelEngine::WebGL::StringPool;

static constexpr float OptimizeDelay = 1;  // seconds without a new part

void BindBones::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("allBones", allBones);
    v("exposedTransformStrIds", exposedTransformStrIds);
    v("allBonesPathStrIds", allBonesPathStrIds);
}

// ---- life ---------------------------------------------------------------------------------------

void BindBones::Awake() {
    animator = Get<ActorAnimController>();
    if (!animator) engine::LogError(base::Format("can't find Animator Component!\t{0}", Name()));
    visibility.SetSkeleton(Get<ActorRender>());
}

void BindBones::OnEnable() {
    SetIsPassPlaneTest(true);
    if (openCullingTest) planeTestTurn.Take(waitPlaneTest);
    // OnDisable gives up the place in the queue, and a part added while disabled takes none. So a
    // return of the bones that is still due is done at once here, while Optimizing just queues
    // again.
    if (state == State::Deoptimizing || (state == State::Optimized && !useBoneOptimize)) Deoptimize();
    if (state == State::Optimizing) optimizeTurn.Take(waitOptimize);
}

void BindBones::Update() {
    visibility.Update();
    if (openCullingTest) UpdatePlaneTest();
    UpdateOptimize();
}

void BindBones::OnDisable() {
    planeTestTurn.Leave();
    optimizeTurn.Leave();
}

// ---- parts --------------------------------------------------------------------------------------

Ref<engine::Transform> BindBones::GetBoneByIndex(int32_t index) const {
    // Each failure is logged and gives null, which leaves the asking part with an empty bone slot.
    if (allBones.empty())
        engine::LogError("BigBug 骨骼节点未初始化 " + Name());
    else if (index < 0 || size_t(index) >= allBones.size())
        engine::LogError(base::Format("BigBug 获取不存在的骨骼点 {0} {1}", Name(), index));
    else
        return allBones[size_t(index)];
    return nullptr;
}

// Also forgets those that are gone.
template <class T>
static void Remove(std::vector<Ref<T>>& list, const Ref<T>& one) {
    std::erase_if(list, [&](const Ref<T>& other) { return !other || other == one; });
}

void BindBones::AddBones(const Ref<Bones>& part) {
    if (std::ranges::find(boneList, part) != boneList.end()) return;
    boneList.push_back(part);
    if (state == State::Optimized) {
        // There are no bones in the scene to bind to now, so the part waits for Deoptimize. In the
        // states that go to the last branch the bones are still there and it is bound at once.
        state = State::Deoptimizing;
        if (IsActiveAndEnabled()) optimizeTurn.Take(waitOptimize);
    } else if (state != State::Deoptimizing) {
        part->ExcuteBind(*this);
    }
}

// Renderers of parts hang on the skeleton while it has no bones of its own in the scene.
static void Move(const Ref<Bones>& part, const Ref<engine::SceneObject>& parent) {
    if (!part || !part->Renderer()) return;
    engine::SceneObject& object = part->Renderer()->Owner();
    // A renderer on the part's own object stays, since moving it would take the whole part along.
    if (&object == &part->Owner()) return;
    object.SetParent(parent, false);
    object.lender = parent.Get() == &part->Owner() ? nullptr : &part->Owner();
}

void BindBones::RemoveBones(const Ref<Bones>& part) {
    if (std::ranges::find(boneList, part) == boneList.end()) return;
    Remove(boneList, part);
    // The part has left the list, so Deoptimize will not bring its renderer back. In these two
    // states it may hang on the skeleton and has to go home here.
    if (!part->Renderer())
        engine::LogError(base::Format("BigBug! bones.skinnedMeshRenderer is null {0}", part->Name()));
    else if (state == State::Optimized || state == State::Deoptimizing)
        Move(part, &part->Owner());
}

void BindBones::AddActorRender(const Ref<ActorRender>& render) {
    visibility.Add(render);
    if (IsActiveAndEnabled()) visibility.Update();
}
void BindBones::RemoveActorRender(const Ref<ActorRender>& render) { visibility.Remove(render); }

// ---- animation out of view ----------------------------------------------------------------------

void BindBones::SetOpenCullingTest(bool value) {
    if (std::exchange(openCullingTest, value) == value) return;
    if (!value) {
        planeTestTurn.Leave();
        // The animation may be resting just now, and with the test closed nothing else in Update
        // would wake it.
        SetIsPassPlaneTest(true);
    } else if (IsActiveAndEnabled()) {
        planeTestTurn.Take(waitPlaneTest);
    }
}

void BindBones::UpdatePlaneTest() {
    if (!planeTestTurn.IsTurn()) return;
    planeTestTurn.Take(waitPlaneTest);
    // Without an answer the last result stands, so the animation neither rests nor wakes.
    const bool isPassed = IsNearMainView(Transform().Position()).value_or(isPassPlaneTest);
    if (isPassed != isPassPlaneTest) SetIsPassPlaneTest(isPassed);
}

void BindBones::SetIsPassPlaneTest(bool value) {
    isPassPlaneTest = value;
    if (!animator) return;
    animator->SetAnimatorIsAlwaysAnimate(value);
    animator->SetAnimatorIsCullComplete(!value);
}

// ---- bones in and out of the scene --------------------------------------------------------------

void BindBones::WaitForOptimize() {
    state = State::WaitOptimize;
    nextOptimzeTime = QELTime::GetFrameTime() + OptimizeDelay;
}

void BindBones::UseBoneOptimize(bool value) {
    if (std::exchange(useBoneOptimize, value) == value) return;
    if (value && exposedTransforms.empty())
        for (int32_t id : exposedTransformStrIds) exposedTransforms.push_back(StringPool::GetString(id));
    // From Optimized or Deoptimizing no wait is started here: Deoptimize looks at the option
    // itself when it is done.
    if (value && state == State::None) WaitForOptimize();
    // Once Optimized, switching off leaves the bones out; the next part or the next enabling
    // brings them back.
    if (!value && (state == State::WaitOptimize || state == State::Optimizing)) {
        optimizeTurn.Leave();
        state = State::None;
    }
}

void BindBones::UpdateOptimize() {
    if (state == State::WaitOptimize && QELTime::GetFrameTime() > nextOptimzeTime) {
        state = State::Optimizing;
        optimizeTurn.Take(waitOptimize);
    } else if (optimizeTurn.IsTurn()) {
        optimizeTurn.Leave();
        // A place is held only in Optimizing or Deoptimizing, so any state but the first means the
        // bones are to return.
        state == State::Optimizing ? Optimize() : Deoptimize();
    }
}

void BindBones::Optimize() {
    state = State::Optimized;
    for (const auto& part : boneList) Move(part, &Owner());
    if (const auto bones = Get<engine::Animator>()) bones->OptimizeHierarchy(exposedTransforms);
}

void BindBones::Deoptimize() {
    // The order matters: the bones must be back before FindChild can see them, and allBones must
    // be renewed before ExcuteBind reads it.
    if (const auto bones = Get<engine::Animator>()) bones->RestoreHierarchy();
    for (size_t i = 0; i < std::min(allBones.size(), allBonesPathStrIds.size()); ++i) {
        // With path ids -1 and 7, the first bone is the owner's transform and the second the child
        // at string 7, or null if there is none.
        const int32_t path = allBonesPathStrIds[i];
        const Ref<engine::SceneObject> bone =
            path < 0 ? &Owner() : Owner().FindChild(StringPool::GetString(path));
        allBones[i] = bone ? &bone->Transform() : nullptr;
    }
    for (const auto& part : boneList) {
        if (!part) continue;
        Move(part, &part->Owner());
        // Parts that were bound before need this too, as their renderers still refer to the former
        // transforms.
        part->ExcuteBind(*this);
    }
    state = State::None;
    if (useBoneOptimize) WaitForOptimize();
}
