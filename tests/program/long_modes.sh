# The input scripts in tests/ play the weekend, the season and the other modes from the title to "Quit".
source "$(dirname "$0")/menus.bash"

plays weekend <<'END'
^screen weekend/monitor
^session 1, 59 min left
^screen weekend/garage
^setup wings 10 20
^screen weekend/menu
^session 1, 44 min left
^screen weekend/sessions
^session 5, [0-9]+ min left
^screen weekend/strategy
^game RaceWeekend: ashdene, 20 cars, 50 laps
END

plays season <<'END'
^season round 1$
^game RaceWeekend: ashdene, 20 cars
^result 20 ashgrove .* disqualified
^season round 2, place 20
^game RaceWeekend: wattle, 20 cars
^result 20 ashgrove .* disqualified
^season round 3, place 20
END

plays duel <<'END'
^screen main/players
^screen pause/menu
^game Arcade2P: ashdene, 2 cars, 3 laps
END

plays hotseat <<'END'
^screen main/players
^game Hotseat: ashdene, 20 cars, 3 laps
END

plays testdrive <<'END'
^screen weekend/garage
^screen weekend/menu
^screen weekend/results
^game TestDrive:
END
