# Arguments are reported on the console; a directory and a script that don't exist are named.
source "$(dirname "$0")/common.bash"

run 1 nosuch.LUB --luaheap=65536 '--DATA=c:\dev\data' third.lua
only 'nosuch|65536|c:/dev/data|third|Shutting' lines
same lines <<'END'
J4200X: over-riding bootscript with: nosuch.LUB
J4200X: setting initial Lua heap size to 65536 bytes
J4200X: over-riding data directory with: host0:c:/dev/data/
Unrecognised argument 'third.lua'
Disc: no data directory 'host0:c:/dev/data/'
cannot open nosuch.LUB
Shutting down Corvanta......
END

# Only the first argument can name a script, and the last data directory counts. What the launcher has chosen is printed
# as well.
echo "5 quit" >"$work/input"
CORVANTA_CLOCK=stepped CORVANTA_SCRIPT=$work/input CORVANTA_LAUNCHER=3,1,1,60,90 run 0 --luaheap= my.lua --data=first/ --data=last
only '^3, |J4200X|my.lua|Disc: ' lines
same lines <<'END'
3, Widescreen, Attract, 60, 90
J4200X: setting initial Lua heap size to 0 bytes
Unrecognised argument 'my.lua'
J4200X: over-riding data directory with: host0:first/
J4200X: over-riding data directory with: host0:last/
Disc: no data directory 'host0:last/'
END
