#include "core/Signal.h"

namespace Kestrel {

void SignalHandle::Dispose() {
    if (auto list = signalList.lock()) list->Remove(signalNode.lock());
    signalList.reset();
}

std::shared_ptr<SignalHandle> Signal::Add(SignalDelegate callback) {
    return std::make_shared<SignalHandle>(signalDelegates, signalDelegates->Add(std::move(callback)));
}

void Signal::Invoke(const SignalArguments& args) const {
    auto list = signalDelegates;  // a subscriber may end the signal
    list->Walk([&](const SignalList::Handle& subscriber) { subscriber->callback(args); });
}

}  // namespace Kestrel
