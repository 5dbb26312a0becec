# A start without arguments runs the boot script of the newest archive, which loads the databases, sets
# up the season and shows the menus. Start, cross, cross begins a race; the player pauses it and quits.
source "$(dirname "$0")/common.bash"

printf '%s\n' '0 pad0 plug analogue' '400 pad0 tap start' '440 pad0 tap cross' '480 pad0 tap cross' \
    '900 pad0 tap start' '940 pad0 tap up' '950 pad0 tap cross' '980 pad0 tap up' '990 pad0 tap cross' '1350 pad0 tap up' '1360 pad0 tap cross' \
    '1500 quit' >"$work/input"
CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind CORVANTA_SCRIPT=$work/input run 0
only '^(Heaps|[0-9]*, |Ashdene|screen |Don.t|game |result|Shutting)' lines
same lines <<'END'
Heaps - Small: 3145728	String: 327680	Large: 25165824
0, Normal, Playable, 0, 0
Ashdene sample disc
screen main/title
screen main/main
screen main/race
Don't need pitcrew in mode 5
screen pause/idle
screen pause/menu
game Custom 1P: ashdene, 20 cars, 3 laps
screen main/main
Shutting down Corvanta......
END

only '^BLAH (sky|arcadeSky)Check [0-9]$' tracks
[ "$(wc -l <"$work/tracks")" -eq 36 ] || { cat "$work/output"; exit 1; }
[[ $(head -2 "$work/tracks") == "BLAH skyCheck 2"$'\n'"BLAH arcadeSkyCheck 4" ]] || { cat "$work/tracks"; exit 1; }

if awk 'length > 80' "$work/output" | grep .; then
    echo "wider than 80 columns"
    exit 1
fi
