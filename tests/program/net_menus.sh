# Two players go online through the menus.
source "$(dirname "$0")/menus.bash"
source "$(dirname "$0")/online.bash"
export CORVANTA_NET_TIMEOUT=60

take_patient_game

# player NAME PRESSES...: the presses begin at "online/logon".
player() {
    presses start down down down down down down down down cross 40 "${@:2}"
    mv "$work/input" "$work/$1.input"
    CORVANTA_SCRIPT=$work/$1.input game "$1"
}

# saw NAME: fails unless standard input lists the player's screens, starting at "online/logon", and what he was told.
saw() {
    cp "$work/$1.out" "$work/output"
    expect_no_complaints
    sed -n '/^screen online\/logon/,$p' "$work/output" | grep -aE '^(screen|online:|results:|game )' >"$work/$1.lines"
    same "$1.lines"
}

# A race of one lap. The joiner drives off, steers and leaves; the host finishes alone.
player host cross 40 cross down down down down left left down down cross 100 cross 600 cross \
    7000 cross load triangle 40
await_line host '^online: in session'
player joiner down cross start 40 cross 1000 'pad0 press cross' 400 'pad0 press right' 60 'pad0 release right' \
    'pad0 release cross' start down cross load triangle 40 triangle 100
ends joiner host

saw joiner <<END
screen online/logon
online: connected as Guest2
screen online/sessions
online: in session Guest's game
screen online/lobby
screen online/grid
screen online/idle
screen online/menu
game Custom 1P: ashdene, 2 cars, 1 laps
screen online/sessions
screen online/logon
screen main/main
END
saw host <<END
screen online/logon
online: connected as Guest
screen online/sessions
online: in session Guest's game
online: Guest2 joined
screen online/lobby
screen online/grid
screen online/idle
online: Guest2 left
screen online/results
results: 1 Guest
results: 2 Guest2
game Custom 1P: ashdene, 2 cars, 1 laps
screen online/sessions
screen online/logon
END
awk '/^second car/ { moved = $3 > 20 && $6 > 10 } END { exit !moved }' "$work/host.out" ||
    fail "the joiner's car hasn't driven and turned on the host"

# In French: a player calls himself 007. A wrong server password is refused, and the next try works. Then the host quits
# the game in the race.
export CORVANTA_LANGUAGE=2 CORVANTA_SERVER_PASSWORD=sesame
rm -r "$work/host" "$work/joiner"
player host cross 40 cross cross 100 cross 600 cross 600
await_line host '^online: in session'
wrong_password=(up up up cross down cross start up up up)
no_password=(down down down cross square start up up up)
name=(up cross square square square square square down left left cross cross left left left cross start down)
player joiner "${name[@]}" "${wrong_password[@]}" cross start 40 cross "${no_password[@]}" cross start 40 cross 2500
ends host joiner
sed -i '/^online: \(Guest left\|connection lost\)/d; /^screen online\/sessions/d' "$work/joiner.out"  # in either order
saw joiner <<END
screen online/logon
online: refused: server password
online: connected as 007
online: in session Chez Guest
screen online/lobby
screen online/grid
screen online/idle
screen online/lost
game Custom 1P: ashdene, 2 cars, 3 laps
screen online/logon
END

# A time attack. The joiner leaves, joins again while it runs, and is then left without a server.
unset CORVANTA_LANGUAGE CORVANTA_SERVER_PASSWORD
rm -r "$work/host" "$work/joiner"
player host cross 40 cross down down right up up cross 100 cross 2500
await_line host '^online: in session'
player joiner down cross start 40 cross 800 start up cross load 200 cross 2500
ends host joiner
sed -i '/^online: \(Guest left\|connection lost\)/d; /^game /d' "$work/joiner.out"
saw joiner <<END
screen online/logon
online: connected as Guest2
screen online/sessions
online: in session Guest's game
screen online/lobby
screen pause/idle
screen pause/menu
screen online/sessions
online: in session Guest's game
screen online/lobby
screen pause/idle
screen pause/lost
screen online/logon
END
