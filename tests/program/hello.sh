# Members of every archive, an exchanged archive, and pads that come and go: the same lines in every run, and
# a black screen.
source "$(dirname "$0")/common.bash"

cat >"$work/input" <<'END'
15 pad0 pull
25 pad0 plug analogue
35 pad1 plug digital
END
export CORVANTA_CLOCK=stepped CORVANTA_SCRIPT=$work/input CORVANTA_FRAMES=$work/frames

for _ in 1 2; do
    run 0 LaunchScripts/hello.lub
    only '^(StreamWad|J4 Wad|StartUp|inner archive|devices): |^old boot script' lines
    same lines <<'END'
StreamWad: packed, stored
J4 Wad: packed, stored
StartUp: packed, stored
inner archive: stored
old boot script
devices: pad(0/0)
devices: none
devices: pad(0/0)
devices: pad(0/0) pad(1/0)
END
done

# Each vertical blank of the run has its picture. A black one takes next to nothing in a file.
pictures=("$work"/frames/*.png)
[ ${#pictures[@]} -gt 35 ] || { echo "${#pictures[@]} pictures"; exit 1; }
for picture in "${pictures[@]}"; do
    cmp "${pictures[0]}" "$picture" || exit 1
done
[ "$(wc -c <"${pictures[0]}")" -lt 4000 ] || { echo "the screen isn't black"; exit 1; }
