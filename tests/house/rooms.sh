# A room of src/ includes only itself and the rooms above it in the table of docs/architecture.md.
cd "$(dirname "$0")/../.." || exit 1
awk '
    function fault(text) { print text; faults++ }
    FILENAME == "docs/architecture.md" {
        if (match($0, /^\| `[a-z_]+\/` /))
            rank[substr($0, 4, RLENGTH - 6)] = ++rooms
        next
    }
    FNR == 1 {
        split(FILENAME, path, "/")
        room = path[2]
        if (!(room in rank))
            fault(FILENAME ":1: the table has no room " room "/")
    }
    /^#include "/ && (room in rank) {
        split($0, included, /["\/]/)
        if (!(included[2] in rank) || rank[included[2]] > rank[room])
            fault(FILENAME ":" FNR ": " room "/ may not include " $2)
    }
    END { exit faults > 0 }
' docs/architecture.md $(find src -mindepth 2 -type f | sort)
