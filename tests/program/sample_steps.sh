# A step of the disc's build runs again when something changes that it has read or made, and only then.
tools=$(dirname "$1")/sample
sources=$(realpath "$(dirname "$0")/../../sample")
rm -rf "$2" && mkdir -p "$2/original" && cd "$2/original" || exit 1
cp -r "$sources"/tables .

# after CHANGE yes|no: makes the change, runs the step that makes the cars' cameras, and checks whether it has made
# something anew.
after() {
    local before=none now
    [ -f cameras.done ] && before=$(stat -c %i cameras.done) && ln -f cameras.done "kept.$before"
    eval "$1"
    "$tools/make_records" --mark "$PWD/cameras.done" cameras made || exit 1
    now=$(stat -c %i cameras.done)
    [ "$([ "$before" = "$now" ] && echo no || echo yes)" = "$2" ] && return
    echo "After '$1' it should have made something anew: $2"
    exit 1
}
after true yes
after true no
after 'sed -i "1i # A remark" tables/cameras.txt' no
after 'sed -i "/|/s/$/ |/" tables/cameras.txt # Another column' no
after 'sed -i "/^Nose Cam /s/1.35/1.40/" tables/cameras.txt' yes
after 'find made -type f | head -n 1 | xargs rm' yes
after 'sed -i "/^Nose Cam /p" tables/cameras.txt' yes

# A copied folder knows that its files are up to date, and misses those that are deleted there.
cp -r . ../copy && cd ../copy || exit 1
after true no
after 'find made -type f | head -n 1 | xargs rm' yes
