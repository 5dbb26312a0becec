# The lap that is there to be watched begins, and the driver's camera gives the same pictures twice.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped

printf '%s\n' '4 pad0 tap triangle' '31 quit' >"$work/input"
for threads in 1 2; do
    CORVANTA_THREADS=$threads CORVANTA_SCRIPT=$work/input CORVANTA_FRAMES=$work/frames$threads \
        CORVANTA_FRAMES_EVERY=15 run 0 LaunchScripts/cockpit.lub
done
pictures=("$work"/frames1/*.png)
[ "$(wc -c <"${pictures[-1]}")" -gt 100000 ] || { echo "there is next to nothing in the last picture"; exit 1; }
diff -r "$work/frames1" "$work/frames2"
