#pragma once

namespace engine {

class Types;

void RegisterTypes(Types& types);  // the engine's own

}  // namespace engine
