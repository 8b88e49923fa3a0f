// Work that goes on over several frames: a scene, an archive or an asset on its way.
#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/Typed.h"
#include "engine/Log.h"

namespace engine {

class AsyncOperation : public base::Typed {
    TYPED(AsyncOperation, base::Typed, "Engine.AsyncOperation")

    bool IsDone() const { return done; }
    float Progress() const { return done ? 1 : 0; }
    // Called at the end, or at once when it has ended.
    void WhenDone(std::function<void()> callback) {
        done ? callback() : completed.push_back(std::move(callback));
    }
    void Complete() {
        done = true;
        RunAll(std::exchange(completed, {}));
    }

private:
    std::vector<std::function<void()>> completed;
    bool done = false;
};

}  // namespace engine
