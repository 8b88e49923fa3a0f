#include "engine/Volume.h"

#include "script/Binding.h"

using engine::Volume;

void BindVolume(script::ClassTree& tree) {
    tree.Class<Volume>().Var<&Volume::profile>("profile").Var<&Volume::weight>("weight");
}
void BindVolumeProfile(script::ClassTree& tree) { tree.Class<engine::VolumeProfile>(); }
