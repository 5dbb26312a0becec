# What is saved through the menus is there after a restart.
source "$(dirname "$0")/menus.bash"
profile=(up up up cross)  # from the main menu's first row

# A profile whose name is one key. Options are changed, and saved on leaving them.
presses start "${profile[@]}" cross down cross start 150 cross triangle \
    up cross down cross left triangle triangle down cross 150 cross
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
