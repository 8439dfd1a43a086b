# What ./play and ./test share: installing what is missing, configuring, building. Each step says in a line what it does
# when it has something to do.
set -euo pipefail
house=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)
cd "$house"

say() { printf '%s\n' "$*" >&2; }

# Installs the packages of tools/packages.txt that are missing. A stamp remembers the list that was found complete.
install_packages() {
    local list stamp=build/packages missing
    list=$(grep -v '^#' tools/packages.txt | tr -s ' \n' ' ')
    [ -f "$stamp" ] && [ "$(cat "$stamp")" = "$list" ] && return
    missing=$(for package in $list; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'install ok installed' || printf '%s ' "$package"
    done)
    if [ -n "$missing" ]; then
        local root=()
        if [ "$(id -u)" != 0 ]; then
            command -v sudo >/dev/null || { say "These packages are missing, and there is no sudo to install them: $missing"; exit 1; }
            root=(sudo)
        fi
        say "Installing packages, which needs the network and a minute or two: $missing"
        mkdir -p build
        if ! { "${root[@]}" apt-get update && "${root[@]}" env DEBIAN_FRONTEND=noninteractive \
               apt-get install -y --no-install-recommends $missing; } >build/packages.log 2>&1; then
            tail -n 20 build/packages.log >&2
            say "Installing failed; the whole output is in build/packages.log."
            exit 1
        fi
    fi
    mkdir -p build
    printf '%s' "$list" >"$stamp"
}

# build PRESET TARGET...: says how far it is, and what went wrong. One at a time, as two players may start together.
build() {
    local preset=$1 log=build/$1.log
    shift
    (
        flock --nonblock 9 || { say "Waiting for the build that is under way ($preset)."; flock 9; }
        if [ ! -f "build/$preset/build.ninja" ]; then
            say "Configuring ($preset)."
            cmake --preset "$preset" >"$log" 2>&1 || { tail -n 30 "$log" >&2; exit 1; }
        fi
        ninja -C "build/$preset" "$@" 2>&1 | tee "$log" | tell_progress "$preset" || {
            grep -vE '^(\[|: &&|/usr/bin/ccache)' "$log" | grep -E -A 12 'rror:|FAILED' | head -n 60 >&2
            say "Building failed; the whole output is in $log."
            exit 1
        }
    ) 9>"build/$preset.lock"
}

# Looking for new files is a step each time; what comes after it is work.
tell_progress() {
    local line told=
    while read -r line; do
        case $line in
            *Re-checking* | *Re-running*) ;;
            \[*)
                [ "$told" ] || say "Building ($1); the first time takes some minutes."
                told=yes
                if [ -t 2 ]; then printf '\r%s ' "${line%%]*}]" >&2; fi
                ;;
        esac
    done
    if [ "$told" ] && [ -t 2 ]; then printf '\r\033[K' >&2; fi
}
