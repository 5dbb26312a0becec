# A script retires the player as soon as he pauses, and gives up when he never does.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind CORVANTA_SCRIPT=$work/input

printf '%s\n' '0 pad0 plug analogue' '600 pad0 tap start' >"$work/input"
run 0 LaunchScripts/cheats.lub
only '^cheats:' lines
same lines <<<'cheats: retired, place 20'

echo '0 pad0 plug analogue' >"$work/input"
run 0 LaunchScripts/cheats.lub
only '^cheats:' lines
same lines <<<'cheats: nobody paused'
