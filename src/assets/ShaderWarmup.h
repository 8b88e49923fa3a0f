// Compiles shaders while the player logs in, a few at a time, so that nothing stutters when they are first
// drawn with.
#pragma once

#include <string>
#include <vector>

#include "engine/Archive.h"

namespace QelEngine::WebGL {

class ShaderWarmupSetting final : public engine::DataAsset {
    TYPED(ShaderWarmupSetting, engine::DataAsset, "QelEngine.WebGL.ShaderWarmupSetting")

    enum class ShaderGroup : int32_t { RolePhong, RolePbr, MapPhong, MapPbr, Effect, Other };
    struct MaterialGroupItem {
        ShaderGroup group = ShaderGroup::RolePhong;
        std::string name;  // of a material made for this purpose
        void Fields(engine::FieldVisitor& v);
    };
    struct VariantItem {
        std::string shaderName, keywords, passName;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;

    std::vector<MaterialGroupItem> materialGroups;
    std::vector<VariantItem> shaderVariants;
};

class ShaderWarmup {
public:
    static void Initialize(const engine::Ref<engine::Archive>& shaders);
    static void Clear();
    static void Update();

    // Begins, or goes on, in `delay` seconds, with pauses of `interval`.
    static void StartWarmup(float delay, float interval);
    static void StopWarmup();
};

}  // namespace QelEngine::WebGL
