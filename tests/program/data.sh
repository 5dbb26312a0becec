# The databases load, and scripts read in them what the data files say. The console shows this and nothing else.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped

run 0 LaunchScripts/data.lub
fact='^(team|driver|track) [a-z0-9]+ [a-z0-9]+: '
grep -vE "$fact|^BLAH" "$work/output" >"$work/lines"
same lines <<'END'
Heaps - Small: 3145728	String: 327680	Large: 25165824



   ____ ___  ______     ___    _   _ _____  _
  / ___/ _ \|  _ \ \   / / \  | \ | |_   _|/ \
 | |  | | | | |_) \ \ / / _ \ |  \| | | | / _ \
 | |__| |_| |  _ < \ V / ___ \| |\  | | |/ ___ \
  \____\___/|_| \_\ \_/_/   \_\_| \_| |_/_/   \_\

                         ______
      ___       ________/  oo  \________      ___
     /   \_____/_______________________/_____/   \
     \___/                                   \___/
  ===================================================


0, Normal, Playable, 0, 0
J4200X: over-riding bootscript with: LaunchScripts/data.lub
Shutting down Corvanta......
END

made=$(dirname "$program")/sample/made
for track in $(grep -v '<' "$made/tracks.xml"); do
    sed -nE 's/^ *<(S|ArcadeS)kyType>(.*)<.*/BLAH \l\1kyCheck \2/p' "$made/Tracks/$track.xml"
done >"$work/skies"
grep '^BLAH' "$work/output" | same skies

# Each element of the data files as a line of this kind. Some have another name in scripts, and five values are derived
# from others.
for file in "$made"/{Teams,Drivers,Tracks}/*.xml; do
    kind=$(basename "$(dirname "$file")") name=$(basename "$file" .xml)
    record="${kind%s} $name"
    echo "${record,,} name: $name"
    sed -nE "s/^ *<(\w+)>(.*)<.*/\L$record \1\E: \2/p" "$file"
done | sed -E 's/ race: / gpname: /; s/ (poleposition|racewinner)2003: / \1: /; s/ abbrev: / abbreviation: /
    s/ highestgridposition: / highestgrid: /; s/ highestracefinish: / highestfinish: /' | sort >"$work/files"
only "$fact" facts
sort "$work/facts" | comm -23 - "$work/files" |
    grep -vE ' (nationality|tyres|testdrivers|length|street): ' >"$work/unfounded" || true
same unfounded </dev/null
grep ' name: ' "$work/files" >"$work/names"
grep ' name: ' "$work/facts" | sort | same names
