// The client in an engine: its classes, the app's Java side, the settings record, the first scene.
#pragma once

#include "app/JavaSide.h"
#include "engine/Engine.h"
#include "engine/LogListener.h"

namespace app {

class Client {
public:
    // `settings` is the build's settings record as JSON; throws, with the reason, when it can't serve.
    // The client starts with the next frame.
    Client(engine::Engine& engine, const std::string& settings);
    ~Client();  // stops all services; before the engine ends

    JavaSide java;

private:
    engine::LogListener errors;  // for the guard against a flooded log
};

}  // namespace app
