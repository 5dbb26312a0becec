# A career goes on from run to run, also when a run is killed or its card is in trouble.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind

tells() {
    run 0 LaunchScripts/saves.lub
    only '^(made|load|save)' lines
    printf '%s\n' "$@" | same lines
}

with_card() {
    echo "0 card0 $1" >"$work/input"
    CORVANTA_SCRIPT=$work/input tells "${@:2}"
}

with_card 'fill 600' 'save failed: error'
tells 'made Anna' 'saved, career day 16/2/2004'
tells 'loaded Anna, career day 16/2/2004' 'saved, career day 17/2/2004'
(ulimit -f 100; tells 'loaded Anna, career day 17/2/2004' 'save failed: error')  # as on a full disk
with_card pull 'load failed: absent'

# The game is ended in the middle of its work, a few fields later each time. Afterwards the card has the old day or the
# new one.
day=17
for field in $(seq 20 6 110); do
    echo "$field quit" >"$work/input"
    CORVANTA_SCRIPT=$work/input run 0 LaunchScripts/saves.lub
    run 0 LaunchScripts/saves.lub
    grep -q '^saved, ' "$work/output"
    only '^loaded' lines
    found=$(date -d "$(sed -E 's|.* ([0-9]+)/([0-9]+)/|\2/\1/|' "$work/lines")" +%j)
    (( (10#$found - 31 - day) >> 1 == 0 ))
    day=$((10#$found - 31 + 1))
done
[ -z "$(find "$XDG_DATA_HOME" -name '.new.*')" ]

with_card unformat 'load failed: unformatted'
