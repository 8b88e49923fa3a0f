#!/usr/bin/env bash
# Fails on an include in src/ that points upward: each area uses only the areas named before it.
set -euo pipefail
cd "$(dirname "$0")/../src"
grep -rnE '^\s*#\s*include\s+"' --include=*.h --include=*.cpp . | sort | awk '
    BEGIN {
        count = split("base engine core script ui platform delivery assets render scene net actors audio widgets" \
                      " diagnostics root app", areas, " ")
        for (i = 1; i <= count; ++i) rank[areas[i]] = i
    }
    {
        split($0, part, "\""); split(part[2], to, "/"); split($0, from, "/")
        if (!(from[2] in rank) || !(to[1] in rank)) { print "unknown area: " $0; failed = 1 }
        else if (rank[to[1]] > rank[from[2]]) { print "points upward: " $0; failed = 1 }
    }
    END { exit failed }'
