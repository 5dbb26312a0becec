# Three games race on a server that stays, and one of these four programs is killed.
source "$(dirname "$0")/online.bash"
export CORVANTA_NET_TIMEOUT=3
serve

# player NAME FRAME: his game stands still at this frame, which holds up the others. No frame is drawn.
player() {
    local enter="online.join() j4exec.set_options_from_fe() j4exec.join_simulationnet()"
    [ "$1" = master ] && enter="online.host(game.mode_net_simulation, 3) j4exec.set_options_from_fe()
        j4exec.set_options_from_xml('host') j4exec.create_simulationnet()"
    scripted_game "$1" <<END
dofile("LaunchScripts/online.lub")
$enter
for frame = 0, 6500 do
    if frame == $2 then
        print("stands still")
        while true do end
    end
    j4exec.UpdateNetworkGame()
    j4frontend.end_frame()
end
online.finish()
END
}

# race_until NAME FRAME
race_until() {
    for name in master second third; do
        player "$name" "$([ "$name" = "$1" ] && echo "$2" || echo nil)"
        await_line "$name" '^online: in session'
    done
    await_line "$1" '^stands still'
}

simulated() { awk '/^simulated/ { print int($2) }' "$work/$1.out"; }

lobby=0 countdown=150 racing=1200

for moment in $lobby $countdown $racing; do
    race_until third "$moment"
    crash third
    ends master second
    same_results master second 2
    grep -q '^result 3 .* retired ' "$work/second.out" || fail "the third car has not retired after frame $moment"
done

race_until master $countdown
crash master
ends second third
same_results second third 2

# The race ends at once; its clock would run for 130 s.
race_until master $racing
crash master
ends second third
for name in second third; do
    [ "$(simulated $name)" -le $((racing / 50 + 2)) ] || fail "$name has raced on without a master"
done

race_until master $racing
crash server
ends second third
for name in second third; do
    grep -qx 'online: connection lost' "$work/$name.out" || fail "$name is not told"
    [ "$(simulated $name)" -le $((racing / 50 + 2)) ] || fail "$name has raced on without a server"
done
