// Components that editor tools put into scenes. Here they only have to be known.
#pragma once

#include "engine/Component.h"

class LuaFileWatcher final : public engine::Component {
    TYPED(LuaFileWatcher, engine::Component, "LuaFileWatcher")
};
