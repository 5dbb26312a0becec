# The game runs alike with a sound device, without one, and with a recording that can't be written.
source "$(dirname "$0")/common.bash"
export CORVANTA_AUDIO=device

SDL_AUDIODRIVER=dummy CORVANTA_WAV=$work/beside.wav run 0 LaunchScripts/hello.lub
only '^Sound' lines
same lines </dev/null
mv "$work/output" "$work/with_device"
[ "$(od -An -tu4 -j40 -N4 "$work/beside.wav")" -eq $(($(stat -c %s "$work/beside.wav") - 44)) ] || exit 1

SDL_AUDIODRIVER=absent CORVANTA_WAV=$work/no/such.wav run 0 LaunchScripts/hello.lub
diff "$work/with_device" "$work/output" | sed -n 's/\(opened\):.*/\1/; /^[<>]/p' >"$work/more"
same more <<END
> Sound: no device can be opened
> Sound: can't write $work/no/such.wav: No such file or directory
END
