/*
 * Lends a separately loaded mesh the bones of a shared skeleton and puts its own back on parting.
 * BindBones registers the part; the skeleton then calls ExcuteBind, at once or when its bones have
 * returned, and again after each later return. The lent arrays come from two static pools that all
 * parts share.
 */
#include "actors/Bones.h"

#include <utility>

#include "actors/ActorRender.h"
#include "actors/BindBones.h"
#include "engine/FieldVisitor.h"
#include "engine/SceneObject.h"

using engine::Ref;

void BonesIndex::Fields(engine::FieldVisitor& v) {
    v("m_Indexes", m_Indexes);
    v("m_RootBone", m_RootBone);
}
void Bones::Fields(engine::FieldVisitor& v) {
    Component::Fields(v);
    v("bonesIndex", bonesIndex);
    v("skinnedMeshRenderer", skinnedMeshRenderer);
}

// ---- arrays, in two sizes, so that changing clothes allocates nothing ----------------------------

static constexpr size_t ShortBones = 20, LongBones = 70;
static std::vector<std::vector<Ref<engine::Transform>>> ShortBonesPool, LongBonesPool;

Bones::BoneArray Bones::TakeArray(size_t count) {
    // The array may be longer than asked: a count of 15 gets 20 slots, 21 gets 70, and 71 gets
    // exactly 71, which GiveBack will not pool.
    if (count > LongBones) return BoneArray(count);
    const bool isShort = count <= ShortBones;
    auto& pool = isShort ? ShortBonesPool : LongBonesPool;
    if (pool.empty()) return BoneArray(isShort ? ShortBones : LongBones);
    BoneArray array = std::move(pool.back());
    pool.pop_back();
    return array;
}

void Bones::GiveBack(BoneArray array) {
    if (array.size() != ShortBones && array.size() != LongBones) return;
    // Emptied so that the next taker finds null in the slots past its count and the pool holds on
    // to no skeleton.
    for (auto& bone : array) bone = nullptr;
    (array.size() == ShortBones ? ShortBonesPool : LongBonesPool).push_back(std::move(array));
}

// ---- binding ------------------------------------------------------------------------------------

void Bones::BindBones(const Ref<::BindBones>& bb) {
    // Null does not unbind; that takes UnBindBones.
    if (!bb || bb == bindBones) return;
    if (bindBones) UnBindBones();
    bindBones = bb;
    actorRender = Get<ActorRender>();
    bb->AddBones(this);
    if (actorRender) bb->AddActorRender(actorRender);
}

void Bones::ExcuteBind(const ::BindBones& skeleton) {
    if (!skinnedMeshRenderer || !bonesIndex) return;
    const std::vector<int32_t>& indexes = bonesIndex->Indexes();
    BoneArray& bones = skinnedMeshRenderer->bones;
    // Only the first binding sets the renderer's own bones aside. Repeated ones write into the
    // lent array, or originalBones would end up with the skeleton's.
    if (!std::exchange(isBound, true)) originalBones = std::exchange(bones, TakeArray(indexes.size()));
    if (bones.size() < indexes.size()) bones.resize(indexes.size());  // a script's doing
    for (size_t i = 0; i < indexes.size(); ++i) bones[i] = skeleton.GetBoneByIndex(indexes[i]);
    skinnedMeshRenderer->rootBone = skeleton.GetBoneByIndex(bonesIndex->RootBone());
    skinnedMeshRenderer->SetEnabled(true);
}

void Bones::UnBindBones() {
    if (skinnedMeshRenderer) {
        skinnedMeshRenderer->SetEnabled(false);
        // Without a binding the array is the renderer's own and must not go to the pool.
        if (std::exchange(isBound, false))
            GiveBack(std::exchange(skinnedMeshRenderer->bones, std::exchange(originalBones, {})));
    }
    const Ref<::BindBones> old = std::exchange(bindBones, nullptr);
    if (!old) return;
    old->RemoveBones(this);
    if (actorRender) old->RemoveActorRender(actorRender);
}
