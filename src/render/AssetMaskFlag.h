// Kinds of effects and batches, by which settings choose them.
#pragma once

#include "render/RenderEnums.h"

namespace QelEngine {

enum class AssetMaskFlag : int32_t { None = 0, Default = 1, UI = 2, Scene = 4, SoftParticle = 8 };
void IsBitSet(AssetMaskFlag);

}  // namespace QelEngine
