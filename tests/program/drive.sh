# The scripts that show a race run to their ends, and two runs give the same pictures.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped

CORVANTA_VIDEO=blind run 0 LaunchScripts/drive.lub
only '^(drive|simulated)' lines
same lines <<'END'
drive: 20 cars at Ashdene Park
drive: done
simulated 20.00 s
END

CORVANTA_VIDEO=blind run 0 LaunchScripts/view.lub
only '^(view|simulated)' lines
same lines <<'END'
simulated 100.00 s
simulated 1.00 s
simulated 1.00 s
simulated 1.00 s
simulated 1.00 s
view: done
END

printf '%s\n' '20 pad0 press right' '30 pad0 tap triangle' '60 quit' >"$work/input"
for threads in 1 2; do
    CORVANTA_THREADS=$threads CORVANTA_SCRIPT=$work/input CORVANTA_FRAMES=$work/frames$threads \
        CORVANTA_FRAMES_EVERY=10 run 0 LaunchScripts/drive.lub
done
pictures=("$work"/frames1/*.png)
[ "$(wc -c <"${pictures[-1]}")" -gt 100000 ] || { echo "there is next to nothing in the last picture"; exit 1; }
diff -r "$work/frames1" "$work/frames2"
