#!/usr/bin/env bash
# Kills the client at random moments of 50 starts; after each kill the next start must reach the game.
# Takes the folder of a build, by default that of ./run.sh.
set -euo pipefail
cd "$(dirname "$0")/.."
build=${1:-build/run}
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT

"$build/build-content" sample/content "$work/content"
coproc server { exec "$build/serve-content" "$work/content" "$work/reports" 2>/dev/null; }
read -r query <&"${server[0]}"
sed "s|\"queryUrl\": \"[^\"]*\"|\"queryUrl\": \"$query\"|" sample/packaged/resources/WebGLPlatSetting.json >"$work/settings.json"
client=("$build/game-client" --packaged sample/packaged --settings "$work/settings.json" --data "$work/data")

for round in {1..50}; do
    rm -rf "$work/data"  # so that it is killed while it writes everything anew
    "${client[@]}" >/dev/null 2>&1 &
    delay=$((RANDOM % 1000))
    sleep "$(printf '0.%03d' "$delay")"
    kill -9 $!
    wait $! 2>/dev/null || true
    if ! "${client[@]}" --frames 90 >"$work/log" 2>&1 || ! grep -q "the game is ready" "$work/log"; then
        cat "$work/log"
        echo "Round $round: the start after a kill at $delay ms failed." >&2
        exit 1
    fi
done
echo "50 starts after a kill went well."
