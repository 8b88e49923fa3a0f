#!/usr/bin/env bash
# Builds the client and the sample's content, and runs the client against a server on this machine that has that content
# and plays the game server.
# With --profile the client profiles itself, and its reports lie in build/reports afterwards. Other options go on to the
# client; --help tells them.
set -euo pipefail
cd "$(dirname "$0")"
profile=false
if [[ ${1-} == --profile ]]; then
    profile=true
    shift
fi
. tools/packages.sh
tools/install-packages.sh "${packages[@]}"
cmake --preset run >/dev/null
cmake --build --preset run -- "${progress[@]}"
build/run/build-content sample/content build/content

# The server ends with its input, which the client holds open.
coproc server { exec build/run/serve-content build/content build/reports; }
read -r query <&"${server[0]}"
settings="\"queryUrl\": \"$query\", \"useProfile\": $profile, \"reportUrl\": \"${query%/query}/profile/report\""
sed "s|\"queryUrl\": \"[^\"]*\"|$settings|" sample/packaged/resources/WebGLPlatSetting.json >build/settings.json
exec build/run/game-client --packaged sample/packaged --settings build/settings.json --data data "$@" 9>"/dev/fd/${server[1]}"
