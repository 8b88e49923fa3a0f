// The skeleton that all parts of a character share: hides the character until every part is here, may rest
// its animation out of view, and may take its bones out of the scene.
#pragma once

#include <string>
#include <vector>

#include "actors/SplitVisibility.h"
#include "actors/TurnQueue.h"
#include "engine/Component.h"

class ActorAnimController;
class ActorRender;
class Bones;

class BindBones final : public engine::Component {
    TYPED(BindBones, engine::Component, "BindBones")

    enum class State { None, WaitOptimize, Optimizing, Optimized, Deoptimizing };

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override { visibility.RemoveAll(); }

    engine::Ref<engine::Transform> GetBoneByIndex(int32_t index) const;
    void SetOpenCullingTest(bool value);  // out of view the animation rests
    bool OpenCullingTest() const { return openCullingTest; }
    // Takes the bones out of the scene; with the next part they come back for a while.
    void UseBoneOptimize(bool value);
    State GetState() const { return state; }

    // ---- for the parts ----
    void AddBones(const engine::Ref<Bones>& part);
    void RemoveBones(const engine::Ref<Bones>& part);
    void AddActorRender(const engine::Ref<ActorRender>& render);
    void RemoveActorRender(const engine::Ref<ActorRender>& render);

private:
    void UpdatePlaneTest();
    void SetIsPassPlaneTest(bool value);
    void UpdateOptimize();
    void WaitForOptimize();
    void Optimize();
    void Deoptimize();  // and the parts have bones again

    std::vector<engine::Ref<engine::Transform>> allBones;
    std::vector<int32_t> exposedTransformStrIds;  // paths that stay in the scene
    std::vector<int32_t> allBonesPathStrIds;      // a path for each bone; below 0: the root

    std::vector<std::string> exposedTransforms;
    engine::Ref<ActorAnimController> animator;
    std::vector<engine::Ref<Bones>> boneList;
    SplitVisibility visibility;

    static inline TurnQueue waitPlaneTest, waitOptimize;
    TurnQueue::Place planeTestTurn, optimizeTurn;
    bool openCullingTest = false;
    bool isPassPlaneTest = true;
    bool useBoneOptimize = false;
    State state = State::None;
    float nextOptimzeTime = 0;
};
