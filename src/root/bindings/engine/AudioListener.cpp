#include "engine/AudioListener.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

void BindAudioListener(script::ClassTree& tree) { tree.Class<engine::AudioListener>(); }
