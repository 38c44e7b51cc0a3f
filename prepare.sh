# Functions that install the required packages, and build and test the suite, for the scripts run, test and .ci/run.
# Source this file in the main folder of the repository.

# The Debian packages that are necessary to build and test the suite.
packages="g++ cmake ninja-build nlohmann-json3-dev libcurl4-openssl-dev zlib1g-dev libssl-dev libarchive-dev
    libgtest-dev libgmock-dev libcpp-httplib-dev ca-certificates openssl dmidecode ethtool iproute2"

# Runs a command. If the command fails, prints its output and exits.
run_quietly() {
    "$@" >build/log 2>&1 || { cat build/log >&2; exit 1; }
}

# Installs the given Debian packages if they are missing.
install_packages() {
    local missing=""
    for package in "$@"; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q "ok installed" || missing="$missing $package"
    done
    [ -z "$missing" ] && return
    if [ "$(id -u)" != 0 ] || ! command -v apt-get >/dev/null; then
        echo "Some Debian packages are missing. Install them as root: apt-get install$missing" >&2
        exit 1
    fi
    echo "Installing$missing" >&2
    mkdir -p build
    run_quietly apt-get update
    DEBIAN_FRONTEND=noninteractive run_quietly apt-get install -y --no-install-recommends $missing
}

# Reads the output of a build, in which each step begins with its number, such as "[7/520]". Prints the progress in one
# line, for every 10 %. Prints nothing if the build has at most 50 steps.
show_progress() {
    local shown_tenths=0
    while read -r line; do
        [[ $line =~ ^\[([0-9]+)/([0-9]+)\] && ${BASH_REMATCH[2]} -gt 50 ]] || continue
        local finished_tenths=$((BASH_REMATCH[1] * 10 / BASH_REMATCH[2]))
        while ((shown_tenths < finished_tenths)); do
            ((shown_tenths > 0)) || echo -n "Built:" >&2
            ((shown_tenths += 1))
            echo -n " ${shown_tenths}0%" >&2
        done
    done
    ((shown_tenths == 0)) || echo >&2
}

# Runs "cmake --build" with the given arguments, and shows the progress. If the build fails, prints the errors and
# exits.
compile() {
    cmake --build "$@" 2>&1 | tee build/log | show_progress || { grep -v '^\[[0-9]*/' build/log >&2; exit 1; }
}

# If root runs the script, the owner of the repository gets the build folder at the end. Otherwise, the owner could
# neither build again nor remove the folder.
[ "$(id -u)" != 0 ] || trap 'chown -R --reference=. build 2>/dev/null || true' EXIT

# Builds the given targets of a preset, or all targets: build PRESET [TARGET...]. Prints nothing if everything is up to
# date. If another build is running, waits until it has ended.
build() (
    preset=$1
    shift
    mkdir -p build
    # The build would fail if it couldn't overwrite files of another user. The file install_manifest.txt is ignored,
    # because only "cmake --install" writes it.
    owner=$(find build ! -type l ! -name install_manifest.txt ! -user "$(id -u)" ! -writable -printf %u -quit \
        2>/dev/null || true)
    if [ -n "$owner" ]; then
        echo "The folder $PWD/build contains files of the user $owner. Continue as this user, or remove the folder." >&2
        exit 1
    fi
    exec 9>build/lock
    flock 9
    source_folder=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$preset/CMakeCache.txt" 2>/dev/null || true)
    if [ ! -e "build/$preset/build.ninja" ] || [ ! "$source_folder" -ef . ]; then
        # This is the first build, or the repository has been moved since the last one.
        echo "Building in build/$preset. This takes a few minutes." >&2
        run_quietly cmake --fresh --preset "$preset"
    fi
    compile --preset "$preset" ${@:+--target "$@"}
)

# Runs the tests of a preset: run_tests PRESET [CTEST-ARGUMENT...]. Runs twice as many tests at a time as there are
# processors, because many tests spend most of their time waiting.
run_tests() {
    ctest --preset "$1" --parallel $((2 * $(nproc))) --progress "${@:2}"
}
