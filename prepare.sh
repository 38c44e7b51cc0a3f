# What run, test and CI need before they start. Sourced with the repository as working folder.

# The tools and libraries, from Debian's packages.
packages="g++ cmake ninja-build nlohmann-json3-dev libcurl4-openssl-dev zlib1g-dev libssl-dev libarchive-dev
    libgtest-dev libgmock-dev libcpp-httplib-dev ca-certificates openssl dmidecode ethtool iproute2"

# Shows what a command says only when it fails.
quietly() {
    "$@" >build/log 2>&1 || { cat build/log >&2; exit 1; }
}

install_packages() {
    local missing=""
    for package in "$@"; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q "ok installed" || missing="$missing $package"
    done
    [ -z "$missing" ] && return
    if [ "$(id -u)" != 0 ] || ! command -v apt-get >/dev/null; then
        echo "These Debian packages are missing, which only root can install with apt-get:$missing" >&2
        exit 1
    fi
    echo "Installing$missing" >&2
    mkdir -p build
    quietly apt-get update
    DEBIAN_FRONTEND=noninteractive quietly apt-get install -y --no-install-recommends $missing
}

# Tells of a long build how far it is, in one line.
show_progress() {
    local shown=0
    while read -r line; do
        [[ $line =~ ^\[([0-9]+)/([0-9]+)\] && ${BASH_REMATCH[2]} -gt 50 ]] || continue
        local tenth=$((BASH_REMATCH[1] * 10 / BASH_REMATCH[2]))
        while ((shown < tenth)); do
            ((shown > 0)) || echo -n "Built:" >&2
            ((shown += 1))
            echo -n " ${shown}0%" >&2
        done
    done
    ((shown == 0)) || echo >&2
}

# cmake --build with these arguments.
compile() {
    cmake --build "$@" 2>&1 | tee build/log | show_progress || { grep -v '^\[[0-9]*/' build/log >&2; exit 1; }
}

# Root leaves the build folder to the owner of the repository, who couldn't even remove it otherwise.
[ "$(id -u)" != 0 ] || trap 'chown -R --reference=. build 2>/dev/null || true' EXIT

# build PRESET [TARGET...]: says nothing when there is nothing to do. A second one waits until the first is done.
build() (
    preset=$1
    shift
    mkdir -p build
    # No build writes the list that "cmake --install" leaves, which root often runs.
    owner=$(find build ! -type l ! -name install_manifest.txt ! -user "$(id -u)" ! -writable -printf %u -quit \
        2>/dev/null || true)
    if [ -n "$owner" ]; then
        echo "The user $owner has built in $PWD/build: go on as that user, or remove the folder." >&2
        exit 1
    fi
    exec 9>build/lock
    flock 9
    home=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$preset/CMakeCache.txt" 2>/dev/null || true)
    if [ ! -e "build/$preset/build.ninja" ] || [ ! "$home" -ef . ]; then # new, or moved here
        echo "Building in build/$preset, which takes a few minutes" >&2
        quietly cmake --fresh --preset "$preset"
    fi
    compile --preset "$preset" ${@:+--target "$@"}
)
