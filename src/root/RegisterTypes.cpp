/*
 * Adds the root component to the engine's types with its update order.
 */
#include "root/RegisterTypes.h"

#include "core/UpdateOrder.h"
#include "root/GameRoot.h"

void root::RegisterTypes(engine::Types& types) { types.Add<GameRoot>(UpdateOrder::GameRoot); }
