# A project that was moved or copied after its build builds its own sources. One that stays in place is configured once.
source "$(dirname "$0")/../program/common.bash"
fail() { echo "$1"; exit 1; }
top=$(realpath "$(dirname "$0")/../..")
mkdir -p "$work/first Şükrü/cmake"
cd "$work/first Şükrü"
cp "$top/cmake/build.sh" cmake/
cp "$top/CMakePresets.json" .
cat >CMakeLists.txt <<'END'
cmake_minimum_required(VERSION 3.25)
project(tiny NONE)
file(APPEND ${CMAKE_SOURCE_DIR}/configured "once\n")
add_custom_command(OUTPUT made COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_SOURCE_DIR}/source made
                   DEPENDS ${CMAKE_SOURCE_DIR}/source VERBATIM)
add_custom_target(all_made ALL DEPENDS made)
END
echo original >source

expect() {  # folder, what its source says, how often it has been configured
    (source "$1/cmake/build.sh" && build release) 2>"$work/messages" || fail "$1 isn't built: $(cat "$work/messages")"
    [ "$(cat "$1/build/release/made")" = "$2" ] || fail "$1 has made $(cat "$1/build/release/made")"
    [ "$(wc -l <"$1/configured")" = "$3" ] || fail "$1 was configured $(wc -l <"$1/configured") times"
}
cd "$work"
expect 'first Şükrü' original 1
expect 'first Şükrü' original 1
cp -a 'first Şükrü' copy
echo copied >copy/source
expect copy copied 2
expect copy copied 2
expect 'first Şükrü' original 1
mv 'first Şükrü' "Anna's R&D (1)"
expect "Anna's R&D (1)" original 2
expect "Anna's R&D (1)" original 2

# A folder's name that CMake would reject with a long message is rejected with a single line.
for name in 'C#' 'one;two' 'US$' 'a=b'; do
    mkdir -p "$name/cmake"
    cp copy/cmake/build.sh "$name/cmake/"
    (source "$name/cmake/build.sh") 2>messages && fail "$name is taken"
    grep -q "^CMake can't build .*$name\$" messages || fail "$name: $(cat messages)"
done
