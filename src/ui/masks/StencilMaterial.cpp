/*
 * Shares material copies among users that need the same base with the same stencil values. Set
 * takes a share through Take, which finds or makes the entry and counts the user; Reset gives it
 * back. The entries are one list for the whole program, and an entry goes when its count reaches
 * 0.
 */
#include "ui/masks/StencilMaterial.h"

#include <algorithm>

using engine::Material;
using engine::Ref;

// There is one entry for each pair of base and stencil; users counts the shares held.
struct Entry {
    Ref<Material> base;
    Stencil stencil;
    Ref<Material> copy;
    int32_t users;
};
static std::vector<Entry> entries;

static void FillCopy(Material& copy, const Material& base, const Stencil& stencil) {
    static const int32_t Reference = engine::Shader::PropertyToID("_Stencil"),
                         Op = engine::Shader::PropertyToID("_StencilOp"),
                         Compare = engine::Shader::PropertyToID("_StencilComp"),
                         ReadMask = engine::Shader::PropertyToID("_StencilReadMask"),
                         WriteMask = engine::Shader::PropertyToID("_StencilWriteMask"),
                         ColorMask = engine::Shader::PropertyToID("_ColorMask");
    // Comes first, so that the base's own stencil values can't overwrite those set below.
    copy.CopyFrom(base);
    copy.SetName(base.Name());
    copy.SetFloat(Reference, float(stencil.reference));
    copy.SetFloat(Op, float(stencil.op));
    copy.SetFloat(Compare, float(stencil.compare));
    copy.SetFloat(ReadMask, float(stencil.readMask));
    copy.SetFloat(WriteMask, float(stencil.writeMask));
    copy.SetFloat(ColorMask, float(stencil.colorMask));
}

static Ref<Material> Take(const Ref<Material>& base, const Stencil& stencil) {
    if (!base) return nullptr;
    for (Entry& entry : entries)
        if (entry.base == base && entry.stencil == stencil) {
            ++entry.users;
            FillCopy(*entry.copy, *base, stencil);  // the base may have got its texture since
            return entry.copy;
        }
    const Ref<Material> copy = Material::Create(base->shader);
    FillCopy(*copy, *base, stencil);
    return entries.emplace_back(base, stencil, copy, 1).copy;
}

const Ref<Material>& StencilMaterial::Set(const Ref<Material>& base, const Stencil& stencil) {
    // Taken before the old one is given back: a sole user setting the same values goes from 1 to 2
    // to 1, and the copy stays instead of being destroyed and made again.
    const Ref<Material> next = Take(base, stencil);
    Reset();
    return held = next;
}

void StencilMaterial::Reset() {
    const Ref<Material> old = std::exchange(held, {});
    if (!old.InstanceId()) return;
    auto entry = std::find_if(entries.begin(), entries.end(), [&](const Entry& e) { return e.copy == old; });
    // Only the last user gets past this line.
    if (entry == entries.end() || --entry->users) return;
    entries.erase(entry);
    engine::Destroy(old);  // what is drawn in this frame may still use it
}

size_t StencilMaterial::Count() { return entries.size(); }
