# Sourced by the runs: $1 is the program, $2 a directory of the run's own. The runs use no window, no sound device and
# nobody's settings.
set -e
program=$1
work=$2
rm -rf "$work"
mkdir -p "$work"
export XDG_CONFIG_HOME=$work/config XDG_DATA_HOME=$work/data
export CORVANTA_VIDEO=none CORVANTA_AUDIO=none
export LC_ALL=C.UTF-8  # in Turkish, [a-z] means other letters

# A free port, in case the run goes online.
export CORVANTA_PORT=$((10000 + $$ % 20000))
while grep -q ":$(printf %04X "$CORVANTA_PORT") " /proc/net/udp; do CORVANTA_PORT=$((CORVANTA_PORT + 1)); done

# run STATUS ARGUMENTS...: runs the program, keeps its output in $work/output and checks how it ends.
run() {
    local expected=$1 status=0
    shift
    "$program" "$@" >"$work/output" 2>&1 || status=$?
    [ "$status" -eq "$expected" ] && return
    cat "$work/output"
    echo "ended with status $status instead of $expected"
    exit 1
}

# same NAME: fails unless $work/NAME has the text on standard input.
same() {
    diff -u - "$work/$1" && return
    echo "$1 differs"
    exit 1
}

# only PATTERN NAME: writes the output's lines that match to $work/NAME.
only() {
    grep -E "$1" "$work/output" >"$work/$2" || true
}
