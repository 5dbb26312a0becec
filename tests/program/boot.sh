# A start without arguments runs the boot script of the newest archive, which loads the databases, sets
# up the season and ends well.
source "$(dirname "$0")/common.bash"

run 0
sed -n '1p; /^[0-9]*, /,$p' "$work/output" | grep -v '^BLAH' >"$work/lines"
same lines <<'END'
Heaps - Small: 3145728	String: 327680	Large: 25165824
0, Normal, Playable, 0, 0
Ashdene sample disc
20 cars on the grid of Ashdene Park
Shutting down Corvanta......
END

only '^BLAH (sky|arcadeSky)Check [0-9]$' tracks
[ "$(wc -l <"$work/tracks")" -eq 36 ] || { cat "$work/output"; exit 1; }
[[ $(head -2 "$work/tracks") == "BLAH skyCheck 2"$'\n'"BLAH arcadeSkyCheck 4" ]] || { cat "$work/tracks"; exit 1; }

if awk 'length > 80' "$work/output" | grep .; then
    echo "wider than 80 columns"
    exit 1
fi
