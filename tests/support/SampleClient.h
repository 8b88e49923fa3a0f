// The whole client with the sample's package and content, and both of its servers.
#pragma once

#include <mutex>
#include <nlohmann/json.hpp>
#include <optional>
#include <utility>
#include <vector>

#include "app/Client.h"
#include "content/ContentServer.h"
#include "content/VillageGame.h"
#include "support/TestEngine.h"

namespace test {

// What servers tell on their threads.
template <class T>
class Record {
public:
    void Add(T item) {
        std::lock_guard guard(lock);
        items.push_back(std::move(item));
    }
    std::vector<T> Take() {  // what came since the last time
        std::lock_guard guard(lock);
        return std::exchange(items, {});
    }

private:
    std::mutex lock;
    std::vector<T> items;
};

class SampleClient : public TestEngine {
public:
    // `settings`: further members of the settings record. `overlay`: a folder whose files come to those of
    // the sample's content, or take their places.
    explicit SampleClient(const nlohmann::json& settings = nlohmann::json::object(),
                          const std::filesystem::path& overlay = {});
    ~SampleClient() { client.reset(); }

    struct Message {
        uint16_t id;
        size_t size;
    };
    Record<std::string> fetched;  // from the server, with their addresses
    Record<Message> sent;         // by the game server
    content::GameServer game{content::PlayVillage([this](uint16_t id, size_t size) {
        sent.Add({id, size});
    })};
    std::optional<content::ContentServer> server;
    std::optional<app::Client> client;
};

}  // namespace test
