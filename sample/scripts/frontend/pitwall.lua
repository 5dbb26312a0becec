-- include: racing weekend setup
-- Lies below all screens of a weekend and a test drive. While the player is in his garage it hides the game, except for
-- the rectangle that the page on top names in `shared.picture`. It also sends a weekend's first command.

local whole = { x = 0, y = 0, width = style.size, height = style.size }
local hidden = { x = 0, y = 0, width = 16, height = 16 }
local bands = style.colour("3C5A96", 0.16)
local area = rectangle()

-- The game is drawn before the screens, so a new rectangle counts only in the next frame.
local drawnIn, nextIn

-- Set for one frame: the mode takes the command in its next step, so the old picture must be hidden once more.
local hasSentCommand

local function show(picture)
    if picture == nextIn then return end
    nextIn = picture
    area.x, area.y, area.w, area.h = picture.x, style.size - picture.y - picture.height, picture.width, picture.height
    raceweekend.viewport(area)
end

local function drawWall(x, y, width, height)
    local wall = style.texture("wall")
    local across, down = wall:width() / style.size, wall:height() / style.size
    style.image("wall", x, y, width, height, nil, x * across, y * down, width * across, height * down)
    style.image("bands", x, y, width, height, bands, x * 200 / style.size, y / 2, width * 200 / style.size, height / 2)
end

local function drawAround(picture)
    local right, bottom = picture.x + picture.width, picture.y + picture.height
    drawWall(0, 0, style.size, picture.y)
    drawWall(0, picture.y, picture.x, picture.height)
    drawWall(right, picture.y, style.size - right, picture.height)
    drawWall(0, bottom, style.size, style.size - bottom)
    style.box(picture.x, bottom, picture.width, 2, style.orange, style.amber)
end

menu.screen {
    enter = function()
        style.texture("bands"):wrapu(true)
        style.texture("bands"):wrapv(true)
        shared.picture = nil
        raceweekend.initialise()
        show(hidden)
        drawnIn, hasSentCommand = hidden, false
        if racing.isTestDrive() or menu.awaitsLoadedGame() then return end
        local isAlone = game.gamemode() == game.mode_raceweekend
        local session = isAlone and setup.firstSession() or raceweekend.session_practice_f1
        if session == raceweekend.session_race then
            -- Leads to the programme, which has the garage and the plan of the stops.
            weekend.begin(raceweekend.session_qualifying)
            raceweekend.event(raceweekend.event_quit_session)
        else
            weekend.begin(session)
        end
        hasSentCommand = true
    end,
    update = function()
        drawnIn = racing.hasEnded() and hidden or nextIn
        if hasSentCommand then
            hasSentCommand = false
            return
        end
        show(racing.garageNode() and (shared.picture or hidden) or whole)
    end,
}

-- The wall never fades: the game behind it would show through.
function screen:render()
    if drawnIn == whole then return end
    draw.alphafade(1)
    draw.alphablend(draw.alphablend_src_minus_dst)
    if drawnIn == hidden then drawWall(0, 0, style.size, style.size) else drawAround(drawnIn) end
    if racing.garageNode() and not pause.is_paused() and not racing.hasEnded() then style.frame() end
end
