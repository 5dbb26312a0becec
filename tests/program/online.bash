# Sourced by the runs of several games on one server. Each game and the server has a name, under which $work has its
# output and its data. Whatever still runs at the end is killed.
source "$(dirname "${BASH_SOURCE[0]}")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind

declare -A pids
trap 'for name in "${!pids[@]}"; do crash "$name"; done' EXIT

fail() {
    tail -n 15 "$work"/*.out
    echo "$1"
    exit 1
}

start() {
    local name=$1
    shift
    : >"$work/$name.out"
    XDG_DATA_HOME=$work/$name "$@" >>"$work/$name.out" 2>&1 &
    pids[$name]=$!
}

# game NAME ARGUMENTS...
game() { start "$1" "$program" "${@:2}"; }

# Makes tests/patient_game the game that is started. It looks for its server beside itself.
take_patient_game() {
    mkdir "$work/bin"
    cp "$(dirname "$program")/tests/patient_game" "$(dirname "$program")/corvanta_server" "$work/bin"
    program=$work/bin/patient_game
}

# scripted_game NAME: its script is on standard input.
scripted_game() {
    mkdir -p "$work/$1/corvanta/host/dev"
    cat >"$work/$1/corvanta/host/dev/play.lua"
    game "$1" play.lua --data=dev/
}

# serve ARGUMENTS...: a server that stays, for the games that start afterwards.
serve() {
    export CORVANTA_SERVER=127.0.0.1
    start server "$(dirname "$program")/corvanta_server" "$@"
    await_line server '^server: listening'
}

# await_line NAME PATTERN
await_line() {
    for _ in $(seq 6000); do
        grep -qE "$2" "$work/$1.out" && return
        kill -0 "${pids[$1]}" 2>/dev/null || break
        sleep 0.05
    done
    grep -qE "$2" "$work/$1.out" || fail "$1 has not said: $2"
}

# ends NAME...: waits until these have ended by themselves, with status 0.
ends() {
    for name in "$@"; do
        wait "${pids[$name]}" || fail "$name has ended with status $?"
        unset "pids[$name]"
    done
}

crash() {
    kill -KILL "${pids[$1]}" 2>/dev/null || true
    wait "${pids[$1]}" 2>/dev/null || true
    unset "pids[$1]"
}

# same_results A B CLASSIFIED: both have CLASSIFIED drivers classified, in the same order and with times within 0.2 s of
# each other.
same_results() {
    paste <(grep '^result' "$work/$1.out") <(grep '^result' "$work/$2.out") | awk -v wanted="$3" '
        $3 != $12 || $5 != $14 || ($5 == "classified" && ($8 - $17) ^ 2 > 0.2 ^ 2) { differ = 1 }
        $5 == "classified" { classified++ }
        END { exit differ || classified != wanted }' || fail "the results of $1 and $2"
}

# same_lines PATTERN A B
same_lines() {
    [ "$(grep -E "$1" "$work/$2.out")" = "$(grep -E "$1" "$work/$3.out")" ] || fail "$2 and $3 differ in: $1"
}
