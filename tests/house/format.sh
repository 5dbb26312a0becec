# clang-format has the last word on spaces.
cd "$(dirname "$0")/../.." || exit 1
find src sample tests bench -name '*.h' -o -name '*.cpp' | xargs -P "$(nproc)" -n 50 clang-format --dry-run -Werror
