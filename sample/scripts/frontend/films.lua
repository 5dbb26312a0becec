-- The screen of LaunchScripts/films.lub. It shows one film after the other, a frame at each yield.

local function playIntro()
    local film, fields = moviestream("Movies/intro.pss"), 1
    while not film:draw() do
        fields = fields + 1
        coroutine.yield()
    end
    print(("intro: %d pictures in %d fields"):format(film:frame() + 1, fields))
    film:close()
end

local function playTile()
    local film = movie("Movies/tile.ipu")
    local function showFor(isFirst)
        local fields = 0
        repeat
            coroutine.yield()
            fields = fields + 1
            for _, place in ipairs { rectangle(16, 96, 320, 320), rectangle(368, 192, 128, 128) } do
                film:rectangle(place)
                film:draw()
            end
        until film:step() ~= isFirst
        return fields
    end
    showFor(true)  -- the first picture is half over when the film is opened
    print(("tile: %d pictures in %d fields"):format(film:nframes(), showFor(false) + showFor(true)))
    film:close()
end

local function playMissing()
    local hasEnded = moviestream("Movies/none.pss"):draw() and movie("Movies/none.ipu"):nframes() == 0
    print(hasEnded and "missing: ended" or "missing: plays")
end

local show = coroutine.wrap(function()
    playIntro()
    playTile()
    playMissing()
    while true do
        menu.finish()
        coroutine.yield()
    end
end)

menu.screen { draw = function() show() end }
