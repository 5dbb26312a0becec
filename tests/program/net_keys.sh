# A guest drives by keys, 100 ms from his host. He sees his car where the host will have it when his controls arrive
# there.
source "$(dirname "$0")/online.bash"
serve --delay=50

player() { start "$1" "$(dirname "$program")/tests/timed_player" "$1" keys; }
player host
await_line host '^online: in session'
player join
ends host join

# The fourth column is the session's time. The controls take 100 ms and a step to the host, give or take another step,
# in which the car covers up to 1.6 m.
awk -v way=0.12 '
    !/^seen driver/ { next }
    FNR == NR { x[int($4 * 50 + 0.5)] = $5; z[int($4 * 50 + 0.5)] = $6; next }
    (step = int(($4 + way) * 50 + 0.5)) in x {
        seen++
        near += ($5 - x[step]) ^ 2 + ($6 - z[step]) ^ 2 < 2 ^ 2
        driven += last ? sqrt(($5 - lastX) ^ 2 + ($6 - lastZ) ^ 2) : 0
        last = 1; lastX = $5; lastZ = $6
    }
    END { print seen, near, driven; exit seen < 2000 || near < 0.95 * seen || driven < 500 }' \
    "$work/host.out" "$work/join.out" || fail "he sees his car elsewhere, or has hardly driven"
