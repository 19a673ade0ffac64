#!/usr/bin/env bash
# Fails where a file isn't laid out as clang-format does it (.clang-format). Where that isn't installed, nobody looks.
cd "$(dirname "$0")/.."
command -v clang-format > /dev/null || exit 77
find src tests tools -name '*.h' -o -name '*.cpp' | xargs --max-procs=4 --max-args=50 clang-format --dry-run --Werror
