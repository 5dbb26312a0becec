# A player without a profile finds the server's address, his name and his account again whenever he starts the game.
source "$(dirname "$0")/menus.bash"
source "$(dirname "$0")/online.bash"
serve
unset CORVANTA_SERVER

take_patient_game
export PATIENT_PLAYERS=1

types() { typed=(cross 'keyboard plug' "keyboard type \"$1\"" 20 'keyboard pull' start); }

# evening NAME PRESSES...: the presses begin at "online/logon", and lead to the server under this name.
evening() {
    presses start down down down down down down down down cross 40 "${@:2}" 100
    run 0
    expect_no_complaints
    grep -qx "online: connected as $1" "$work/output" || fail "this isn't $1"
}

types 127.0.0.1
address=("${typed[@]}")
types Yan
evening Yan down down down "${address[@]}" down down down "${typed[@]}" up up up up up cross
types Zoe
name=("${typed[@]}")
types swordfish
evening Yan cross 100 triangle 100 down down down down right down "${name[@]}" down "${typed[@]}" up up up up up up up cross
evening Zoe cross
[ "$(grep -cx 'server: Zoe (127.0.0.1) arrived' "$work/server.out")" = 2 ] || fail "she isn't on her account"
