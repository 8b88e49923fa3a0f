/*
 * Hands the fields of the scene's detail data to a visitor under fixed names, nested records
 * through their own Fields, and looks up the record of a mesh. The lookup goes through indexMap
 * first and then into meshInfos.
 */
#include "render/SceneLODsData.h"

#include "engine/FieldVisitor.h"

namespace QelEngine {

void SceneLODsData::SceneLODInfo::Fields(engine::FieldVisitor& v) {
    v("key", key);
    v("level", level);
    v("screenSize", screenSize);
    v("bundleName", bundleName);
    v("assetName", assetName);
    v("subAssetName", subAssetName);
}
void SceneLODsData::SceneMeshInfo::Fields(engine::FieldVisitor& v) {
    v("key", key);
    // The spelling "orginal" is the name that the visitor gets, so correcting it here changes the
    // key and not just a label.
    v("orginalGuid", orginalGuid);
    v("orginalFileID", orginalFileID);
    v("lodCount", lodCount);
    v("cullScreenSize", cullScreenSize);
    v("lods", lods);
}
void SceneLODsData::TransformPath::Fields(engine::FieldVisitor& v) { v("path", path); }
void SceneLODsData::LightMapInfo::Fields(engine::FieldVisitor& v) {
    v("level", level);
    v("lightMapIndex", lightMapIndex);
    v("lightmapScaleOffset", lightmapScaleOffset);
}
void SceneLODsData::SceneLightMapInfo::Fields(engine::FieldVisitor& v) { v("lightMapInfos", lightMapInfos); }
void SceneLODsData::LightMapTexture::Fields(engine::FieldVisitor& v) { v("lightmapColors", lightmapColors); }
void SceneLODsData::LodScaleInLightMaps::Fields(engine::FieldVisitor& v) { v("scales", scales); }

void SceneLODsData::Fields(engine::FieldVisitor& v) {
    v("transformPaths", transformPaths);
    v("meshInfos", meshInfos);
    v("indexMap", indexMap);
    v("lightMapInfos", lightMapInfos);
    v("lightMapTextures", lightMapTextures);
    v("lodScaleInLightMaps", lodScaleInLightMaps);
}

// Both steps are checked for range. With three meshInfos and an indexMap of {2, -1, 0}, index 0
// gives meshInfos[2], index 1 gives null because of the -1, and index 3 gives null as it lies past
// the map.
const SceneLODsData::SceneMeshInfo* SceneLODsData::GetMeshInfo(int32_t index) const {
    if (index < 0 || size_t(index) >= indexMap.size()) return nullptr;
    const int32_t at = indexMap[size_t(index)];
    return at >= 0 && size_t(at) < meshInfos.size() ? &meshInfos[size_t(at)] : nullptr;
}

}  // namespace QelEngine
