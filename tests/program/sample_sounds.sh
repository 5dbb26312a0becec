# The sample disc's check finds sounds that would click or repeat wrongly, and banks that aren't there.
source "$(dirname "$0")/sample_check.bash"

# overwrite ENTRY OFFSET BYTES: in that entry of the effects bank; a negative offset counts from its end.
overwrite() {
    read -r start length < <(od -An -tu4 -j $((8 + 8 * $1)) -N8 audio/j4audio.awb)
    printf "$3" | dd of=audio/j4audio.awb bs=1 seek=$((start + ($2 + length) % length)) conv=notrunc status=none
}
overwrite 7 0 '\0\0\x77'    # the clunk starts with a jump
overwrite 8 -15 '\x03'      # a pop repeats
overwrite 10 -16 '\0\x03\0\0\0\0\0\0\0\0\0\x11\x22\x33\x44\x65'  # the load's loop ends far from its beginning
rm audio/dizovev.awb
check 1
diff -u - faults <<'END'
audio/j4audio.awb: sound 3 doesn't start and end at zero
audio/j4audio.awb: sound 4 repeats
audio/j4audio.awb: sound 6 clicks at its seam
audio/dizovev.awb: missing or damaged
END
