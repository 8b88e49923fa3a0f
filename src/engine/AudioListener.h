// Where the world is heard from. Nothing sounds here, so it only has a place.
#pragma once

#include "engine/Component.h"

namespace engine {

class AudioListener final : public Component {
    TYPED(AudioListener, Component, "Engine.AudioListener")
};

}  // namespace engine
