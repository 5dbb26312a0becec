# The sample disc's check refuses names that would hide one another or that saved games can't hold.
source "$(dirname "$0")/sample_check.bash"
check 0

expect() {  # status, text of the message, manifest lines
    local status=$1 message=$2
    shift 2
    printf '%s\n' "$@" >disc.txt
    check "$status"
    [[ $(<faults) == *"$message"* ]] && return
    echo "expected '$message' for: $*"
    cat faults
    exit 1
}

expect 1 "same hash" a.wad "store gnyijstj x" "store etislvlf x"
expect 1 "same hash" a.wad "store Cars/one.txt x" "store cars/ONE.txt x"
expect 1 "too long" a.wad "store Cars/ninechars.txt x"
expect 1 "on a disc the same" "long longname1.txt" "long longname2.txt" \
    a.wad "store Cars/longname1.txt x" b.wad "store Cars/longname2.txt x"
expect 1 "disc.txt:2" a.wad "squeeze one.txt x"
expect 0 "" a.wad "store Cars/one.txt x" b.wad "store Cars/one.txt x"

# The hash of "goole" is 00B38E96.
sed -i 's/| isenby  /| goole   /; s/^wattle  /Wattle  /' tables/world.txt
sed -i 's/^mk2  /wyre /' tables/cars.txt
check 1
diff -u - faults <<'END'
tables: goole has a hash that saved games lose
tables: Wattle isn't a letter and 2 to 7 letters and digits
tables: wyre has the same hash as another key
cars/goole/goole doesn't load
END
