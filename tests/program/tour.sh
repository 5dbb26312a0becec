# Every entry of the main menu leads into its game or screen, and back.
source "$(dirname "$0")/menus.bash"

plays program/tour <<'END'
^screen main/title
^game Custom 1P: ashdene, 20 cars, 3 laps
^game Arcade1P: ashdene, 20 cars, 3 laps
^screen weekend/monitor
^game RaceWeekend
^season round 1$
^game RaceWeekend
^season round 2
^screen career/hub
^screen main/timeatt
^game Time Attack
^screen main/players
^game Hotseat
^game TestDrive
^game Spectator
^screen main/options
^screen card/profile
^card: saved
^screen main/credits
END
