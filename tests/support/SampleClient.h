// The whole client with the sample's package and content, and both of its servers.
#pragma once

#include <optional>

#include "app/Client.h"
#include "content/VillageGame.h"
#include "support/HttpServer.h"
#include "support/TestEngine.h"

namespace test {

class SampleClient : public TestEngine {
public:
    // `overlay`: a folder whose files come to those of the sample's content, or take their places.
    explicit SampleClient(const std::filesystem::path& overlay = {});
    ~SampleClient() { client.reset(); }

    content::GameServer game{content::PlayVillage};
    HttpServer server;
    std::optional<app::Client> client;
};

}  // namespace test
