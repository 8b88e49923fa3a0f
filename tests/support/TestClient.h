// The whole client in a test engine, with an entry script of the test's own from an update server.
#pragma once

#include <optional>

#include "app/Client.h"
#include "root/GameRoot.h"
#include "support/TestEngine.h"
#include "support/UpdateServer.h"

namespace test {

class TestClient : public TestEngine {
public:
    // `settings`: further members of the settings record, as JSON: `"needSDK": true`. The client asks the
    // server only once it is stepped.
    explicit TestClient(const std::string& startupScript, const std::string& settings = "");
    ~TestClient() { client.reset(); }

    void StepUntilPlaying(float secondsAFrame = 1.0f / 60);
    void StepUntilFailed();

    UpdateServer server;
    std::optional<app::Client> client;

private:
    void StepUntil(bool (GameRoot::*reached)() const, float secondsAFrame = 1.0f / 60);
};

}  // namespace test
