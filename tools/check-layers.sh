#!/usr/bin/env bash
# Fails when a file in src/ includes a folder of a floor above its own (src/LAYERS), naming each such line.
cd "$(dirname "$0")/.."
grep -rnoE --include='*.h' --include='*.cpp' '^#include "[a-z]+/' src | awk -F'[:/"]' '
    BEGIN {
        while ((getline line < "src/LAYERS") > 0) {
            if (line ~ /^#/) continue
            ++floor
            count = split(line, rooms, " ")
            for (i = 1; i <= count; ++i) floors[rooms[i]] = floor
        }
    }
    {
        from = $2
        to = $(NF - 1)
        if (from in floors && to in floors && floors[to] <= floors[from]) next
        print "breaks src/LAYERS: " $0
        bad = 1
    }
    END { exit bad }'
