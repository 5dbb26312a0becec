# A career that was begun in the menus is there after a restart, two presses away from the main menu.
source "$(dirname "$0")/menus.bash"
career=(down down down down cross 30)  # from the main menu's first row
crosses() { for _ in $(seq "$1"); do echo cross; done; }

# The hub's first row is always the next step: two tests, which are skipped, a contract as test driver, and two races.
skip=(down cross)
to_contract=("${career[@]}" cross cross $(crosses 4) "${skip[@]}" $(crosses 6) "${skip[@]}" $(crosses 4) down cross)
standings=(down down down down down cross cross)
save=(down down cross cross down cross start 150 cross 150 cross 150 cross)  # in a new profile
presses start "${to_contract[@]}" $(crosses 9) "${standings[@]}" "${save[@]}"
play '^(career standings|card:)'
head -5 "$work/lines" >"$work/first"
same first <<'END'
screen main/title
screen main/main
screen career/start
screen career/avatar
screen career/hub
END
only '^(career standings|card:)' lines
same lines <<'END'
career standings: round 1, player -
career standings: round 2, player -
career standings: round 2, player -
card: saved
card: saved
END

# The career is left without a question as long as nothing has changed. It is still two presses away after a look at the
# first page of a new one.
resume=(start cross 30 cross 100)
new_career_and_back=(down cross triangle triangle 60)
presses "${resume[@]}" triangle 60 cross 30 "${new_career_and_back[@]}" cross 30 cross 60 \
    "${standings[@]}" triangle 30 triangle
play '^(career standings|card:)'
same lines <<'END'
screen main/title
screen main/main
screen career/start
card: loaded
screen career/hub
screen main/main
screen career/start
screen career/avatar
screen career/start
screen main/main
screen career/start
screen career/hub
screen career/standings
career standings: round 2, player -
screen career/hub
screen main/main
screen main/title
END

# With a race seat the player drives, and gives up his race.
mkdir -p "$XDG_DATA_HOME/corvanta/host/dev"
cp "$(dirname "$0")/give_race_seat.lua" "$XDG_DATA_HOME/corvanta/host/dev"
CORVANTA_SCRIPT= run 0 give_race_seat.lua --data=dev/
presses "${resume[@]}" cross load up up cross 100 up up up cross load 300 start up cross down cross 60 cross load "${standings[@]}"
play '^career standings'
only '^(career standings|screen weekend/(menu|results))' lines
same lines <<'END'
screen weekend/menu
screen weekend/results
career standings: round 3, player A. Reedham
END
