/*
 * Lets scripts end a signal connection by calling Dispose on its handle.
 */
#include "core/Signal.h"
#include "script/Binding.h"

void BindSignalHandle(script::ClassTree& tree) {
    tree.Class<Kestrel::SignalHandle>().Fn<&Kestrel::SignalHandle::Dispose>("Dispose");
}
