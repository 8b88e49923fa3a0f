// A notification with any number of subscribers, each of which holds a handle to leave by.
#pragma once

#include <any>
#include <memory>
#include <vector>

#include "base/Typed.h"
#include "core/LiveList.h"

namespace Kestrel {

using SignalArguments = std::vector<std::any>;
using SignalDelegate = std::function<void(const SignalArguments& args)>;
using SignalList = LiveList<const SignalArguments&>;

class SignalHandle final : public base::Typed {
    TYPED(SignalHandle, base::Typed, "Kestrel.SignalHandle")

    SignalHandle(const std::shared_ptr<SignalList>& list, const SignalList::Handle& node)
        : signalList(list), signalNode(node) {}
    void Dispose();  // harmless once the signal was cleared or is gone

private:
    std::weak_ptr<SignalList> signalList;
    std::weak_ptr<SignalList::Node> signalNode;
};

class Signal {
public:
    std::shared_ptr<SignalHandle> Add(SignalDelegate callback);
    // Lets a subscriber's exception through: the rest isn't called.
    void Invoke(const SignalArguments& args) const;
    void Clear() { signalDelegates->Clear(); }

private:
    std::shared_ptr<SignalList> signalDelegates = std::make_shared<SignalList>();
};

}  // namespace Kestrel
