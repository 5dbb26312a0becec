-- Reads a packed and a stored file of each archive, then shows the devices for 60 frames.
for _, label in ipairs { "StreamWad", "J4 Wad", "StartUp" } do
    print(label .. ": " .. dofile(label .. ":Check/packed.lub") .. ", " .. dofile(label .. ":Check/stored.lub"))
end

-- The inner archive takes the place of startup.wad, so the older boot script comes to light.
j4exec.StartSpecialWad("Check/inner")
print("inner archive: " .. dofile("Check/inner:Check/stored.lub"))
dofile("LaunchScripts/e3boot.lub")

local shown = "none"
for _ = 1, 60 do
    j4frontend.end_frame()
    local ids = game.controllercount() > 0 and table.concat(game.controllers(), " ") or "none"
    if ids ~= shown then
        print("devices: " .. ids)
        shown = ids
    end
end
