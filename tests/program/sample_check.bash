# Sourced by the tests of the sample disc's check: $1 is the program, $2 a directory of the test's own. It gets a copy
# of all that the disc is made from, for the test to break.
tools=$(dirname "$1")/sample
sources=$(realpath "$(dirname "$0")/../../sample")
rm -rf "$2" && mkdir -p "$2" && cd "$2" || exit 1
cp -r "$tools"/made/* "$sources"/{circuits,tables,scripts,disc.txt} .

# check STATUS: checks the copy, and writes what it finds to "faults".
check() {
    "$tools/check_disc" check disc.txt . >log 2>faults
    [ $? -eq "$1" ] && return
    echo "expected status $1 and got:"
    cat faults
    exit 1
}
