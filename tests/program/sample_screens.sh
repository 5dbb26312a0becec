# The sample disc's check finds what a script of the menus lacks.
source "$(dirname "$0")/sample_check.bash"

check 0
sed -i 's/"main.quit"/"main.leave"/; s/node = "credits"/node = "thanks"/' scripts/frontend/main.lua
sed -i 's/^function onKey(/function onSpecialKey(/' scripts/frontend/menu.lua
check 1
for fault in 'main.lua has no text for "main.leave"' 'main.lua leads to the unknown node "thanks"' \
    'title.scr lacks the function "onKey"'; do
    grep -qxF "$fault" faults || { echo "not found: $fault"; cat faults; exit 1; }
done
