# The programs that paint the disc link none of the game's records, so that a new member in a record doesn't repaint the
# pictures. The release build paints for all others.
tools=$(dirname "$0")/../../build/release/sample
for program in make_art make_scenery make_sound make_tracks; do
    linked=$(nm -C "$tools/$program" | grep -o 'corvanta::\(g_Tracks\|g_Teams\|FixedCarCameras::.*\)') || continue
    echo "$program links $linked"
    exit 1
done
nm -C "$tools/make_records" | grep -q 'corvanta::g_Tracks'
