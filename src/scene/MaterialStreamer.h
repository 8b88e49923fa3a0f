// Gives a scene's materials their textures: small ones of all at first, later the full ones of what is near.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "assets/MaterialAttach.h"
#include "scene/Culling.h"

namespace QelEngine::WebGL {

class MaterialStreamer {
public:
    using Material = MaterialAttach::Material;
    using LoadComplete = std::function<void(bool)>;
    using RenderItem = std::shared_ptr<CullingRenderItem>;

    MaterialStreamer(const MaterialStreamer&) = delete;
    MaterialStreamer& operator=(const MaterialStreamer&) = delete;

    void Update();
    void TryLoadMaterial(const RenderItem& rendererItem);        // it is near
    void TryCancelLoadMaterial(const RenderItem& rendererItem);  // it no longer is

protected:
    // Who holds the textures.
    class TextureAttach {
    public:
        virtual ~TextureAttach() = default;
        virtual std::vector<MaterialAttach::MaterialItem> GetMaterials() const = 0;
        virtual void EnableSmall(const Material& material, LoadPriority loadPriority) = 0;
        virtual void EnableFull(const Material& material, LoadPriority loadPriority) = 0;
        virtual bool IsMaterialCanRendering(const Material& material) const = 0;
    };

    explicit MaterialStreamer(std::string name) : logName(std::move(name)) {}
    ~MaterialStreamer() = default;

    void SetTextureAttach(std::unique_ptr<TextureAttach> attach) { state.materialAttach = std::move(attach); }
    void AddRenderer(const engine::Ref<engine::Renderer>& renderer, const Material& material);
    // The small textures come first; asked for the full ones before, it only logs. The callback is the last
    // act of this or of an update.
    void StartLoad(const std::string& sceneName, bool isUseLod, LoadComplete loadCompleteCallback);
    void Release();

private:
    enum class LoadState { None, Loading, LoadSucc };
    struct MaterialItem {
        Material material;
        bool highPriority = false;
        bool isListed = false;                              // in waitLoadMaterialList
        bool isLoaded = false;                              // its full textures have been asked for
        std::unordered_set<RenderItem> cullingRenderItems;  // who waits for that
    };
    using Item = std::shared_ptr<MaterialItem>;

    Item Find(const RenderItem& rendererItem) const;
    bool AreTexturesKnown() const;
    void StartLodLoading();
    void UpdateLodLoading();
    void FinishLodLoading();
    void UpdateLoading();
    void TryComplete(bool isSucc);  // last: the callback may start the next scene

    const std::string logName;
    struct State {
        std::unique_ptr<TextureAttach> materialAttach;
        std::unordered_map<Material, Item> materialDic;
        std::unordered_map<engine::Ref<engine::Renderer>, Item> rendererMaterialDic;
        std::vector<Item> waitLoadMaterialList;
        std::vector<Material> wailLoadLodMaterialList;

        LoadComplete loadCompleteCallback;
        LoadState lodLoadState = LoadState::None;
        float lodEndTime = 0;  // it is done then in any case
        bool isStartLoad = false, isUseLod = false;
    };
    State state;
};

}  // namespace QelEngine::WebGL
