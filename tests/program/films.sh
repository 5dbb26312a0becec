# Both films of the sample disc last as long as they should at 50 and at 60 Hz, and only a film loads the decoders'
# library.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind

showsFilms() {
    run 0 LaunchScripts/films.lub
    only '^(intro|tile|missing): |^The film' lines
    same lines <<END
intro: 200 pictures in $1 fields
tile: 50 pictures in 100 fields
The film Movies/none.pss can't be played: it is missing
The film Movies/none.ipu can't be played: it is missing
missing: ended
END
}
showsFilms 399
CORVANTA_REGION=america showsFilms 478

LD_DEBUG=files run 0 LaunchScripts/hello.lub
grep -q libSDL2 "$work/output" && ! grep libavcodec "$work/output"
