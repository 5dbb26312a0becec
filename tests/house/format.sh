# clang-format has the last word on spaces in C++. Scripts have at most 120 columns.
cd "$(dirname "$0")/../.." || exit 1
find src sample tests bench -name '*.h' -o -name '*.cpp' |
    xargs -P "$(nproc)" -n 50 clang-format --dry-run -Werror || { echo 'Mend these files with "clang-format -i"'; exit 1; }
! grep -rnE '.{121}' sample/scripts tests --include='*.lua'
