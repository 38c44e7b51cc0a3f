# What run, test and CI need before they start. Sourced with the repository as working folder.

# The tools and libraries, from Debian's packages.
packages="g++ cmake ninja-build nlohmann-json3-dev libcurl4-openssl-dev zlib1g-dev libgtest-dev libgmock-dev dmidecode"

install_packages() {
    local missing=""
    for package in "$@"; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q "ok installed" || missing="$missing $package"
    done
    [ -z "$missing" ] && return
    if [ "$(id -u)" != 0 ] || ! command -v apt-get >/dev/null; then
        echo "These Debian packages are missing and can only be installed by root:$missing" >&2
        exit 1
    fi
    echo "Installing$missing" >&2
    export DEBIAN_FRONTEND=noninteractive
    { apt-get update && apt-get install -y --no-install-recommends $missing; } >/dev/null ||
        { echo "Can't install$missing" >&2; exit 1; }
}

# build PRESET [TARGET...]: says nothing when there is nothing to do.
build() {
    local preset=$1 log
    shift
    log=$(mktemp)
    if [ ! -e "build/$preset/build.ninja" ]; then
        echo "Building in build/$preset, which takes a few minutes" >&2
        cmake --preset "$preset" >"$log" 2>&1 || { cat "$log" >&2; rm "$log"; exit 1; }
    fi
    cmake --build --preset "$preset" ${@:+--target "$@"} >"$log" 2>&1 || { cat "$log" >&2; rm "$log"; exit 1; }
    rm "$log"
}
