// fuzz READER [libFuzzer's own arguments]
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

#include "fuzz/Readers.h"
#include "support/TestEngine.h"

static const fuzz::Reader* reader = nullptr;
static test::TestEngine* world = nullptr;

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    // The first argument picks the reader. Without one, or with an unknown name, the names are
    // listed and the program ends with 2.
    auto found = *argc > 1 ? fuzz::readers.find((*argv)[1]) : fuzz::readers.end();
    if (found == fuzz::readers.end()) {
        for (const auto& [name, known] : fuzz::readers) std::printf("%s\n", std::string(name).c_str());
        std::exit(2);
    }
    reader = &found->second;
    world = new test::TestEngine;
    std::atexit([] { delete world; });
    world->engine.log.enabled = false;

    const content::Bytes sample = reader->sample();
    world->folder.Write("sample", {reinterpret_cast<const char*>(sample.data()), sample.size()});
    // The arguments are static because libFuzzer goes on using them after this function returns.
    static std::string seed = "-seed_inputs=" + (world->folder.path / "sample").string();
    static std::vector<char*> arguments(*argv, *argv + *argc);
    // The seed takes the place of the reader's name, which libFuzzer would take for a corpus
    // folder; so argc stays as it is.
    arguments[1] = seed.data();
    arguments.push_back(nullptr);
    *argv = arguments.data();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    reader->read({data, size});
    world->engine.Frame();  // frees what was destroyed
    return 0;
}

// libFuzzer reads counters that clang adds to a program. GCC calls a function at each branch instead; the
// linker leads these calls here.
extern "C" void __sanitizer_cov_8bit_counters_init(uint8_t* begin, uint8_t* end);

static uint8_t counters[1 << 16];
// Runs while statics are initialised, so the counters are registered before the fuzzer starts.
[[maybe_unused]] static const bool countersAreKnown = [] {
    __sanitizer_cov_8bit_counters_init(counters, counters + sizeof counters);
    return true;
}();

// Without no_sanitize_coverage this function would be instrumented too and call itself without
// end.
extern "C" __attribute__((no_sanitize_coverage, no_sanitize("address", "undefined"))) void
__wrap___sanitizer_cov_trace_pc() {
    const auto place = reinterpret_cast<uintptr_t>(__builtin_return_address(0)) -
                       reinterpret_cast<uintptr_t>(&LLVMFuzzerTestOneInput);
    // The distance from a fixed function doesn't change with the address the program is loaded at.
    // The product's upper 16 bits, 0 to 65535, fit the table exactly. Distant branches may share a
    // counter.
    ++counters[place * 0x9E3779B97F4A7C15u >> 48];
}

// Of no use to the fuzzer.
extern "C" void __sanitizer_cov_trace_cmpf(float, float) {}
extern "C" void __sanitizer_cov_trace_cmpd(double, double) {}
