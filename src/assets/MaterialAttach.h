// Gives an object its shared materials, and these their textures as long as somebody shows them.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/LoadTypes.h"
#include "delivery/WebGLMemory.h"
#include "engine/Renderer.h"
#include "ui/graphics/Graphic.h"

namespace QelEngine::WebGL {

class AttachItem;

class MaterialAttach final : public engine::Component {
    TYPED(MaterialAttach, engine::Component, "QelEngine.WebGL.MaterialAttach")

    using Material = engine::Ref<engine::Material>;

    // Who wants a material's textures.
    enum class EnableTriggerFlag : int32_t { QELEffect = 1, Actor = 2, Scene = 8 };

    struct PropertyItem {  // a texture
        int32_t nameId = 0;
        int32_t assetGuidStrId = 0;
        int32_t assetGuidStrIdLod1 = 0;  // of its small copy; 0 or less if it has none
    };
    using Properties = std::shared_ptr<const std::vector<PropertyItem>>;  // shared by all users of a material

    struct RendererItem {
        engine::Ref<engine::Renderer> renderer;
        int32_t materialId = 0;
        void Fields(engine::FieldVisitor& v);
    };
    struct GraphicItem {
        engine::Ref<Graphic> graphic;
        int32_t materialId = 0;
        void Fields(engine::FieldVisitor& v);
    };
    struct MaterialItem {
        Material material;
        int32_t materialId = 0;
        bool isAutoEnable = true;  // its textures come with the component, not only when somebody asks
        Properties properties;
        void Fields(engine::FieldVisitor& v);
    };

    void Fields(engine::FieldVisitor& v) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

    // For the owner of an object tree that doesn't live in a scene yet.
    void CreateSharedMaterials();
    void ReleaseMaterials();

    // A material keeps its textures until all who enabled it have disabled it. While the component is
    // inactive, the wish is remembered.
    void EnableMaterial(const Material& material, EnableTriggerFlag enableTriggerFlag, bool isUseLod);
    void EnableFullMaterial(const Material& material,
                            EnableTriggerFlag enableTriggerFlag);  // in place of small
    void EnableAllMaterials(EnableTriggerFlag enableTriggerFlag, bool isUseLod);
    void DisableMaterial(const Material& material, EnableTriggerFlag enableTriggerFlag);
    bool IsMaterialCanRendering(const Material& material) const;
    bool IsAllMaterialCanRendering() const;

    // More materials, under an id of 0 or above.
    void AddAttachItem(int32_t id, const std::vector<MaterialItem>& more);
    void RemoveAttachItem(int32_t id);

    void SetLoadPriority(LoadPriority value);
    void SetMemoryTag(MemoryTag value) { memoryTag = value; }
    void GetAttachABNames(std::set<std::string>& attachAbNameSet) const;

    std::vector<RendererItem> renderers;
    std::vector<MaterialItem> materials;
    std::vector<GraphicItem> graphics;
    MemoryTag memoryTag = MemoryTag::Defualt;

private:
    void TryInitialize();

    std::map<int32_t, std::shared_ptr<AttachItem>> attachGroupDic;  // empty until the first use
    std::unordered_map<Material, int32_t> waitEnableDic;            // trigger flags
    LoadPriority loadPriority = LoadPriority::Normal;
    bool isActive = false;
    bool isUseLod = false;
};

}  // namespace QelEngine::WebGL
