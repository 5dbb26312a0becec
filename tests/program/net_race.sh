# Two games race a lap: on the host's own server, and on a slow one that loses packets.
source "$(dirname "$0")/online.bash"

drawn() { game "$1" "LaunchScripts/$2.lub"; }

undrawn() {
    scripted_game "$1" <<END
j4exec.MainLoopStart, j4exec.MainLoopEnd = function() end, j4frontend.end_frame
dofile("LaunchScripts/$2.lub")
END
}

race() {
    $1 host host
    await_line host '^online: in session sample'
    $1 guest join
    ends host guest
    for name in host guest; do
        grep -qx 'game Custom 1P: ashdene, 2 cars, 1 laps' "$work/$name.out" || fail "$name has another game"
    done
    same_results host guest 2
}

race drawn

rm -r "$work/host" "$work/guest"  # they know the first server's key
serve --delay=50 --loss=5
race undrawn

# Nobody has a session now.
game guest LaunchScripts/join.lub
ends guest
grep -qx 'online: refused: no session' "$work/guest.out" || fail "the guest is not told"
