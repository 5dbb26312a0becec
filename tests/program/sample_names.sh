# The sample disc's check refuses names that would hide one another, and says which.
samplegen=$(dirname "$1")/sample/samplegen
rm -rf "$2" && mkdir -p "$2" && cd "$2" || exit 1

expect() {  # status, text of the message, manifest lines
    local status=$1 message=$2
    shift 2
    printf '%s\n' "$@" > disc.txt
    "$samplegen" check disc.txt . 2> errors
    if [ $? -ne "$status" ] || [[ $(< errors) != *"$message"* ]]; then
        echo "expected status $status and '$message' for: $*"
        cat errors
        exit 1
    fi
}

expect 1 "same hash" a.wad "store gnyijstj x" "store etislvlf x"
expect 1 "same hash" a.wad "store Cars/one.txt x" "store cars/ONE.txt x"
expect 1 "too long" a.wad "store Cars/ninechars.txt x"
expect 1 "on a disc the same" "long longname1.txt" "long longname2.txt" \
    a.wad "store Cars/longname1.txt x" b.wad "store Cars/longname2.txt x"
expect 1 "disc.txt:2" a.wad "squeeze one.txt x"
expect 0 "" a.wad "store Cars/one.txt x" b.wad "store Cars/one.txt x"
