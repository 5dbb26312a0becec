# Four friends race, with the AI at the wheel, and race again from the same lobby. One leaves in the first race, one
# loses his connection in the second, and then the host leaves.
source "$(dirname "$0")/menus.bash"
source "$(dirname "$0")/online.bash"
export PATIENT_PLAYERS=4 CORVANTA_NET_TIMEOUT=5

take_patient_game

# friend NAME PRESSES...: the presses begin at "online/logon".
friend() {
    presses start down down down down down down down down cross 40 "${@:2}"
    mv "$work/input" "$work/$1.input"
    CORVANTA_SCRIPT=$work/$1.input scripted_game "$1" <<'END'
local create = j4exec.create_simulationnet
function j4exec.create_simulationnet()
    j4exec.set_options_from_xml("host")
    create()
end
dofile("LaunchScripts/e3boot.lub")
END
}

join=(down cross start 40 cross)
friend host cross 40 cross cross 100 cross 6500 cross 1500 start down cross load triangle 40
await_line host '^online: in session'
for name in second third; do friend $name "${join[@]}" 9000; done
friend leaver "${join[@]}" 1800 start down cross load triangle 40 triangle 100

# In the second race the third friend isn't heard of for longer than the server waits.
for _ in $(seq 2400); do
    [ "$(grep -c '^screen online/idle' "$work/third.out")" -lt 2 ] || break
    sleep 0.05
done
kill -STOP "${pids[third]}"
gone=$(sed -n 's/^online: connected as //p' "$work/third.out")
await_line second "^online: $gone left"
kill -CONT "${pids[third]}"
ends host second third leaver

for name in host second third; do
    last=$([ $name = host ] && echo menu || echo lost)
    grep -a '^screen online/' "$work/$name.out" | sed -n '/grid/,$p' >"$work/$name.lines"
    printf 'screen online/%s\n' grid idle results grid idle $last | head -n 6 | diff - <(head -n 6 "$work/$name.lines") ||
        fail "$name has not raced twice"
    left=$(sed -n 's/^online: connected as //p' "$work/leaver.out")
    grep -qx "results: 4 $left" "$work/$name.out" || fail "$name doesn't see last who has left"
done
grep -qx 'online: connection lost' "$work/third.out" || fail "the third is not told"
