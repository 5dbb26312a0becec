# A car meets the pit wall, and is filmed: a line about it, and a picture for each step.
source "$(dirname "$0")/common.bash"
program=$(dirname "$program")/tests/testdrive
export CORVANTA_CLOCK=stepped CORVANTA_FRAMES=$work/frames
run 0 wall
grep -q '^pit wall: touched for' "$work/output" || { cat "$work/output"; exit 1; }
pictures=("$work"/frames/*.png)
[ ${#pictures[@]} -gt 150 ] || { echo "some of the 150 pictures are missing"; exit 1; }
[ "$(wc -c <"${pictures[-1]}")" -gt 10000 ] || { echo "there is next to nothing in the last one"; exit 1; }

CORVANTA_DISC=$work/nothing run 1 field
grep -q 'J42004.wad.* is missing' "$work/output" || { cat "$work/output"; exit 1; }
