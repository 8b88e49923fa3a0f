/*
 * Binds separate parts, such as a coat, to the bones of a skeleton and checks what their renderers
 * show meanwhile. A part names its bones by index into the skeleton's list. The skeleton keeps
 * bound parts hidden through forceRenderingOff while it waits for the renders added to it, and can
 * take its bones out of the scene when nothing has changed for a while. Parts live outside the
 * skeleton's object, so what it did to them has to be undone when it goes.
 */
#include "actors/BindBones.h"

#include "actors/ActorWorld.h"
#include "actors/Bones.h"

using engine::Ref;
using State = BindBones::State;

namespace {

class Skeletons : public test::ActorWorld {
protected:
    Skeletons() {
        // allBones and allBonesPathStrIds run side by side: index 0 is the skeleton itself with
        // the id -1, 1 is the hip, 2 the hand.
        const int32_t hip = Guid("hip"), hand = Guid("hip/hand");
        Publish();
        skeleton = Read(base::Format(R"({"name":"skeleton","components":[
            {"type":"Engine.Animator"},{"type":"ActorAnimController"},
            {"type":"BindBones","allBones":["","hip","hip/hand"],"allBonesPathStrIds":[-1,{0},{1}]}],
            "children":[{"name":"hip","children":[{"name":"hand"}]}]})",
                                     hip, hand))
                       ->Get<BindBones>();
    }
    static Ref<Bones> MakePart(const std::string& indexes) {
        return Read(base::Format(R"({"name":"coat","components":[
            {"type":"Bones","bonesIndex":{"type":"BonesIndex","m_Indexes":[{0}],"m_RootBone":1},
             "skinnedMeshRenderer":"mesh#1"},
            {"type":"ActorRender","renderList":[{"renderer":"mesh#1"}]}],
            "children":[{"name":"mesh","components":[{"type":"Engine.SkinnedMeshRenderer"}]}]})",
                                 indexes))
            ->Get<Bones>();
    }
    Ref<engine::Transform> Bone(const char* path) const {
        const auto found = skeleton->Owner().FindChild(path);
        return found ? &found->Transform() : nullptr;
    }

    Ref<BindBones> skeleton;
};

TEST_F(Skeletons, GiveTheirBonesToTheParts) {
    const Ref<Bones> coat = MakePart("2,0");
    // `own` is a copy, to be compared with what UnBindBones puts back.
    const auto own = coat->Renderer()->bones = {&coat->Transform()};
    coat->BindBones(skeleton);
    const auto& bones = coat->Renderer()->bones;
    // Two indexes still make a list of 20, with empty entries after them, while the 75 below make
    // one of 75. So 20 is the least and not a limit.
    ASSERT_EQ(bones.size(), 20u);
    EXPECT_EQ(bones[0], Bone("hip/hand"));
    EXPECT_EQ(bones[1], Ref<engine::Transform>(&skeleton->Transform()));
    EXPECT_FALSE(bones[2]);
    EXPECT_EQ(coat->Renderer()->rootBone, Bone("hip"));
    coat->UnBindBones();
    EXPECT_EQ(bones, own);
    EXPECT_FALSE(coat->Renderer()->IsEnabled());

    std::string many = "1";
    for (int i = 1; i < 75; ++i) many += ",1";
    const Ref<Bones> cloak = MakePart(many);
    cloak->BindBones(skeleton);
    EXPECT_EQ(cloak->Renderer()->bones.size(), 75u);
    // The valid indexes are 0 to 2. One past the end gives null and a line in the log.
    EXPECT_FALSE(skeleton->GetBoneByIndex(3));
    EXPECT_TRUE(world.Logged("BigBug 获取不存在的骨骼点 skeleton 3"));
}

TEST_F(Skeletons, ShowAllPartsAtOnce) {
    const Ref<Bones> coat = MakePart("1");
    coat->BindBones(skeleton);
    EXPECT_FALSE(coat->Renderer()->forceRenderingOff);
    const Ref<ActorRender> slow = MakeHero();
    Init(slow);
    skeleton->AddActorRender(slow);
    EXPECT_TRUE(coat->Renderer()->forceRenderingOff);
    ASSERT_TRUE(Soon([&] { return IsShown(slow); }));
    EXPECT_FALSE(coat->Renderer()->forceRenderingOff);

    skeleton->AddActorRender(MakeHero());  // nobody asks for its meshes
    // Still hidden after 60 frames, shown after 600 more: the wait has an end even if a part's
    // meshes don't come.
    Frames(60);
    EXPECT_TRUE(coat->Renderer()->forceRenderingOff);
    Frames(10 * 60);
    EXPECT_FALSE(coat->Renderer()->forceRenderingOff);
    const Ref<Bones> hat = MakePart("1");
    hat->BindBones(skeleton);  // what is missing has had its time
    Frames(2);
    EXPECT_FALSE(coat->Renderer()->forceRenderingOff);
    skeleton->AddActorRender(MakeHero());
    EXPECT_TRUE(coat->Renderer()->forceRenderingOff);
    // The coat isn't a child of the skeleton and outlives it, so it would stay hidden if the
    // skeleton didn't let go of it.
    engine::DestroyImmediate(&skeleton->Owner());
    EXPECT_FALSE(coat->Renderer()->forceRenderingOff);
}

