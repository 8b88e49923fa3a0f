#include "engine/AudioListener.h"

#include "script/Binding.h"

void BindAudioListener(script::ClassTree& tree) { tree.Class<engine::AudioListener>(); }
