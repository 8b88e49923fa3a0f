#include "actors/RegisterTypes.h"

void actors::RegisterTypes(engine::Types&) {}
