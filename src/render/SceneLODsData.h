// Levels of detail of a scene's meshes, as the tools wrote them.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/Asset.h"
#include "engine/Texture.h"

namespace QelEngine {

// Holds the detail levels and lightmap data of a scene as plain nested records, which Fields
// passes to a visitor. A mesh is found by an index into indexMap, whose entry is in turn a
// position in meshInfos, so these two vectors have to be changed together.
class SceneLODsData final : public engine::DataAsset {
    TYPED(SceneLODsData, engine::DataAsset, "QelEngine.SceneLODsData")

    struct SceneLODInfo {
        int32_t key = 0, level = 0;
        float screenSize = 0;
        std::string bundleName, assetName, subAssetName;
        void Fields(engine::FieldVisitor& v);
    };
    struct SceneMeshInfo {
        int32_t key = 0;
        // A file ID kept as text does not fit the int32_t used for the other numbers here; convert
        // it to a 64-bit type if it must be compared as a number.
        std::string orginalGuid, orginalFileID;  // the second is a number of 64 bits
        int32_t lodCount = 0;
        float cullScreenSize = 0;
        std::vector<SceneLODInfo> lods;
        void Fields(engine::FieldVisitor& v);
    };
    struct TransformPath {
        std::vector<int32_t> path;
        void Fields(engine::FieldVisitor& v);
    };
    struct LightMapInfo {
        int32_t level = 0, lightMapIndex = 0;
        engine::Vector4 lightmapScaleOffset;
        void Fields(engine::FieldVisitor& v);
    };
    struct SceneLightMapInfo {
        std::vector<LightMapInfo> lightMapInfos;
        void Fields(engine::FieldVisitor& v);
    };
    struct LightMapTexture {
        std::vector<engine::Ref<engine::Texture>> lightmapColors;
        void Fields(engine::FieldVisitor& v);
    };
    struct LodScaleInLightMaps {
        std::vector<float> scales;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    // The pointer leads into meshInfos, so it must not be kept across a change to that vector.
    const SceneMeshInfo* GetMeshInfo(int32_t index) const;  // null when there is none

    std::vector<TransformPath> transformPaths;
    std::vector<SceneMeshInfo> meshInfos;
    // An entry that is negative or past the end of meshInfos means that this index has no mesh.
    std::vector<int32_t> indexMap;  // to meshInfos
    std::vector<SceneLightMapInfo> lightMapInfos;
    std::vector<LightMapTexture> lightMapTextures;
    std::vector<LodScaleInLightMaps> lodScaleInLightMaps;
};

}  // namespace QelEngine
