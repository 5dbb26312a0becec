# A career is begun in the menus and played to its first race, which is given up. It is there after a restart.
source "$(dirname "$0")/menus.bash"
career=(down down down down cross 30)  # from the main menu's first row
crosses() { for _ in $(seq "$1"); do echo cross; done; }

# The hub's first row is always the next step: two tests, a contract as test driver, four races with a third test,
# and the promotion. The tests are skipped.
skip=(down cross)
to_contract=("${career[@]}" cross cross $(crosses 4) "${skip[@]}" $(crosses 6) "${skip[@]}" $(crosses 4) down cross)
to_race=($(crosses 13) "${skip[@]}" $(crosses 12) load up up cross 100 up up up cross load)
quit=(300 start up cross 60 cross load)
standings=(down down down down down cross cross)
save=(down down cross cross down cross start 150 cross 150 cross 150 cross)  # in a new profile
presses start "${to_contract[@]}" "${to_race[@]}" "${quit[@]}" "${standings[@]}" "${save[@]}"
play '^(career standings|card:)'
head -5 "$work/lines" >"$work/first"
same first <<'END'
screen main/title
screen main/main
screen career/start
screen career/avatar
screen career/hub
END
only '^(career standings|card:|screen weekend/(menu|results))' lines
same lines <<'END'
career standings: round 1, player -
career standings: round 2, player -
career standings: round 3, player -
career standings: round 4, player -
screen weekend/menu
screen weekend/results
career standings: round 5, player A. Reedham
card: saved
card: saved
END

# It is loaded, and left without saving.
presses start "${career[@]}" down cross cross 100 cross 100 cross 100 cross 100 "${standings[@]}" \
    triangle cross 30 triangle
play '^(career standings|card:)'
same lines <<'END'
screen main/title
screen main/main
screen career/start
card: loaded
card: loaded
screen career/hub
screen career/standings
career standings: round 5, player A. Reedham
screen career/hub
screen main/main
screen main/title
END
