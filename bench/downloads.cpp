// One step of the download scheduler while many archives wait: what can't start must cost nothing, however
// much of it there is.
#include <benchmark/benchmark.h>

#include "core/QELEngine.h"
#include "core/RegisterTypes.h"
#include "delivery/Downloads.h"
#include "delivery/WebGLLoadCache.h"
#include "delivery/WebGLUpdateUrl.h"
#include "engine/Engine.h"
#include "root/Connections.h"

using namespace QelEngine::WebGL;

static void Step(benchmark::State& run) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "client-bench-downloads";
    std::filesystem::create_directories(folder);
    engine::Engine engine({folder, folder});
    engine.log.enabled = false;
    core::RegisterTypes(engine.types);
    root::ConnectAreas();
    QelEngine::QELEngine::OnFirstSceneLoaded();
    WebGLLoadCache::Initialize();
    WebGLUpdateUrl::Init("http://127.0.0.1:9", "", {});  // nobody answers there; no frame runs to notice
    WebGLLoadUtility::Initialize("");
    for (int64_t i = 0; i < run.range(0); ++i)
        Downloads::ReqDownloadAssetBundle(
            "archive" + std::to_string(i), "0", "", 1000, "", [](const auto&, LoadResult) {},
            LoadPriority(i % int64_t(MaxPriorityCount)), LoadRequester::Unknown);
    WebGLLoadUtility::Update();  // looks once for copies on the device, and fills the room for transfers

    for (auto _ : run) WebGLLoadUtility::Update();

    WebGLLoadUtility::Clear();
    WebGLLoadCache::Clear();
    WebGLUpdateUrl::OnGameStop();
    QelEngine::QELEngine::DisposeEngine();
    std::filesystem::remove_all(folder);
}
BENCHMARK(Step)->Arg(100)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMicrosecond);
