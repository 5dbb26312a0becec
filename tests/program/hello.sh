# Members of every archive, an exchanged archive, and pads that come and go: the same lines in every run.
source "$(dirname "$0")/common.bash"

cat >"$work/input" <<'END'
15 pad0 pull
25 pad0 plug analogue
35 pad1 plug digital
END
export CORVANTA_CLOCK=stepped CORVANTA_SCRIPT=$work/input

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
