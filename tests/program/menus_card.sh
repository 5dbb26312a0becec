# What is saved through the menus is there after a restart.
source "$(dirname "$0")/menus.bash"
profile=(up up up cross)  # from the main menu's first row

# A profile with a name of one letter. Options are changed, and saved on leaving them.
presses start "${profile[@]}" cross down cross start 150 cross triangle \
    up cross down cross left triangle triangle cross 150 cross
play '^card'
same lines <<'END'
screen main/title
screen main/main
screen card/profile
card: saved
screen main/main
screen main/options
card: saved
screen main/main
END

# The language is there without any saving.
presses start up up up up cross cross down right
play '^card'
run 0 LaunchScripts/settings.lub
only '^language' lines
same lines <<'END'
language 2, asked 2, reads 2
END
rm "$XDG_DATA_HOME/corvanta/language"

# The replay of an arcade race. The card is missing at first.
presses start down cross cross load 300 start down cross start 'card0 pull' down down cross 150 \
    'card0 insert' cross 100 cross 150 cross
play '^card'
only '^card' lines
same lines <<'END'
card: absent
card: saved
END

# The profile is loaded, the replay is watched and left.
presses start "${profile[@]}" down cross 100 cross 100 cross up up cross up cross 100 cross load 200 \
    start up cross load
play '^(card|game )'
same lines <<'END'
screen main/title
screen main/main
screen card/profile
card: loaded
screen card/saves
card: loaded
screen main/main
screen pause/idle
screen pause/menu
game Arcade1P: ashdene, 20 cars, 3 laps
screen main/main
END

load_profile=(start "${profile[@]}" down cross 100 cross 100 cross)
save=(100 cross 100 cross)  # into the first slot
# keeps PATTERN: plays, and compares only these lines.
keeps() {
    play '^(card|session|setup|season|game )'
    grep -aE "$1" "$work/lines" >"$work/kept" || true
    same kept
}

# A weekend on the second circuit. A set-up with other wings is saved, then the weekend before its second practice,
# and at last its race.
end_session=(down down down cross)
presses "${load_profile[@]}" triangle down down down down down cross down down down down cross down cross \
    up up up up cross load \
    down cross down cross right triangle down down down down cross "${save[@]}" triangle \
    "${end_session[@]}" up up cross "${save[@]}" \
    up up cross 800 start up up cross "${save[@]}"
keeps '^(card|setup)' <<'END'
card: loaded
card: saved
setup wings 10 20
card: saved
card: saved
END

# The race comes back paused, and is quit.
saved_games=(up up cross)
presses "${load_profile[@]}" "${saved_games[@]}" cross 100 cross load 100 up cross down cross 100 cross load
keeps '^(game|screen weekend)' <<'END'
screen weekend/idle
screen weekend/menu
game RaceWeekend: wattle, 20 cars, 5 laps
END

# The weekend comes back between its sessions, with the wings of the saved set-up.
presses "${load_profile[@]}" "${saved_games[@]}" down cross 100 cross load up up up cross triangle
keeps '^(setup|screen weekend)' <<'END'
screen weekend/idle
screen weekend/sessions
screen weekend/garage
setup wings 10 20
screen weekend/sessions
END

# A season takes the set-up and is saved in its first round, and so is the race. After a restart the season is found
# under "Season", and goes on to the second round.
presses "${load_profile[@]}" triangle down down down down down down cross cross load \
    down cross up up cross 100 cross 100 triangle "${end_session[@]}" up up cross "${save[@]}" \
    up up cross 800 start up up cross 100 cross 60 down cross 100 cross
keeps '^(card|setup)' <<'END'
card: loaded
card: loaded
setup wings 10 20
card: saved
card: saved
END
presses start cross cross 100 cross load up cross down cross 100 cross load
keeps '^(game|season)' <<'END'
season round 1
game RaceWeekend: ashdene, 20 cars, 5 laps
season round 2, place 20
END

# Loading the season's race would end a career that is running, so the game asks first. The career is still there after
# a "No".
load_race=(down down down down down down down cross up cross cross 100 cross 100)  # from the main menu's career
leave_hub=(triangle down cross 60)
presses start down cross 60 cross cross 60 "${leave_hub[@]}" "${load_race[@]}" cross triangle triangle \
    up up up up up up up cross 60 cross 60 "${leave_hub[@]}" "${load_race[@]}" down cross load 100 up cross \
    down cross 100 cross load
keeps '^(game|season|screen (career|weekend))' <<'END'
screen career/start
screen career/avatar
screen career/hub
screen career/start
screen career/hub
screen weekend/idle
screen weekend/menu
screen weekend/results
game RaceWeekend: ashdene, 20 cars, 5 laps
season round 2, place 20
END

# With the real clock, too, the last profile is loaded while the loading picture is drawn.
echo '300 quit' >"$work/input"
CORVANTA_CLOCK=real run 0
expect_no_complaints
