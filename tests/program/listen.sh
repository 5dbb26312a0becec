# One car idles, meets its limiter, accelerates and brakes: what the recording holds, and that it repeats.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind CORVANTA_SCRIPT=$work/input
printf '100 pad0 press cross\n600 pad0 release cross\n600 pad0 press square\n' >"$work/input"

# within WHAT LOW HIGH FROM TO [HZ]: a measure of the recording between two times.
within() {
    "$(dirname "$program")/tests/measure_sound" "$CORVANTA_WAV" "${@:4}" | awk -v what="$1" -v low="$2" -v high="$3" '
        $1 == what { value = $2; good = value >= low && value <= high }
        END { if (!good) print what " is " value ", not " low " to " high; exit !good }' || exit 1
}

export CORVANTA_WAV=$work/first.wav
run 0 LaunchScripts/listen.lub
only '^(listen|Sound):' lines
same lines <<<'listen: 750 frames'
within seconds 17 17.5 0 1
within line 321 347 1 1.9 334
within line 1496 1620 2.5 3.5 1558
within level -28 -14 2.5 3.5
within level -28 -14 6 12
within peak 0 32766 0 18
within mean -0.005 0.005 0 18
within level -200 -60 16.5 18

export CORVANTA_WAV=$work/second.wav
run 0 LaunchScripts/listen.lub
cmp "$work/first.wav" "$work/second.wav" || exit 1

# An end in the middle of the race leaves a complete file.
echo '150 quit' >"$work/input"
run 0 LaunchScripts/listen.lub
within seconds 2.4 3.1 0 1
within level -45 -14 1 2
