// Runs the client at its target frame rate until it is told to stop.
#include <fmt/format.h>
#include <signal.h>

#include <charconv>
#include <optional>
#include <thread>

#include "app/Client.h"
#include "app/DeveloperTools.h"
#include "app/FrameTrace.h"
#include "base/Files.h"
#include "engine/Graphics.h"
#include "root/GameRoot.h"
#include "root/LuaBinder.h"

constexpr const char* Usage = R"(usage: game-client [options]
  --frames N       end after N frames
  --trace-frame N  print what the cameras draw in frame N
  --settings FILE  the settings record (default: resources/WebGLPlatSetting.json of the package)
  --data DIR       folder for what is kept between starts (default: data)
  --packaged DIR   folder of the packaged files (default: packaged)
  --help
)";

struct Options {
    std::optional<int> frames, traceFrame;
    std::filesystem::path settings, data = "data", packaged = "packaged";
    bool help = false;
};

static int ReadCount(const std::string& name, const std::string& text) {
    int value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // Reading has to use up the whole text: 12x stops early, 0 is below 1, and a number too large
    // for an int sets an error, so all three are refused.
    if (error != std::errc() || end != text.data() + text.size() || value < 1)
        throw std::runtime_error(name + " takes a number from 1, not '" + text + "'");
    return value;
}

static Options ReadOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        std::string name = arguments[i];
        if (name == "--help") {
            options.help = true;
            continue;
        }
        // Checked before a value is taken, so that an unknown last option is called unknown and
        // not blamed for lacking a value.
        if (name != "--frames" && name != "--trace-frame" && name != "--settings" && name != "--data" &&
            name != "--packaged")
            throw std::runtime_error("unknown option " + name + "; --help tells them all");
        // Steps on to the value, whatever it looks like: after --data even --help is taken as a
        // folder.
        if (++i == count) throw std::runtime_error(name + " takes a value");
        std::string value = arguments[i];
        if (name == "--frames") options.frames = ReadCount(name, value);
        if (name == "--trace-frame") options.traceFrame = ReadCount(name, value);
        if (name == "--settings") options.settings = value;
        if (name == "--data") options.data = value;
        if (name == "--packaged") options.packaged = value;
    }
    // Set after the loop, so --packaged counts even when it comes last.
    if (options.settings.empty()) options.settings = options.packaged / "resources/WebGLPlatSetting.json";
    return options;
}

// Of the kind that a signal handler may write while the loop reads it.
static volatile sig_atomic_t stopAsked = 0;

// Frames at the target rate on the real clock; one that took too long isn't caught up with.
static void RunFrames(engine::Engine& engine, const app::Client& client, const Options& options) {
    using Clock = std::chrono::steady_clock;
    auto next = Clock::now();
    for (int i = 1; (!options.frames || i <= *options.frames) && !stopAsked && !client.java.isFinished; ++i) {
        // An empty `traceFrame` equals no number, so nothing is traced without the option.
        engine.graphics->tracing = i == options.traceFrame;
        engine.Frame();
        if (engine.graphics->tracing) fmt::print("{}", app::DescribeFrame(engine.graphics->trace));
        int rate = engine.device.targetFrameRate > 0 ? engine.device.targetFrameRate : 60;
        // At 60 frames a second each step is 16,666,666 ns. After a frame of 40 ms that moment has
        // passed, so the present is taken, the next frame starts at once and the lost time is
        // dropped.
        next = std::max(next + std::chrono::nanoseconds(1'000'000'000 / rate), Clock::now());
        std::this_thread::sleep_until(next);
    }
}

// Returns 2 when the options or settings can't be used, 1 when the run left no root or a failed
// one, and 0 after a good run or --help.
int main(int count, char** arguments) {
    Options options;
    try {
        options = ReadOptions(count, arguments);
        if (options.help) {
            fmt::print("{}", Usage);
            return 0;
        }
        std::filesystem::create_directories(options.data);
    } catch (const std::exception& e) {
        fmt::print(stderr, "{}\n", e.what());
        return 2;
    }

    LuaBinder::hostLibraries = {BindDeveloperTools};
    engine::Engine engine({options.packaged, options.data});
    // Empty at first so that the client can be built inside the try and live on after it. Declared
    // after the engine, it is destroyed before it.
    std::optional<app::Client> client;
    try {
        const auto settings = base::ReadFile(options.settings);
        if (!settings) throw std::runtime_error("cannot be read");
        client.emplace(engine, *settings);
    } catch (const std::exception& e) {
        fmt::print(stderr, "{}: {}\n", options.settings.string(), e.what());
        return 2;
    }
    for (int signal : {SIGINT, SIGTERM}) ::signal(signal, [](int) { stopAsked = 1; });
    RunFrames(engine, *client, options);
    // Without a root, one more frame gives the next scene the chance to make it before its absence
    // counts as a failure below.
    if (!GameRoot::Instance) engine.Frame();  // between a restart's two scenes
    bool failed = !GameRoot::Instance || GameRoot::Instance->HasFailed();
    return failed ? 1 : 0;
}
