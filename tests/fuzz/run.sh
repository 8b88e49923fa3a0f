#!/bin/sh
# Runs the fuzzer over each reader of downloaded bytes for a while: tests/fuzz/run.sh [SECONDS]
# What it finds to begin from next time is kept in build/fuzz/corpus.
set -e
cd "$(dirname "$0")/../.."
cmake --preset fuzz
cmake --build --preset fuzz --target fuzz
cd build/fuzz
export UBSAN_OPTIONS=abort_on_error=1:print_stacktrace=1
for reader in $(./fuzz || true); do
    mkdir -p "corpus/$reader"
    ./fuzz "$reader" -max_total_time="${1:-60}" -max_len=65536 -timeout=10 -malloc_limit_mb=128 \
        -artifact_prefix="$reader-" -print_final_stats=1 "corpus/$reader"
done
