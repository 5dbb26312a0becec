# A race has the same result with and without frames.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind

mkdir -p "$work/data/corvanta/host/dev"
for way in 'frames(1500, 5)' 'for _ = 1, 7500 do j4exec.UpdateLocalGame() end'; do
    cat >"$work/data/corvanta/host/dev/race.lua" <<END
dofile("LaunchScripts/quickrace.lub")
game.gamemode(game.mode_spectator)
game.racedistance(game.difficulty(), 0.02)
startGame()
$way
j4exec.ShutDownGame()
END
    run 0 race.lua --data=dev/
    only '^(result|fastest|simulated)' "${way:0:3}"
done
[ "$(grep -c '^result' "$work/for")" -eq 20 ] || { cat "$work/output"; exit 1; }
same for <"$work/fra"
