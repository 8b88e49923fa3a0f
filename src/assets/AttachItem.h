// A group of materials whose textures are asked for and given back together or one by one.
#pragma once

#include <unordered_map>
#include <utility>
#include <vector>

#include "assets/MaterialAttach.h"

namespace QelEngine::WebGL {

class AttachItem {
public:
    using Material = MaterialAttach::Material;

    explicit AttachItem(const std::vector<MaterialAttach::MaterialItem>& materials);
    ~AttachItem() { TryDisableMatAttach(); }
    AttachItem(const AttachItem&) = delete;
    AttachItem& operator=(const AttachItem&) = delete;

    // Materials of other groups are passed over by all of these, and count as ready.
    void EnableMaterial(const Material& material, int32_t triggerFlags, LoadPriority loadPriority,
                        bool isUseLod, MemoryTag memoryTag);
    void EnableFullMaterial(const Material& material, int32_t triggerFlags, LoadPriority loadPriority,
                            MemoryTag memoryTag);  // also in place of small textures
    void DisableMaterial(const Material& material, int32_t triggerFlags);
    bool IsMaterialCanRendering(const Material& material) const;

    void TryEnableMatAttach(LoadPriority loadPriority, bool isUseLod, MemoryTag memoryTag);
    void TryDisableMatAttach();
    void TryChangePriority(LoadPriority loadPriority) const;  // of what is under way

private:
    enum class MatState { None, Disable, Enable };  // never asked for; given back; asked for
    struct Item {
        Material material;
        MaterialAttach::Properties properties;
        bool isAutoEnable;
        MatState state = MatState::None;
        int32_t triggerFlags = 0;
    };

    const Item* Find(const Material& material) const;
    Item* Find(const Material& material) { return const_cast<Item*>(std::as_const(*this).Find(material)); }
    static void Disable(Item& item);

    std::vector<Item> items;
    std::unordered_map<Material, size_t> matIndexDic;
};

}  // namespace QelEngine::WebGL
