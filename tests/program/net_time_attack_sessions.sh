# Three games play two sessions of a time attack over a bad line. Two finish their first laps nearly together, the third
# begins 10 s late, the host leaves, and the others ask for the next session 20 s apart.
source "$(dirname "$0")/online.bash"
serve --delay=50 --loss=5

# The button is tapped all the time, but read only in frames that are drawn.
{
    echo '0 pad0 plug analogue'
    seq -f '%g pad0 tap cross' 10 10 30000
} >"$work/taps.input"
export CORVANTA_SCRIPT=$work/taps.input

# player NAME START PLAY
player() {
    scripted_game "$1" <<END
dofile("LaunchScripts/online.lub")
local function seconds(count)
    for _ = 1, count * 50 do
        j4exec.UpdateNetworkGame()
        j4frontend.end_frame()
    end
end
local function raceAgain() online.frames(100) end
$2
$3
online.finish()
END
}

host="net.tatimelimit(3) online.host(game.mode_net_timeattack, 3) j4exec.set_options_from_xml('host')
    j4exec.create_timeattacknet()"
export CORVANTA_LOGON_PASSWORD=for-this-run

CORVANTA_LOGON_NAME=Anna player host "$host" "seconds(115)"
await_line host '^online: in session'
CORVANTA_LOGON_NAME=Bert player early "online.join() j4exec.join_timeattacknet()" "seconds(182) raceAgain() seconds(135)"
CORVANTA_LOGON_NAME=Cleo player late "online.join() seconds(10) j4exec.join_timeattacknet()" "seconds(192) raceAgain() seconds(115)"
ends host early late

[ "$(awk '/^top / { print $3 }' "$work/host.out" | sort | xargs)" = "Anna Bert Cleo" ] || fail "a first lap is lost"
[ "$(awk '/^top / { print $3 }' "$work/late.out" | sort | xargs)" = "Bert Cleo" ] || fail "the second session's table"
same_lines '^(top|ghost [12]) ' early late
grep -qE "^ghost 1 .* $(awk '/^top 1 / { print $5 }' "$work/late.out") s" "$work/late.out" || fail "the session's ghost"
