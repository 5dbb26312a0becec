# Sourced by the runs that play the menus.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind CORVANTA_SCRIPT=$work/input

# presses WORD...: writes the input script, which begins at the title. A word is a button of the pad, "load" for the
# time that a game may take to begin or end, a number of fields to wait, or a line of an input script.
presses() {
    local field=400 word
    echo '0 pad0 plug analogue' >"$work/input"
    for word in "$@"; do
        case $word in
        load) field=$((field + 360)) ;;
        [0-9]*) field=$((field + word)) ;;
        *' '*) echo "$field $word" >>"$work/input" && field=$((field + 10)) ;;
        up | down | left | right) echo "$field pad0 tap $word" >>"$work/input" && field=$((field + 10)) ;;
        *) echo "$field pad0 tap $word" >>"$work/input" && field=$((field + 40)) ;;
        esac
    done
    echo "$((field + 10)) quit" >>"$work/input"
}

# No file or text was missing, no text too wide, no chain broken, no buffer or pool full, no picture out of place, and
# no script failed.
expect_no_complaints() {
    if grep -aE "^(untranslated|too wide|DMA|GS:|VU1|Kernel|Memory|IOP|picture)|I'm all out|overrun|is missing|is damaged|\
there is no|doesn't fit|stack traceback|\.lu[ab]\"?]?:[0-9]+:" "$work/output"; then exit 1; fi
}

# play PATTERN [SCRIPT]: runs the game, and keeps the lines of screens and those that match in $work/lines.
play() {
    run 0 "${@:2}"
    expect_no_complaints
    only "^screen |$1" lines
}

# plays NAME [SCRIPT]: with tests/NAME.input the run has lines that match the patterns on standard input, in their
# order, and ends by itself. Its pictures are drawn and watched.
plays() {
    cp "$(dirname "$0")/../$1.input" "$work/input"
    local program=$(dirname "$program")/tests/watched_game video=none
    [[ $program != */sanitize/* ]] || video=blind  # drawing takes too long there
    CORVANTA_VIDEO=$video CORVANTA_THREADS=2 \
        play '^(session|setup|season|game|result|top|ghost|test|card|Shutting)' "${@:2}"
    { cat; echo '^Shutting down'; } >"$work/wanted"
    awk 'NR == FNR { wanted[count++] = $0; next }
         found < count && $0 ~ wanted[found + 0] { found++ }
         END { if (found < count) { print "missing: " wanted[found + 0]; exit 1 } }' \
        "$work/wanted" "$work/lines" || { cat "$work/lines"; exit 1; }
}
