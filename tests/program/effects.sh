# The scripts of the effects run to their ends and miss no file.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind

run 0 LaunchScripts/effects.lub
only '^(effects|simulated)|missing|fit' lines
same lines <<'END'
effects: sunny
simulated 14.00 s
effects: heavy rain
simulated 14.00 s
effects: done
END

run 0 LaunchScripts/offroad.lub
only '^(offroad|simulated)|missing|fit' lines
same lines <<'END'
offroad: done
simulated 36.00 s
END

# Two runs give the same pictures, however many threads draw them.
for threads in 2 8; do
    CORVANTA_VIDEO=none CORVANTA_THREADS=$threads CORVANTA_FRAMES=$work/frames$threads CORVANTA_FRAMES_EVERY=100 \
        run 0 LaunchScripts/effects.lub
done
pictures=("$work"/frames2/*.png)
[ ${#pictures[@]} -ge 14 ] || { echo "only ${#pictures[@]} pictures"; exit 1; }
diff -r "$work/frames2" "$work/frames8"
