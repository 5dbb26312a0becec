#!/bin/sh
# keep_tool.sh TOOL COPY MADE: replaces the copy when the tool differs from it. Every step then runs
# again, so what the old one made goes: a file that the new one doesn't make would stay on the disc.
set -e
cmp -s "$1" "$2" && exit
find "$3" -type f ! -name '*.lub' -delete
cp "$1" "$2"
