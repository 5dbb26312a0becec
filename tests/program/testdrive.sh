# A car meets the pit wall, and is filmed: a line about it, and a picture for each step.
source "$(dirname "$0")/common.bash"
program=$(dirname "$program")/tests/testdrive
export CORVANTA_CLOCK=stepped CORVANTA_FRAMES=$work/frames
run 0 wall
only '^[a-z ]+: ' lines
same lines <<'END'
pit wall: touched for 2.2 s, 0.04 m deep at most, at 39 m/s at least
END
[ "$(ls "$work/frames" | wc -l)" -gt 150 ] || { echo "some of the 150 pictures are missing"; exit 1; }
