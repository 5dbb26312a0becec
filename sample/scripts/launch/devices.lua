-- Names the controllers whenever one comes or goes, until the window is closed.
local shown
while true do
    j4frontend.end_frame()
    local ids = game.controllercount() > 0 and table.concat(game.controllers(), " ") or "none"
    if ids ~= shown then
        print(ids)
        shown = ids
    end
end
