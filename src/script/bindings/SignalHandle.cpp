/*
 * Lets scripts end a signal's subscription through the handle's Dispose.
 */
#include "core/Signal.h"
#include "script/Binding.h"
#include "script/bindings/Bindings.h"

void BindSignalHandle(script::ClassTree& tree) {
    tree.Class<Kestrel::SignalHandle>().Fn<&Kestrel::SignalHandle::Dispose>("Dispose");
}
