# Sourced by ./run and ./test: installs the Debian packages that are missing, then builds what changed.
set -euo pipefail
root=$(realpath "$(dirname "${BASH_SOURCE[0]}")/..")

packages=(g++ cmake ninja-build pkg-config liblua5.1-0-dev lua5.1 libgtest-dev libbenchmark-dev zlib1g-dev
          libsdl2-dev libpng-dev libsodium-dev libvorbisidec-dev vorbis-tools libavcodec-dev libenet-dev
          libsqlite3-dev clang-format flite1-dev espeak-ng)

fail() {
    printf '%s\n' "$1" >&2
    exit 1
}

unusable='[][\"#$*;<=>?|]'  # in a path, for CMake and Ninja
[[ $root =~ $unusable ]] && fail "CMake can't build in a folder with ${BASH_REMATCH[0]} in its name, as in $root"
[ -w "$root" ] || fail "The game is built in its own folder, but $root is read-only"

quietly() {  # shows what a command prints only when it fails
    local output
    output=$("$@" 2>&1) && return
    [ "$(df --output=avail -m "$root" | tail -n 1)" -gt 50 ] || fail "The disk is full: the game takes a gigabyte in $root"
    fail "$output"
}

install_packages() {
    local states missing=() sudo=()
    states=$(dpkg-query -W -f='${Package} ${db:Status-Status}\n' "${packages[@]}" 2>/dev/null || true)
    for package in "${packages[@]}"; do
        grep -qxF "$package installed" <<<"$states" || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return
    if [ "$(id -u)" -ne 0 ]; then
        sudo=(sudo)
        command -v sudo >/dev/null || fail "There is no sudo, so root has to install ${missing[*]}"
    fi
    echo "Installing ${missing[*]}" >&2
    "${sudo[@]}" apt-get update >&2
    "${sudo[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y "${missing[@]}" >&2
}

build() {  # preset [target...]
    local folder=$root/build/$1
    # The build of a project that was moved or copied still names the old place.
    if [ ! -f "$folder/build.ninja" ] || ! grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$root" "$folder/CMakeCache.txt"; then
        echo "Building here for the first time, which takes a few minutes" >&2
        quietly cmake --fresh -S "$root" --preset "$1"
    fi
    shift
    quietly cmake --build "$folder" ${1:+--target "$@"}
}
