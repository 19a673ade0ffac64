#!/usr/bin/env bash
# Installs the Debian packages that are missing and builds the given targets into build/ (or $BUILD_DIR).
# Sourced by ./play, ./serve and ./test.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
build_dir=${BUILD_DIR:-build}

missing=()
while read -r package only; do
  [[ -z $only || $0 == *"$only" ]] || continue
  dpkg-query -W -f='${db:Status-Abbrev}' "$package" 2>/dev/null | grep -q '^ii' || missing+=("$package")
done < <(grep -v '^#' packages.txt)

if [ ${#missing[@]} -gt 0 ]; then
  echo "Installing missing packages: ${missing[*]}"
  as_root=()
  if [ "$(id -u)" -ne 0 ]; then
    if ! command -v sudo > /dev/null; then
      echo "There is no sudo here. As root, run: apt-get install --no-install-recommends ${missing[*]}" >&2
      exit 1
    fi
    as_root=(sudo)
  fi
  "${as_root[@]}" apt-get update -qq
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}"
fi

# A folder that was moved or copied still names its old place everywhere, and would build there.
cached() { sed -n "s/^$1:INTERNAL=//p" "$build_dir/CMakeCache.txt"; }
if [ -f "$build_dir/CMakeCache.txt" ] &&
  ! [[ $(cached CMAKE_HOME_DIRECTORY) -ef . && $(cached CMAKE_CACHEFILE_DIR) -ef $build_dir ]]; then
  rm -rf "$build_dir/CMakeCache.txt" "$build_dir/build.ninja"
fi

if [ ! -f "$build_dir/build.ninja" ]; then
  echo "Building for the first time, which takes some minutes."
  cmake -S . -B "$build_dir" -G Ninja
fi
# The first change of a file takes it out of its unit, and from then on it is compiled alone.
list=$build_dir/worked-on.txt
changed=$({ cat "$list"; git ls-files -mo --exclude-standard '*.cpp'; } 2> /dev/null | sort -u) || true
[ "$changed" = "$(cat "$list" 2> /dev/null)" ] || echo "$changed" > "$list"

NINJA_STATUS="[%p, %es] " cmake --build "$build_dir" --target "$@"
