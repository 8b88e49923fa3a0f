/*
 * Gives each test an engine whose clock, random seed, memory figures and log are fixed or held by
 * the test. Files live in a temporary folder that is removed at the end. Step joins real network
 * traffic to the hand-driven clock: it waits for open requests to finish, moves the time on and
 * runs one frame. The destructor clears static state that would otherwise reach the next test.
 */
#include "support/TestEngine.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <fstream>
#include <thread>

#include "core/QELEngine.h"
#include "core/QELTime.h"
#include "core/Scheduler.h"
#include "delivery/WebGLMemory.h"
#include "engine/Http.h"
#include "root/Connections.h"
#include "support/HttpServer.h"

namespace test {

static std::filesystem::path MakeFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "client-test-XXXXXX").string();
    // mkdtemp overwrites the six X in place, so the name holds the real path afterwards.
    if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder");
    return name;
}

TemporaryFolder::TemporaryFolder() : path(MakeFolder()) {}
TemporaryFolder::~TemporaryFolder() { std::filesystem::remove_all(path); }

void TemporaryFolder::Write(const std::string& name, std::string_view content) const {
    std::filesystem::create_directories((path / name).parent_path());
    std::ofstream(path / name, std::ios::binary) << content;
}
std::string TemporaryFolder::Read(const std::string& name) const {
    std::ifstream file(path / name, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
}

static engine::Folders MakeFolders(const std::filesystem::path& root) {
    engine::Folders folders{root / "packaged", root / "persistent"};
    std::filesystem::create_directories(folders.packaged);
    std::filesystem::create_directories(folders.persistent);
    return folders;
}

// The folder is declared before the engine, so it exists when the engine's folders are made inside
// it and is removed only after the engine has gone.
TestEngine::TestEngine() : engine(MakeFolders(folder.path)) {
    root::ConnectAreas();
    QelEngine::QELEngine::isAutoUpdate = true;  // as long as there is no root component
    engine.time.clock = [this] { return now; };
    engine.random.seed(1);
    engine.device.reservedMemory = engine.device.heapMemory = [] { return 0; };
    engine.log.write = [this](engine::LogLevel level, std::string_view text) {
        // Indexed by the level's number, so the order must match that of LogLevel.
        static constexpr const char* Names[] = {"[info] ", "[warning] ", "[error] ", "[exception] "};
        log.push_back(Names[int(level)] + std::string(text));
    };
}
// What the client keeps from frame to frame may not reach the next engine, which has a clock of its own.
TestEngine::~TestEngine() {
    // All of this runs while the engine member still exists, since members are destroyed after the
    // body.
    QelEngine::WebGL::WebGLMemory::OnGameStop();
    if (QelEngine::QELEngine::isEngineRunning) QelEngine::QELEngine::DisposeEngine();
    Kestrel::Scheduler::Clear();
    QelEngine::QELTime::Update();
}

void TestEngine::Step(float seconds) {
    // Ten seconds of real time, not of the engine's clock. Running out marks the test as failed,
    // but the frame is still run.
    auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    auto busy = [&] {
        size_t working = engine.http->Working();  // read first: what is given up meanwhile leaves both counts
        // Withheld requests stay open on purpose and must not block the step: with three working
        // and two withheld it waits, with two and two it goes on.
        return working > HttpServer::Withheld();
    };
    while (busy()) {
        if (std::chrono::steady_clock::now() > deadline) {
            ADD_FAILURE() << "the network didn't come to rest";
            break;
        }
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    // Moved before the frame, so the frame already sees the new time.
    now += seconds;
    engine.Frame();
}

bool TestEngine::Logged(std::string_view part) const { return CountLogged(part) > 0; }
int TestEngine::CountLogged(std::string_view part) const {
    // Counts lines, not occurrences. The level is part of the line, so "[error]" can be searched
    // for as well.
    return int(std::count_if(log.begin(), log.end(),
                             [&](const std::string& line) { return line.find(part) != line.npos; }));
}

}  // namespace test
