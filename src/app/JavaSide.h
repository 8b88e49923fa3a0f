// The app's Java layer as far as a desktop can stand in for it: enough for the client to start.
#pragma once

#include <memory>

#include "engine/JavaBridge.h"

namespace app {

// Lives at least as long as the engine it is registered with. What is changed in a class counts from the next
// registration on, what is changed in the agent at once.
class JavaSide {
public:
    JavaSide();
    JavaSide(const JavaSide&) = delete;
    void Register(engine::JavaBridge& java) const;

    std::shared_ptr<engine::JavaObject> channelAgent;
    std::shared_ptr<engine::JavaObject> channelListener;  // null until the client has set its own
    engine::JavaClass deviceTool, webView;
    bool isFinished = false;  // the client asked for its end
};

}  // namespace app
