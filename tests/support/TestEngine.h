// An engine for tests: own folders, a clock stepped by hand, the log captured.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/Engine.h"

namespace test {

// Removed with everything in it at the end.
class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    const std::filesystem::path path;
    void Write(const std::string& name, std::string_view content) const;
    std::string Read(const std::string& name) const;
};

class TestEngine {
public:
    TestEngine();
    ~TestEngine();

    // One frame, `seconds` later. Waits first until the network has ended all that HttpServer doesn't
    // withhold.
    void Step(float seconds = 1.0f / 60);
    void Steps(int count) {
        while (count--) Step();
    }
    bool Logged(std::string_view part) const;
    int CountLogged(std::string_view part) const;

    TemporaryFolder folder;        // "packaged" and "persistent" inside
    double now = 1;                // seconds on the engine's clock
    std::vector<std::string> log;  // "[level] text"
    engine::Engine engine;
};

}  // namespace test
