#!/usr/bin/env bash
# Builds the client under the sanitizers and runs all tests.
set -euo pipefail
cd "$(dirname "$0")"
. tools/packages.sh
tools/install-packages.sh "${packages[@]}" libgtest-dev libgmock-dev
tests/include-order.sh
cmake --preset test >/dev/null
cmake --build --preset test -- "${progress[@]}"
ctest --preset test "$@"
