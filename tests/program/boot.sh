# A start without arguments runs the boot script of the newest archive, which loads the databases, sets
# up the season and starts a race.
source "$(dirname "$0")/common.bash"

printf '%s\n' '0 pad0 plug analogue' '300 quit' >"$work/input"
CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind CORVANTA_SCRIPT=$work/input run 0
only '^(Heaps|[0-9]*, |Ashdene|20 cars|Don.t|game |result|Shutting)' lines
same lines <<'END'
Heaps - Small: 3145728	String: 327680	Large: 25165824
0, Normal, Playable, 0, 0
Ashdene sample disc
20 cars on the grid of Ashdene Park
Don't need pitcrew in mode 5
END

only '^BLAH (sky|arcadeSky)Check [0-9]$' tracks
[ "$(wc -l <"$work/tracks")" -eq 36 ] || { cat "$work/output"; exit 1; }
[[ $(head -2 "$work/tracks") == "BLAH skyCheck 2"$'\n'"BLAH arcadeSkyCheck 4" ]] || { cat "$work/tracks"; exit 1; }

if awk 'length > 80' "$work/output" | grep .; then
    echo "wider than 80 columns"
    exit 1
fi
