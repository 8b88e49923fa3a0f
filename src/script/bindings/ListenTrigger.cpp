/*
 * Makes ListenTrigger known to scripts as a type without listing members.
 */
#include "script/ListenTrigger.h"

#include "script/Binding.h"
#include "script/bindings/Bindings.h"

void BindListenTrigger(script::ClassTree& tree) { tree.Class<ListenTrigger>(); }
