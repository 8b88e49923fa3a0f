// Scenes whose meshes and materials come from an update server.
#pragma once

#include "assets/MaterialWorld.h"
#include "content/SceneData.h"
#include "delivery/StringPool.h"
#include "engine/SceneObject.h"
#include "scene/RSceneNodeTree.h"
#include "scene/RegisterTypes.h"
#include "scene/SceneMeshPools.h"

namespace test {

// Works on the scene code directly, without the whole client: Build turns a described scene into a
// node tree under root, and repeated calls of Frame let its assets arrive.
class StreamingWorld : public MaterialWorld {
protected:
    using Tree = RSceneNodeTree;

    StreamingWorld() {
        scene::RegisterTypes(world.engine.types);
        SceneMeshPools::Initialize();
    }
    ~StreamingWorld() override {
        Tree::OnGameStop();
        RSceneDatas::OnGameStop();
        SceneMeshPools::OnGameStop();
        // Checked last, so that complaints logged while the trees, scene data and pools stop count
        // too.
        EXPECT_FALSE(world.Logged("BigBug"));
    }

    RSceneDatas::Data Build(Tree& tree, const content::Scene& scene) {
        auto& strings = release.configuration.strings;
        // Writing the scene comes first because it may add to the strings, which are then written
        // and read into the pool before the scene data is created.
        const content::Bytes bytes = content::WriteScene(scene, strings);
        const content::Bytes texts = strings.Write();
        StringPool::ReadDataInBuffer(base::ByteReader(texts));
        RSceneDatas::OnGameStop();  // which would know a scene of this name
        const auto data = RSceneDatas::CreateSceneData(scene.name, base::ByteReader(bytes));
        tree.Initialize(&root->Transform(), data);
        return data;
    }
    void Frame(float seconds = 1.0f / 60) {
        SceneMeshPools::Update();
        // Qualified, since the plain name would call this method again without end.
        AssetWorld::Frame(seconds);
        MaterialPools::Update();
        MaterialDatas::Update();
    }

    engine::Ref<engine::SceneObject> root = engine::SceneObject::Create("Main");
};

}  // namespace test
