# Random presses, with pads and card pulled in between, neither end nor hang the game, and spoil no save.
# Further arguments: the first seed, the last, and the minutes of each.
source "$(dirname "$0")/menus.bash"
here=$(dirname "$0")
fieldsOfRun=6000

mkdir -p "$XDG_DATA_HOME/corvanta/host/dev"
cp "$here/load_every_save.lua" "$XDG_DATA_HOME/corvanta/host/dev"
CORVANTA_SCRIPT= run 0 LaunchScripts/saves.lub  # a profile to find

for seed in $(seq "${3:-1}" "${4:-3}"); do
    for turn in $(seq $((${5:-2} * 3000 / fieldsOfRun))); do
        echo "seed $seed, turn $turn"
        lua5.1 "$here/random_presses.lua" $((seed * 100 + turn)) $fieldsOfRun >"$work/input"
        run 0 LaunchScripts/offline.lub
        cat "$work/output" >>"$work/all"
        expect_no_complaints
    done
    CORVANTA_SCRIPT= run 0 load_every_save.lua --data=dev/
    if grep -a '^does not load' "$work/output"; then exit 1; fi
    grep -a '^saves loaded' "$work/output"
done
