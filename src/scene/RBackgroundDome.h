// The sky of a streamed scene: a dome that is drawn in place of the engine's sky once it has all it needs.
#pragma once

#include "engine/Mesh.h"
#include "render/Features.h"
#include "scene/RSceneData.h"

namespace QelEngine::WebGL {

class RBackgroundDome final : public base::Typed, public ISkybox {
    TYPED(RBackgroundDome, base::Typed, "QelEngine.WebGL.RBackgroundDome")

public:
    void Initialize(const RSceneData& sceneData);
    void Release();  // draws nothing from then on

    bool Draw(PipelineContext& context) override;
    void ChangeMesh(const engine::Ref<engine::Mesh>& value);
    void ChangeTexture(const engine::Ref<engine::Texture>& value);
    const engine::Ref<engine::Material>& GetMaterial() const { return material; }

private:
    void CreateMaterial();

    engine::Vector4 mainTextureST;
    engine::Ref<engine::Material> material;  // its own
    engine::Ref<engine::Mesh> mesh;
    engine::Ref<engine::Texture> texture;
};

}  // namespace QelEngine::WebGL
