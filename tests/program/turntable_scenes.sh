# The turntable's other scenes: what they say, and the same files by one drawing thread and by eight.
source "$(dirname "$0")/common.bash"
program=$(dirname "$program")/tests/turntable
export CORVANTA_CLOCK=stepped

for scene in shine:30 stand:110 people:70 faces:25; do
    name=${scene%:*} pictures=${scene#*:}
    for threads in 1 8; do
        CORVANTA_THREADS=$threads CORVANTA_FRAMES=$work/$name$threads run 0 "$pictures" "$name"
        only "^$name.*pictures" lines
        same lines <<<"$name: $pictures pictures, 0 chains broken off, 0 allocations in a steady frame"
    done
    [ "$(ls "$work/${name}8" | wc -l)" -eq "$pictures" ] || { echo "$name hasn't $pictures pictures"; exit 1; }
    diff -r "$work/${name}1" "$work/${name}8" || exit 1
done

run 0 5 people
only bones lines
same lines <<<'people: 18 bones, 1316 triangles near, 368 far'

# Cross takes the shine off.
printf '10 pad0 press cross\n' >"$work/script"
CORVANTA_SCRIPT=$work/script CORVANTA_THREADS=1 CORVANTA_FRAMES=$work/dull run 0 18 shine
pictures=($(ls "$work/dull"))
cmp "$work"/{dull,shine1}/"${pictures[7]}" || exit 1
! cmp -s "$work"/{dull,shine1}/"${pictures[16]}" || { echo "cross changes nothing"; exit 1; }

run 1 10 nowhere
only '^There' lines
same lines <<<'There is no scene "nowhere". The scenes are: shine stand people faces'
