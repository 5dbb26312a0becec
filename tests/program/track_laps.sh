# Twenty cars lap the sample circuit by themselves: in good time, on the road, and the same way every time.
. "$(dirname "$0")/common.bash"
program=$(dirname "$program")/tests/track_laps
"$program" --map="$work/again.png" >"$work/again" 2>&1 &
run 0 --map="$work/circuit.png"
wait $! && same output <"$work/again"
cmp "$work/circuit.png" "$work/again.png" || exit 1

only '^(ashdene:|car[0-9]|fastest)' facts
awk '
    function check(fact, value, least, most) {
        if (value >= least && value <= most) return
        print fact ": " value ", not " least " to " most
        faults = 1
    }
    function near(fact, value, wanted) { check(fact, value, wanted - 3, wanted + 3) }
    NR == 1 {
        near("points", $2, 4731); near("finish", $5, 250); near("split 1", $7, 1741); near("split 2", $8, 3261)
        near("pit entry", $10, 4243); near("pit exit", $12, 660); check("bends", $13, 13, 13)
        check("sections", $16, 37, 37)
    }
    $3 == "lap" { check($1 " lap " $4, $8, 79, 88); laps++ }
    /touched|left the road/ { print; faults = 1 }
    /farthest/ { check("metres from the line", $(NF - 1), 0, 2.5) }
    END { check("laps", laps, 60, 60); exit faults }
' "$work/facts" || exit 1
