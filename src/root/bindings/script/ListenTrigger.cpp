#include "script/ListenTrigger.h"

#include "root/bindings/Bindings.h"
#include "script/Binding.h"

void BindListenTrigger(script::ClassTree& tree) { tree.Class<ListenTrigger>(); }
