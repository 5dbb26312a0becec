# Every kind of game runs for a minute and prints its report.
source "$(dirname "$0")/common.bash"
export CORVANTA_CLOCK=stepped CORVANTA_VIDEO=blind

run 0 LaunchScripts/modes.lub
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
Don't need pitcrew in mode 5
game Custom 1P: ashdene, 20 cars, 5 laps
simulated 60.00 s
modes: a tutorial goes on: false
END
