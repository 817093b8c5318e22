# Shared by ./play, ./test and ./dev: installs the Debian packages that the game needs, and builds it.

# Use only the system's programs, compiler and libraries. These variables can name others first, such as those of an
# active conda environment, and the game doesn't build or start with a mixture of both. /usr/local comes first because
# g++ searches it for headers first. CMake searches for libraries in the order of PATH.
export PATH=/usr/local/sbin:/usr/local/bin:/usr/sbin:/usr/bin:/sbin:/bin
unset CC CXX CXXFLAGS LDFLAGS CPATH CPLUS_INCLUDE_PATH LIBRARY_PATH ${!CMAKE_@} ${!PKG_CONFIG_@}
# Programs that start others, such as mangohud and pw-jack, need this variable. Only another C++ library does harm.
IFS=: read -ra library_folders <<<"${LD_LIBRARY_PATH:-}"
for folder in "${library_folders[@]}"; do
    [[ ! -e $folder/libstdc++.so.6 ]] || unset LD_LIBRARY_PATH
done

packages=(g++ cmake ninja-build mold pkg-config ca-certificates libsdl2-dev libx11-dev libepoxy-dev libglm-dev
    libfreetype-dev libfribidi-dev libpng-dev libopenal-dev libopus-dev nlohmann-json3-dev libprotozero-dev
    libasio-dev libcurl4-openssl-dev libzip-dev libssl-dev libsqlite3-dev librsvg2-dev libfmt-dev
    libgtest-dev libgmock-dev giflib-tools xvfb xdotool fonts-wqy-microhei
    fonts-smiley-sans fonts-symbola fonts-dejavu-core libgl1-mesa-dri libegl1 libgles2)

# Installs those of the given packages that are missing, as root or through sudo.
install_missing() {
    local package installed missing=() root=()
    installed=$(dpkg-query -W -f=' ${db:Status-Status}:${Package} ' "$@" 2>/dev/null || true)
    for package in "$@"; do
        [[ $installed == *" installed:$package "* ]] || missing+=("$package")
    done
    ((${#missing[@]})) || return 0
    ((EUID == 0)) || root=(sudo)
    echo "Installing packages: ${missing[*]}"
    # The update fails if any of the user's package sources is broken. The packages can usually be installed even so.
    # Debian's automatic updates may be running. The installation waits for them, at most 600 seconds.
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive sh -c 'apt-get update -q
        apt-get install -qy --no-install-recommends -o DPkg::Lock::Timeout=600 "$@"' sh "${missing[@]}" || {
        echo "These packages are still missing. If the messages above don't say what to do, run this as root:" \
            "apt-get install ${missing[*]}" >&2
        return 1
    }
}

# Prints how many processes should run at once. In a container with a limit, the files contain the processors' time
# that it may use in each period, and the length of a period.
count_cores() {
    cat /sys/fs/cgroup/cpu{.max,/cpu.cfs_quota_us,/cpu.cfs_period_us} 2>/dev/null | tr '\n' ' ' |
        awk -v cores="$(nproc)" '
            $1 + 0 > 0 && $1 / $2 < cores { cores = $1 / $2 }
            END { print cores < 1 ? 1 : int(cores) }' || true
}

# build PRESET [TARGET ...]: builds the targets, and configures the project first if that hasn't been done. Waits if
# another build is running.
build() {
    [[ -w . || -w build ]] || {
        echo "This folder isn't writable. Run ./play in a copy of it, or here as $(stat -c %U .)." >&2
        return 1
    }
    mkdir -p build
    [[ -w build && -z $(find build/lock "build/$1" '(' -type d -o -name '.ninja_*' -o -name lock ')' \
        ! -writable 2>/dev/null) ]] || {
        echo "The build folder isn't writable. If root has built it, run: sudo chown -R $(id -un) \"$PWD/build\"" >&2
        return 1
    }
    (
        flock --nonblock 9 || { echo "Waiting for another build in this folder to finish" && flock 9; } >&2
        build_alone "$@"
    ) 9>>build/lock
}

build_alone() {
    local preset=$1 folder=build/$1 unpacked=() home cores memory
    shift
    install_missing "${packages[@]}"
    # After the project was moved or copied, its build folder still refers to the sources in the old place.
    home=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null || true)
    [[ -z $home || $home -ef . ]] || rm -rf "$folder"
    mkdir -p "$folder"
    # After a power cut, files that had just been written are empty. Ninja would take them for finished.
    [[ -z $(find "$folder" -type f -empty -print -delete) ]] || rm -f "$folder/build.ninja"
    # Ninja compares times. Unpacked files have the time at which they were packed, which can be earlier than the last
    # build, or in the future. `lock` has the time of the last build. Git sets the current time.
    [[ -e .git ]] || unpacked=(-o -newercm build/lock ! -newermm build/lock)
    touch "$folder" # sets the disk's time, which can be ahead of this computer's with WSL or on a network drive
    find CMakeLists.txt content server src tests tools -type f '(' -newer "$folder" "${unpacked[@]}" ')' \
        -exec touch {} +
    touch build/lock
    [[ -f $folder/build.ninja ]] || cmake --preset "$preset"
    # A compiler needs up to 0.7 GB. With one for each core, a computer with little memory would run out of it.
    # In a container, one of the other files contains its limit in bytes.
    cores=$(count_cores)
    memory=$(cat /proc/meminfo /sys/fs/cgroup/memory{.max,/memory.limit_in_bytes} 2>/dev/null | awk '
        /^MemAvailable/ { free = $2 }
        /^[0-9]+$/ && $1 / 1024 < free { free = $1 / 1024 }
        END { print int(free / 700000) }' || true)
    cmake --build --preset "$preset" --parallel $((memory < 1 ? 1 : memory < cores ? memory : cores)) \
        ${@:+--target "$@"} || {
        if [[ -e .git ]]; then
            echo "If the messages above don't say what to do, delete the folder $folder and try again." >&2
        else
            echo "If an older version was in this folder before, unpack the game into a new one:" \
                "files that no longer belong to it can cause such errors." >&2
        fi
        return 1
    }
}
