// Java calls back on threads of its own; the client's answer runs on the main thread.
#pragma once

#include <tuple>
#include <utility>

#include "engine/JavaBridge.h"
#include "platform/SdkScheduler.h"

namespace Kestrel {

// A method for Java to call: `callback` gets its arguments in the SDK scheduler's next pass. The callback is
// copied on Java's thread, so it holds no reference to an engine object and no delegate.
template <class... A, class F>
engine::JavaMethod Posted(F callback) {
    return [callback](const engine::JavaArguments& arguments) {
        auto read = [&]<size_t... I>(std::index_sequence<I...>) {
            return std::tuple<A...>{engine::FromJava<A>(arguments.at(I), "argument of a callback")...};
        };
        SdkScheduler::PostTask(
            [callback, values = read(std::index_sequence_for<A...>())] { std::apply(callback, values); });
        return engine::JavaValue();
    };
}

}  // namespace Kestrel
