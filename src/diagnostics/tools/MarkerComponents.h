// Components that editor tools put into scenes. Here most of them only have to be known.
#pragma once

#include <vector>

#include "core/AssetID.h"
#include "engine/Matrix.h"
#include "engine/SceneObject.h"

class LuaFileWatcher final : public engine::Component {
    TYPED(LuaFileWatcher, engine::Component, "LuaFileWatcher")
};

class TestCase final : public engine::Component {
    TYPED(TestCase, engine::Component, "TestCase")
};

class DrawColorBoxColider final : public engine::Component {
    TYPED(DrawColorBoxColider, engine::Component, "DrawColorBoxColider")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override;  // only the editor draws it

    int32_t layer = 0;
    engine::Color Color{0, 0, 0, 1};
};

// Tells in the log whether a scene that belongs to this one is open.
class SceneDetails final : public engine::Component {
    TYPED(SceneDetails, engine::Component, "SceneDetails")

    void Fields(engine::FieldVisitor& v) override;
    void Awake() override { LoadScene(detailScene); }

    static void LoadScene(const Kestrel::AssetID& asset);  // loads nothing
    static bool IsLoaded(const Kestrel::AssetID& asset);

    Kestrel::AssetID detailScene;
};

namespace QelEngine::Analyze {

class QELBatcherProfiler final : public engine::Component {
    TYPED(QELBatcherProfiler, engine::Component, "QelEngine.Analyze.QELBatcherProfiler")
};

}  // namespace QelEngine::Analyze

namespace QelEngine::Terrain {

class TerrainDebugDraw final : public engine::Component {
    TYPED(TerrainDebugDraw, engine::Component, "QelEngine.Terrain.TerrainDebugDraw")

    void Fields(engine::FieldVisitor& v) override;

    static inline std::vector<engine::Bounds> drawBoundsList;
    static inline std::vector<engine::Vector3> drawNormalList;
    float drawRadius = 0;
};

// Stands for an object of the terrain's layers, known by the path that it had there.
class TerrainLayerObjectProxy final : public engine::Component {
    TYPED(TerrainLayerObjectProxy, engine::Component, "QelEngine.Terrain.TerrainLayerObjectProxy")

    void Fields(engine::FieldVisitor& v) override;

    static engine::Ref<engine::SceneObject> SearchLayerObject(const std::string& layerPath);  // active ones

    std::string orignalLayerPath;
};

}  // namespace QelEngine::Terrain
