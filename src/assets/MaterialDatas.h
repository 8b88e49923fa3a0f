// Builds the game's materials from downloaded tables, shares them by counted references and keeps those
// nobody uses for the next material of the same shader.
#pragma once

#include <vector>

#include "assets/MaterialAttach.h"
#include "base/ByteReader.h"
#include "engine/Archive.h"

namespace QelEngine::WebGL {

class MaterialDatas {
public:
    using Material = MaterialAttach::Material;

    static bool ReadDataInBuffer(base::ByteReader section);
    static void Initialize(const engine::Ref<engine::Archive>& shaderBundle);
    static void Update();
    static void OnGameStop();  // destroys all materials; the tables stay until the next are read

    // With one reference taken; null for 0 and for ids that aren't in the tables. It has no textures yet.
    static Material GetSharedMaterial(int32_t materialId);
    static void ReleaseSharedMaterial(int32_t materialId);
    static MaterialAttach::Properties GetSharedMaterialAttachTextures(int32_t materialId);  // never null

    // For a renderer that must change its material. A clone is its own clone.
    static Material GetClonedMaterial(const Material& material);
    static void ReleaseClonedMaterial(const Material& clone);
    static bool IsCloneMaterial(const Material& material);
    static std::vector<Material> TryGetClonedMaterials(const Material& sharedMaterial);

    struct Counts {
        int32_t usingMaterialCount = 0;  // shared ones
        int32_t poolMaterialCount = 0;   // ready to be used again
    };
    static Counts GetCounts();
};

}  // namespace QelEngine::WebGL
