# The car on its turntable: what the program says, a picture for each frame, and the same files in every run,
# by one drawing thread and by eight.
source "$(dirname "$0")/common.bash"
program=$(dirname "$program")/tests/turntable
export CORVANTA_CLOCK=stepped

for threads in 8 8 1; do
    frames=$work/frames$((++runs))
    CORVANTA_THREADS=$threads CORVANTA_FRAMES=$frames run 0 120
    only '^[0-9a]' lines
    same lines <<'END'
8 models, 4220 triangles near, 1310 far
120 pictures, 0 chains broken off
a steady frame: 7 textures uploaded, 0 allocations
END
    [ "$(ls "$frames" | wc -l)" -eq 120 ] || { echo "$frames hasn't 120 pictures"; exit 1; }
    diff -r "$work/frames1" "$frames" || exit 1
done
