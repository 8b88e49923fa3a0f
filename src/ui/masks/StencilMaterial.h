// One user's share of a material that tests or writes the stencil: all that need the same one use one copy,
// which goes with the last of them.
#pragma once

#include "engine/Material.h"

enum class StencilOp : int32_t { Keep, Zero, Replace };
enum class CompareFunction : int32_t { Equal = 3, Always = 8 };

struct Stencil {
    int32_t reference = 0;
    StencilOp op = StencilOp::Keep;
    CompareFunction compare = CompareFunction::Always;
    int32_t colorMask = 15;  // the channels that are drawn: 0 for none
    int32_t readMask = 255, writeMask = 255;
    bool operator==(const Stencil&) const = default;
};

class StencilMaterial {
public:
    StencilMaterial() = default;
    ~StencilMaterial() { Reset(); }
    StencilMaterial(const StencilMaterial&) = delete;

    // What it held before is given back.
    const engine::Ref<engine::Material>& Set(const engine::Ref<engine::Material>& base,
                                             const Stencil& stencil);
    void Reset();
    const engine::Ref<engine::Material>& Get() const { return held; }

    static size_t Count();  // of the copies

private:
    engine::Ref<engine::Material> held;
};
