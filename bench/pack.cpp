// Opening a pack of 20 MiB, beside the bare decoder on the same stream. Both get their memory anew each time.
#include <benchmark/benchmark.h>
#include <brotli/decode.h>

#include <random>

#include "content/Packs.h"
#include "delivery/OpenPack.h"

using namespace QelEngine::WebGL;

// Pack makes one compressed pack and keeps it for both benchmarks. BareDecoder unpacks its brotli
// stream in a single call, and OpenPack sends a fresh copy through the client's own function, so
// the gap between them is what that function adds. Both expect exactly Size bytes to come out.
constexpr size_t Size = 20 << 20;

// Compresses about as well as scripts and tables do.
static const content::Bytes& Pack() {
    static const content::Bytes pack = [] {
        std::mt19937 random(1);
        std::vector<std::string> words(4000);
        for (std::string& word : words)
            for (size_t length = 2 + random() % 10; word.size() < length;) word += char('a' + random() % 26);
        content::Bytes payload;
        while (payload.size() < Size) {
            // The bound is random too, so low indexes come up far more often and the text repeats
            // itself: a bound of 1 can only give word 0, while word 3999 needs a bound of 4000.
            const std::string& word = words[random() % (1 + random() % words.size())];
            payload.insert(payload.end(), word.begin(), word.end());
            payload.push_back(' ');
        }
        payload.resize(Size);
        return content::WritePack(payload);
    }();
    return pack;
}

static void BareDecoder(benchmark::State& run) {
    const content::Bytes& pack = Pack();
    for (auto _ : run) {
        // Left uninitialized, so that clearing 20 MiB isn't timed.
        auto payload = std::make_unique_for_overwrite<uint8_t[]>(Size);
        size_t size = Size;
        // The stream starts behind the pack's first 12 bytes.
        auto result = BrotliDecoderDecompress(pack.size() - 12, pack.data() + 12, &size, payload.get());
        if (result != BROTLI_DECODER_RESULT_SUCCESS) run.SkipWithError("not decoded");
        benchmark::DoNotOptimize(payload[Size - 1]);
    }
}
BENCHMARK(BareDecoder)->Unit(benchmark::kMillisecond);

static void OpenPack(benchmark::State& run) {
    WebGLSharedBuffers::Initialize();
    for (auto _ : run) {
        run.PauseTiming();
        // The download is moved into OpenPack, so each round needs a new copy, made while the
        // clock is stopped.
        auto download = WebGLSharedBuffers::Wrap(std::make_shared<content::Bytes>(Pack()), "download");
        run.ResumeTiming();
        auto opened = QelEngine::WebGL::OpenPack(std::move(download), {.bufferName = "bench"});
        if (!opened || opened->payload.size() != Size) {
            run.SkipWithError("not opened");
            break;
        }
        run.counters["MiB held"] = double(WebGLSharedBuffers::GetTotals().totalBufferSize >> 20);
        benchmark::DoNotOptimize(opened->payload[Size - 1]);
    }
    WebGLSharedBuffers::OnGameStop();
}
BENCHMARK(OpenPack)->Unit(benchmark::kMillisecond);
