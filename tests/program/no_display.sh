# Without a display nobody can play: the game ends and says so last.
source "$(dirname "$0")/common.bash"
unset DISPLAY WAYLAND_DISPLAY
CORVANTA_VIDEO=window run 1
tail -n 1 "$work/output" | grep '^Window: none can be opened' && exit
cat "$work/output"
exit 1
