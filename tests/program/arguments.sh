# Arguments are said on the console; a directory and a script that don't exist are named.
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
