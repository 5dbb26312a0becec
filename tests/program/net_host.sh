# A host's own server: it has the host's password, on no command line, and ends when the host is killed.
source "$(dirname "$0")/online.bash"

listens() { grep -q " ${1:-0100007F}:$(printf %04X "$CORVANTA_PORT") " /proc/net/udp; }

CORVANTA_SERVER_PASSWORD=paddock scripted_game host <<'END'
dofile("LaunchScripts/online.lub")
for _ = 1, 30 do online.host(game.mode_net_simulation, 2) end
END
await_line host '^online: in session sample'
listens || fail "the server is not on this machine's own address"
read -r child <"/proc/${pids[host]}/task/${pids[host]}/children" || true
grep -qa corvanta_server "/proc/$child/cmdline" || fail "the host has no server"
! grep -qa paddock "/proc/$child/cmdline" "$work/host.out" || fail "the password shows"

# A second host finds the port in use, and connects to the server there.
CORVANTA_SERVER_PASSWORD=pitlane game second LaunchScripts/host.lub
ends second
grep -qx 'online: refused: server password' "$work/second.out" || fail "the second host is not refused"

crash host
for _ in $(seq 1200); do
    listens || break
    sleep 0.05
done
if listens; then
    kill "$child"
    fail "the server has outlived its game"
fi

# The server listens where the settings say, unless its host has chosen in the menu.
CORVANTA_LISTEN=0.0.0.0 game open LaunchScripts/host.lub
await_line open '^online: in session sample'
listens 00000000 || fail "the setting is not heeded"
