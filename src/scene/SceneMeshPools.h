// Keeps the meshes that a left scene gave back, for the next one; lets idle ones go when memory is short.
#pragma once

#include <string>

#include "engine/Mesh.h"

namespace QelEngine::WebGL {

class SceneMeshPools {
public:
    static void Initialize();
    static void OnGameStop();
    static void Update();

    // A scene has loaded the mesh from its archive, and uses it.
    static void OnLoadMesh(const std::string& abName, const std::string& assetName,
                           const engine::Ref<engine::Mesh>& mesh);
    // Null for one that no scene has given back yet.
    static engine::Ref<engine::Mesh> GetMesh(const std::string& abName, const std::string& assetName);
    static void ReleaseMesh(const std::string& abName, const std::string& assetName,
                            const engine::Ref<engine::Mesh>& mesh);
    // Takes over the caller's reference. The archive goes once nobody else uses it, and its meshes live on.
    static void UnloadArchive(const std::string& abName);
};

}  // namespace QelEngine::WebGL
