# A directory of the host takes the disc's place: its scripts run, with a Lua heap of any size or none.
source "$(dirname "$0")/common.bash"

mkdir -p "$work/data/corvanta/host/dev"
cat >"$work/data/corvanta/host/dev/my.lua" <<'END'
local words = {}
for i = 1, 2000 do words[i] = "word " .. i end
print("from the host", #words)
END

for heap in 102400 0 -5 many; do
    run 0 my.lua --data=dev/ --luaheap=$heap
    only 'from the host' lines
    same lines <<'END'
from the host	2000
END
done
