# Twenty cars race five laps without a picture, and a second race is the same. One car alone gets its lap and sector
# times.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_FRAMES=$work/frames

fail() { cat "$work/output"; echo "$1"; exit 1; }

run 0 LaunchScripts/race.lub
cp "$work/output" "$work/first"
grep -qx 'game Spectator: ashdene, 20 cars, 5 laps' "$work/output" || fail "another game"
only '^result' results
[ "$(cut -d' ' -f3 "$work/results" | sort -u | wc -l)" -eq 20 ] || fail "not 20 drivers"
[ "$(grep -c ' classified ' "$work/results")" -ge 17 ] || fail "fewer than 17 are classified"
awk 'NR == 1 { exit !($5 == "classified" && $6 == 5 && $8 > 400 && $8 < 460) }' "$work/results" || fail "the winner's time"
awk '$5 == "classified" { if ($6 == laps && $8 < time) exit 1; laps = $6; time = $8 }' "$work/results" || fail "times out of order"

# The two pictures are those with which the display opens.
[ "$(find "$work" -name '*.png' | wc -l)" -le 2 ] || fail "a frame was presented"

run 0 LaunchScripts/race.lub
same output <"$work/first"

run 0 LaunchScripts/lap.lub
only '^result' results
[ "$(cut -d' ' -f2,5-7 "$work/results")" = "1 classified 3 laps" ] || fail "not one car with three laps"
awk '/^fastest/ { gap = $3 - $6 - $7 - $8; adds = gap * gap < 0.003 ^ 2 } END { exit !adds }' "$work/output" ||
    fail "the sectors don't add up"
