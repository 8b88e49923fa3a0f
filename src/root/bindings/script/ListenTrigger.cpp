#include "script/ListenTrigger.h"

#include "script/Binding.h"

void BindListenTrigger(script::ClassTree& tree) { tree.Class<ListenTrigger>(); }