TEST_F(Skeletons, DontWaitForPartsThatAreOff) {
    const Ref<Bones> coat = MakePart("1");
    coat->BindBones(skeleton);
    const Ref<ActorRender> helmet = MakeHero();
    skeleton->AddActorRender(helmet);
    // A part that is switched off isn't waited for. When it comes back before its meshes are
    // there, the wait begins again.
    helmet->Owner().SetActive(false);
    Frames(2);
    EXPECT_FALSE(coat->Renderer()->forceRenderingOff);
    Init(helmet);
    helmet->Owner().SetActive(true);
    Frames(2);
    EXPECT_TRUE(coat->Renderer()->forceRenderingOff);
    ASSERT_TRUE(Soon([&] { return IsShown(helmet); }));
    EXPECT_FALSE(coat->Renderer()->forceRenderingOff);

    // Nothing is decided while all of it is off.
    skeleton->Owner().SetActive(false);
    const Ref<ActorRender> belt = MakeHero();
    // The belt is off through its parent and not by itself, so unlike the helmet it still counts
    // as a part to wait for.
    belt->Owner().SetParent(&skeleton->Owner());
    skeleton->AddActorRender(belt);
    Frames(2);
    EXPECT_TRUE(coat->Renderer()->forceRenderingOff);
    skeleton->Owner().SetActive(true);
    Init(belt);
    Frame();
    EXPECT_TRUE(coat->Renderer()->forceRenderingOff);
    ASSERT_TRUE(Soon([&] { return IsShown(belt); }));
    EXPECT_FALSE(coat->Renderer()->forceRenderingOff);
}

TEST_F(Skeletons, TakeTheirBonesOutOfTheSceneWhileNothingChanges) {
    const Ref<Bones> coat = MakePart("2"), hat = MakePart("1");
    coat->BindBones(skeleton);
    skeleton->UseBoneOptimize(true);
    Frames(5);
    EXPECT_TRUE(Bone("hip"));
    // Five ordinary frames were too short a rest; one frame of 1.1 is enough to set it going.
    Frame(1.1f);
    ASSERT_TRUE(Soon([&] { return skeleton->GetState() == State::Optimized; }));
    EXPECT_FALSE(Bone("hip"));
    EXPECT_EQ(coat->Renderer()->Owner().Parent(), &skeleton->Owner());

    // The new part needs the bones, so they come back as objects. The coat's list has to point to
    // these, and its mesh returns to the coat.
    hat->BindBones(skeleton);
    ASSERT_TRUE(Soon([&] { return skeleton->GetState() == State::WaitOptimize; }));
    ASSERT_TRUE(Bone("hip/hand"));
    EXPECT_EQ(coat->Renderer()->bones[0], Bone("hip/hand"));
    EXPECT_EQ(hat->Renderer()->bones[0], Bone("hip"));
    EXPECT_EQ(coat->Renderer()->Owner().Parent(), &coat->Owner());

    Frame(1.1f);
    ASSERT_TRUE(Soon([&] { return skeleton->GetState() == State::Optimized; }));
    skeleton->UseBoneOptimize(false);
    for (bool isActive : {false, true}) skeleton->Owner().SetActive(isActive);
    EXPECT_EQ(skeleton->GetState(), State::None);
    EXPECT_EQ(coat->Renderer()->bones[0], Bone("hip/hand"));

    skeleton->UseBoneOptimize(true);
    Frame(1.1f);
    ASSERT_TRUE(Soon([&] { return skeleton->GetState() == State::Optimized; }));
    // The mesh hangs below the skeleton at this point and would be destroyed with it unless it
    // were moved back first.
    engine::DestroyImmediate(&skeleton->Owner());
    ASSERT_TRUE(coat->Renderer());  // it may serve another character
    EXPECT_EQ(coat->Renderer()->Owner().Parent(), &coat->Owner());
}

}  // namespace
