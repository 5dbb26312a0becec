# Whatever is wrong in scripts, the disc, input scripts or settings is named in one line.
source "$(dirname "$0")/common.bash"

mkdir -p "$work/data/corvanta/host/dev"
printf 'local x = 1\nx = = 2\n' >"$work/data/corvanta/host/dev/syntax.lua"
printf 'print("%%s %%n")\nerror("%%d %%n went wrong")\n' >"$work/data/corvanta/host/dev/fails.lua"

run 1 syntax.lua --data=dev/
only 'syntax.lua:2:.*unexpected symbol' lines
[ "$(wc -l <"$work/lines")" -eq 1 ] || { cat "$work/output"; exit 1; }

run 1 fails.lua --data=dev/
only 'went wrong|^%s' lines
same lines <<'END'
%s %n
fails.lua:2: %d %n went wrong
END

# Without a disc there is no boot script either.
CORVANTA_DISC=$work/nodisc run 1
grep -q "Disc: no directory '$work/nodisc'" "$work/output" || { cat "$work/output"; exit 1; }
grep -q 'cannot open LaunchScripts/e3boot.lub' "$work/output" || { cat "$work/output"; exit 1; }

# An input script with a mistake stops the program at the start.
printf '1 pad0 tap start\n2 pad0 dance\n' >"$work/input"
CORVANTA_SCRIPT=$work/input run 1
grep -q 'input.*2' "$work/output" || { cat "$work/output"; exit 1; }

# Settings that don't exist or have bad values are reported once and change nothing.
CORVANTA_NOSUCH=1 CORVANTA_CLOCK=backwards run 0 LaunchScripts/hello.lub
[ "$(grep -c -i 'nosuch' "$work/output")" -eq 1 ] || { cat "$work/output"; exit 1; }
[ "$(grep -c -i 'backwards' "$work/output")" -eq 1 ] || { cat "$work/output"; exit 1; }
