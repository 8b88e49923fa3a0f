// Lets a part of a character, which is loaded on its own, move with the character's skeleton.
#pragma once

#include <vector>

#include "engine/Renderer.h"

class ActorRender;
class BindBones;

// Which bones of the skeleton a part's mesh has, in the mesh's order.
class BonesIndex final : public engine::DataAsset {
    TYPED(BonesIndex, engine::DataAsset, "BonesIndex")

    void Fields(engine::FieldVisitor& v) override;
    const std::vector<int32_t>& Indexes() const { return m_Indexes; }
    int32_t RootBone() const { return m_RootBone; }

private:
    std::vector<int32_t> m_Indexes;
    int32_t m_RootBone = 0;
};

class Bones final : public engine::Component {
    TYPED(Bones, engine::Component, "Bones")

    void Fields(engine::FieldVisitor& v) override;
    void OnDestroy() override { UnBindBones(); }

    void BindBones(const engine::Ref<::BindBones>& bb);
    void UnBindBones();

    // ---- for the skeleton ----
    void ExcuteBind(const ::BindBones& skeleton);  // also when it has got new bones
    const engine::Ref<engine::SkinnedMeshRenderer>& Renderer() const { return skinnedMeshRenderer; }

private:
    using BoneArray = std::vector<engine::Ref<engine::Transform>>;
    static BoneArray TakeArray(size_t count);
    static void GiveBack(BoneArray array);

    engine::Ref<BonesIndex> bonesIndex;
    engine::Ref<engine::SkinnedMeshRenderer> skinnedMeshRenderer;

    bool isBound = false;     // the renderer has the skeleton's bones
    BoneArray originalBones;  // its own, meanwhile
    engine::Ref<ActorRender> actorRender;
    engine::Ref<::BindBones> bindBones;
};
