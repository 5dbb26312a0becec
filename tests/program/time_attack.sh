# A time attack's top ten and ghost outlast the program, and a career's test day is driven.
source "$(dirname "$0")/menus.bash"

plays attack1 LaunchScripts/attack.lub <<'END'
^card: saved
^screen main/timeatt
^screen pause/ghosts
^screen pause/idle
^screen pause/ghosts
^ghost saved
^game Time Attack Network: ashdene, 7 cars, 10 laps
^top 1 ANNA ashgrove
^top 2 ANNA ashgrove
^ghost 0
^screen main/timeatt
^card: saved
END
only '^top ' first
best=$(awk 'NR == 1 { print $5 }' "$work/first")
grep -q "^ghost 0 .* $best s" "$work/lines" || { cat "$work/lines"; echo "the ghost is not the best run"; exit 1; }

plays attack2 LaunchScripts/attack.lub <<'END'
^ghost loaded
END
only '^(top|ghost [0-9]|card: saved)' second
{ cat "$work/first"; echo "ghost 1 Anna $best s"; } | same second

plays test <<'END'
^screen career/hub
^game Time Attack Network:
^test lost, best 0.000 s
^screen career/hub
^screen career/message
END
