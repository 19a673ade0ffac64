#!/usr/bin/env bash
# Fails when a room of src/ reaches for one on a floor above its own (src/LAYERS): by an include, or by a symbol that its
# objects in the build folder need and only a higher room has. Names each such line.
#
#     tools/check-layers.sh [BUILD-FOLDER]
cd "$(dirname "$0")/.."
build=${1:-build}

read_floors='
    BEGIN {
        while ((getline line < "src/LAYERS") > 0) {
            if (line ~ /^#/) continue
            ++floor
            count = split(line, rooms, " ")
            for (i = 1; i <= count; ++i) floors[rooms[i]] = floor
        }
    }'

check_includes() {
    grep -rnoE --include='*.h' --include='*.cpp' '^#include "[a-z]+/' src | awk -F'[:/"]' "$read_floors"'
        {
            from = $2
            to = $(NF - 1)
            if (from in floors && to in floors && floors[to] <= floors[from]) next
            print "breaks src/LAYERS: " $0
            bad = 1
        }
        END { exit bad }'
}

# Lines of nm: libROOM.a:OBJECT: [ADDRESS] TYPE SYMBOL
check_symbols() {
    local room libraries=()
    for room in $(grep '^[a-z]' src/LAYERS); do
        libraries+=("lib$room.a")
        if [ ! -f "$build/src/lib$room.a" ]; then
            echo "$build holds no $room, whose symbols are to be checked"
            return 1
        fi
    done
    (cd "$build/src" && nm -A "${libraries[@]}") | awk "$read_floors"'
        NF > 1 {
            room = substr($1, 4, index($1, ".a:") - 4)
            symbol = $NF
            ++symbols
            if ($(NF - 1) == "U") {
                needed[symbol, room] = $1
            } else if ($(NF - 1) ~ /[A-Zuvw]/ && (!(symbol in lowest) || floors[room] < floors[lowest[symbol]])) {
                lowest[symbol] = room
            }
        }
        END {
            if (symbols == 0) {
                print "no symbol was found"
                exit 1
            }
            for (key in needed) {
                split(key, pair, SUBSEP)
                if (!(pair[1] in lowest) || floors[lowest[pair[1]]] <= floors[pair[2]]) continue
                print "breaks src/LAYERS: " needed[key] " needs " pair[1] " of " lowest[pair[1]]
                bad = 1
            }
            exit bad
        }' | c++filt
    return "${PIPESTATUS[1]}"
}

# A machine that serves needs no library of the screen.
check_libraries() {
    local libraries
    libraries=$(readelf -d "$build/bin/backend" | grep -E 'NEEDED.*lib(SDL2|GLES|EGL|freetype|png|secret)')
    [ -z "$libraries" ] || { echo "the back end needs $libraries"; return 1; }
}

check_libraries || exit 1
check_includes
includes=$?
check_symbols && exit $includes
