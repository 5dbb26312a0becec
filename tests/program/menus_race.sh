# Races are chosen, paused and left through the menus. "Quit" is reached by going up from the first row.
source "$(dirname "$0")/menus.bash"

# The second team, the third circuit and two laps. Continue, replay, leave the replay, restart, quit.
presses start cross down cross down cross down down cross down down cross down left up up up up cross load \
    'pad0 press cross' 300 'pad0 release cross' start cross start down cross start down cross \
    up up cross down cross start up cross down cross load up cross 50
play '^(game |Shutting)'
same lines <<'END'
screen main/title
screen main/main
screen main/race
screen main/team
screen main/race
screen main/track
screen main/race
screen pause/idle
screen pause/menu
screen pause/idle
screen pause/menu
screen pause/idle
screen pause/menu
screen pause/idle
screen pause/menu
game Custom 1P: minasaki, 20 cars, 2 laps
screen main/main
Shutting down Corvanta......
END

# An arcade race that is quit has results. The main menu opens on "Arcade" again. The pad is pulled on the way.
presses start down cross cross load 'pad0 pull' 100 'pad0 plug analogue' 100 start up cross down cross 50 cross load \
    cross cross load start up cross down cross
play '^(game |results)'
same lines <<'END'
screen main/title
screen main/main
screen main/race
screen pause/idle
screen pause/menu
screen pause/idle
screen pause/menu
screen pause/results
results: 20 rows
game Arcade1P: ashdene, 20 cars, 3 laps
screen main/main
screen main/race
screen pause/idle
screen pause/menu
screen pause/results
results: 20 rows
END

# Left alone, the title starts the demonstration, and any button brings it back.
presses 500 square 3000 load square load
play '^game '
same lines <<'END'
screen main/title
screen pause/idle
game Spectator: ashdene, 20 cars, 3 laps
screen main/title
END

# A wheel drives although the keyboard's pad is there too: only the player's own controller can pause.
presses start cross cross load 'wheel0 press 20' 'wheel0 release 20' 20 up cross down cross load
sed -i '1a 0 wheel0 plug 18' "$work/input"
play '^game '
same lines <<'END'
screen main/title
screen main/main
screen main/race
screen pause/idle
screen pause/menu
game Custom 1P: ashdene, 20 cars, 3 laps
screen main/main
END

# A season of half the distance, with fuel use, has stops to plan.
presses start down down down cross down down down down down down right right down right \
    up up up up up up up cross load up up cross 100 up up up cross 100
play '^season'
same lines <<'END'
screen main/title
screen main/main
screen main/season
season round 1
screen weekend/idle
screen weekend/monitor
screen weekend/sessions
screen weekend/strategy
END
