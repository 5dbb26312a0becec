# Every kind of game runs for a minute and prints its report.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind

printf '%s\n' '0 pad0 plug analogue' '0 pad1 plug analogue' >"$work/input"
CORVANTA_SCRIPT=$work/input run 0 LaunchScripts/modes.lub
only "^(game|simulated|modes:|Don't)" lines
same lines <<'END'
Don't need pitcrew in mode 1
game Arcade1P: ashdene, 20 cars, 3 laps
simulated 60.00 s
Don't need pitcrew in mode 2
game Arcade1P: ashdene, 20 cars, 3 laps
simulated 60.00 s
Don't need pitcrew in mode 5
game Custom 1P: ashdene, 20 cars, 3 laps
simulated 60.00 s
game Spectator: ashdene, 20 cars, 5 laps
simulated 60.00 s
game Spectator: ashdene, 20 cars, 3 laps
simulated 60.00 s
game RaceWeekend: ashdene, 20 cars, 5 laps
simulated 60.00 s
game RaceWeekend: ashdene, 20 cars, 5 laps
simulated 60.00 s
Don't need pitcrew in mode 15
game TestDrive: ashdene, 20 cars, 400 laps
simulated 60.00 s
Don't need pitcrew in mode 3
game Arcade2P: ashdene, 20 cars, 3 laps
simulated 60.00 s
Don't need pitcrew in mode 4
game Arcade2P: ashdene, 20 cars, 3 laps
simulated 60.00 s
Don't need pitcrew in mode 6
game Custom 2P: ashdene, 20 cars, 3 laps
simulated 60.00 s
Don't need pitcrew in mode 11
game Hotseat: ashdene, 20 cars, 1 laps
simulated 60.00 s
Don't need pitcrew in mode 5
game Custom 1P: ashdene, 20 cars, 5 laps
simulated 60.00 s
modes: a tutorial goes on: false
END
