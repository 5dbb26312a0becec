# The sample disc's check finds a circuit that is no full turn, triangles that are linked one way only, and
# lines that cars can't follow.
samplegen=$(dirname "$1")/sample/samplegen
made=$(dirname "$1")/sample
tables=$(dirname "$0")/../../sample/tables
rm -rf "$2" && mkdir -p "$2"/{tables,tracks/ashdene} && cp "$tables/circuit.txt" "$2/tables" && cd "$2" || exit 1

cp "$made"/tracks/ashdene/* tracks/ashdene
mkdir Tracks && cp "$made/Tracks/ashdene.xml" Tracks
rm tracks/ashdene/ashp3.pov
printf '\0\0' | dd of=tracks/ashdene/ash.sod bs=1 seek=$((8 + 16 * 1000 + 8)) conv=notrunc status=none
sed -i 's/^Beacon *| *73/Beacon | 72/' tables/circuit.txt
echo "a.wad" > disc.txt

"$samplegen" check disc.txt . > log 2> errors && { echo "no fault was found"; exit 1; }
for fault in "radians between" "neighbours don't know" "46 points without a way"; do
    grep -q "$fault" errors || { echo "not found: $fault"; cat errors; exit 1; }
done
