# The sample disc's check finds a circuit whose bends don't add up to a full turn, triangles that are linked one way
# only, lines that cars can't follow, and things that the game will never find.
source "$(dirname "$0")/sample_check.bash"

rm tracks/ashdene/ashp3.pov tracks/ashdene/ashp4.iol tracks/ashdene/ash.seg
printf '\0\0' | dd of=tracks/ashdene/ash.sod bs=1 seek=$((8 + 16 * 1000 + 8)) conv=notrunc status=none
sed -i 's/^Beacon *| *73/Beacon | 72/' circuits/ashdene/circuit.txt
sed -i 's/^boat /ship /' circuits/ashdene/circuit.txt
check 1
for fault in "1.0 degrees too many" "neighbours don't know" "120 points that tell" "37 sections without" \
    "1 places that"; do
    grep -q "$fault" faults || { echo "not found: $fault"; cat faults; exit 1; }
done
