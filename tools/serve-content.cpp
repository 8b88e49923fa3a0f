// Serves the folder of an update server on this machine, plays the sample's game server beside it, and tells
// the query address for a client's settings.
#include <fmt/format.h>
#include <poll.h>

#include "content/ContentServer.h"
#include "content/VillageGame.h"

constexpr const char* Usage = R"(usage: serve-content DIR REPORTS
Serves the folder on a free port of this machine, plays the sample's game server on another, and prints the query
address, whose answer tells both. Keeps the reports of profiling clients in the folder REPORTS. Ends when told to; with
a pipe as its input also when nobody holds the other end any more.
)";

int main(int count, char** arguments) {
    if (count != 3) {
        fmt::print(stderr, "{}", Usage);
        return 2;
    }
    try {
        // The game server starts first, because the content server is given its port.
        content::GameServer game(content::PlayVillage([](uint16_t id, size_t size) {
            fmt::print(stderr, "[game server] message {}, {} bytes\n", id, size);
        }));
        content::ContentServer server(arguments[1], arguments[2], game.Port(),
                                      [](const std::string& method, const std::string& target, int status) {
                                          fmt::print(stderr, "[server] {} {} {}\n", status, method, target);
                                      });
        fmt::print("{}/query\n", server.Url());
        // Output into a pipe is buffered, so without the flush a program waiting for the address
        // wouldn't get it while the server runs.
        fflush(stdout);
        // Even with no events asked for, poll reports a hangup or an error. Input that merely
        // arrives doesn't wake it.
        pollfd input{.fd = 0, .events = 0, .revents = 0};
        // Waits without a time limit. A negative result, as after an interrupting signal, starts
        // the wait again; anything else ends the program.
        while (poll(&input, 1, -1) < 0) {
        }
    } catch (const std::exception& e) {
        fmt::print(stderr, "{}\n", e.what());
        return 1;
    }
}
