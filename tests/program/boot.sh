# A start without arguments runs the boot script of the newest archive and ends well.
source "$(dirname "$0")/common.bash"

run 0
sed -n '1p; /^[0-9]*, /,$p' "$work/output" >"$work/lines"
same lines <<'END'
Heaps - Small: 3145728	String: 327680	Large: 25165824
0, Normal, Playable, 0, 0
Ashdene sample disc
Shutting down Corvanta......
END

if awk 'length > 80' "$work/output" | grep .; then
    echo "wider than 80 columns"
    exit 1
fi
