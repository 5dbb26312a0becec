# One of three friends loads for so long that the others race without him. He is told so, has his own name in their
# results, and is there when they race again.
source "$(dirname "$0")/menus.bash"
source "$(dirname "$0")/online.bash"
export PATIENT_PLAYERS=3 CORVANTA_NET_TIMEOUT=60
take_patient_game

# friend NAME FRAMES PRESSES...: his game loads for FRAMES frames. The presses begin at "online/logon".
friend() {
    presses start down down down down down down down down cross 40 "${@:3}"
    mv "$work/input" "$work/$1.input"
    CORVANTA_SCRIPT=$work/$1.input scripted_game "$1" <<END
local create, join = j4exec.create_simulationnet, j4exec.join_simulationnet
function j4exec.create_simulationnet()
    j4exec.set_options_from_xml("host")
    create()
end
function j4exec.join_simulationnet()
    for _ = 1, $2 do j4frontend.end_frame() end
    join()
end
dofile("LaunchScripts/e3boot.lub")
END
}

join=(down cross start 40 cross)
friend host 0 cross 40 cross cross 100 cross 8000 cross 6000
await_line host '^online: in session'
friend second 0 "${join[@]}" 14000
await_line second '^online: in session'
friend late 2200 "${join[@]}" 14000
ends host second late

[ "$(grep -am 1 '^grid:' "$work/late.out")" = 'grid: The race is on: you join the next' ] || fail "he isn't told"
[ "$(grep -am 1 '^results: 3' "$work/host.out")" = 'results: 3 Guest3' ] || fail "he hasn't got his own name"
same_lines '^results:' host second
for place in 1 2 3; do
    [ "$(grep -a "^results: $place" "$work/host.out" | tail -n 1)" = "$(grep -a "^results: $place" "$work/late.out")" ] ||
        fail "he hasn't raced with them"
done
