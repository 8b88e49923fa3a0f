#include "scene/RegisterTypes.h"

#include "scene/MinimapCamera.h"

void scene::RegisterTypes(engine::Types& types) { types.Add<Kestrel::MinimapCamera>(); }
