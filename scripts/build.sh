#!/usr/bin/env bash
# scripts/build.sh PRESET [TARGET...]: installs what is missing on this machine, configures and builds. It says only
# what takes minutes and what fails.
set -euo pipefail
cd "$(dirname "$0")/.."

packages=$(grep -v '^#' scripts/packages.txt)
missing=()
for package in $packages; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
done
if [ ${#missing[@]} -gt 0 ]; then
    install=(apt-get install -y -q --no-install-recommends "${missing[@]}")
    sudo=()
    if [ "$(id -u)" != 0 ]; then
        command -v sudo >/dev/null || { printf 'packages are missing; once root has run this, start this again:\n  apt-get update && %s\n' "${install[*]}" >&2; exit 1; }
        sudo=(sudo)
    fi
    echo "installing: ${missing[*]}"
    log=$(mktemp)
    until { "${sudo[@]}" env LC_ALL=C apt-get update -q &&
            "${sudo[@]}" env LC_ALL=C DEBIAN_FRONTEND=noninteractive "${install[@]}"; } >"$log" 2>&1; do
        grep -q '^E: Could not get lock' "$log" || { tail -n 20 "$log" >&2; echo "the packages could not be installed" >&2; exit 1; }
        echo "waiting until another program has installed its packages"
        sleep 10
    done
    rm -f "$log"
fi

preset=${1:?name a preset: release, debug or sanitize}
shift
# Two builds at once would spoil each other's files, so the second one waits.
mkdir -p build
exec 9>"build/$preset.lock"
flock -n 9 || { echo "waiting until another build has ended"; flock 9; }
log=$(mktemp)
# When root builds in another user's folder, that user gets the files, so that he can build there, too.
trap 'rm -f "$log"; [ -O . ] || chown -R --reference=. build 2>/dev/null || true' EXIT
# A build folder that was copied with the project would still build the original. So it is deleted; ccache makes the new
# one quick.
home=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$preset/CMakeCache.txt" 2>/dev/null || true)
[ "$home" -ef . ] || rm -rf "build/$preset"
if [ ! -f "build/$preset/build.ninja" ]; then
    echo "building for the first time, which takes some minutes"
    cmake --preset "$preset" >"$log" 2>&1 || { cat "$log" >&2; exit 1; }
fi
targets=()
[ $# -gt 0 ] && targets=(--target "$@")
cmake --build --preset "$preset" "${targets[@]}" >"$log" 2>&1 || { grep -vE '^\[|^-- |^/usr/bin/cmake' "$log" | head -n 200 >&2; exit 1; }
