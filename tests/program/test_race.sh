# Twenty cars race four laps with a stop each. The timekeeper's figures add up, and a second race is the same.
. "$(dirname "$0")/common.bash"
program=$(dirname "$program")/tests/test_race
"$program" --laps=4 --stop=2 --map="$work/again.png" >"$work/again" 2>&1 &
run 0 --laps=4 --stop=2 --map="$work/circuit.png"
wait $! && same output <"$work/again"
cmp "$work/circuit.png" "$work/again.png" || exit 1

awk '
    function check(fact, value, least, most) {
        if (value >= least && value <= most) return
        print fact ": " value ", not " least " to " most
        faults = 1
    }
    $1 == "start" { check("seconds to the start", $3, 7, 9.05); starts++ }
    $1 == "lap" {
        check($3 " lap " $2 " less its sectors", $8 - $5 - $6 - $7, -0.003, 0.003)
        driven[$3] += $8
        lastLap[$3] = NR
    }
    $1 == "stop" {
        if (!usual) usual = $4
        check($2 " in the box", $4, usual - 0.1, usual + 0.1)
        stops[$2]++
    }
    $1 == "result" {
        check($3 " laps", $6, 4, 4)
        check($3 " stops", stops[$3], 1, 1)
        check($3 " way to the line", $8 - driven[$3], 0.3, 12)
        check($3 " behind the car before", $8 - before, 0, 1000)
        flagged[++results] = lastLap[$3]
        before = $8
    }
    /^replay: .* same$/ { replays++ }
    END {
        check("starts", starts, 1, 1); check("results", results, 20, 20); check("replays", replays, 1, 1)
        # Cars that take the flag in the same step are printed in the order of their numbers.
        for (i = 2; i <= results; i++) check("flag of place " i, flagged[i] - flagged[i - 1], -1, 1000)
        exit faults
    }
' "$work/output"
