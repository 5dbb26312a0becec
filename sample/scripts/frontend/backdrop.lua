-- What lies behind the menus between games: the studio with its car, the bars, and the music.
-- The page on top says in `shared.studio` where the car stands, and a screen may name a team in `shared.team`.
-- While `shared.showsFilm` is set, all of it waits.

-- The car's places in the picture: the pixel under its middle, and its distance in metres. Only the title has no bars.
local places = {
    side = { x = 380, y = 246, distance = 12.6, opacity = 1, bars = 1 },
    wide = { x = 352, y = 262, distance = 10.6, opacity = 1, bars = 1 },
    high = { x = 384, y = 174, distance = 12.2, opacity = 1, bars = 1 },
    low = { x = 146, y = 336, distance = 11.6, opacity = 1, bars = 1 },
    title = { x = 256, y = 326, distance = 7.4, opacity = 1, bars = 0 },
    none = { x = 420, y = 262, distance = 14, opacity = 0, bars = 1 },
}
local glideRate = 9        -- per second, towards another place
local turnRate = 0.3       -- radians a second
local tilt = -0.27         -- radians: the car is seen from above
local carMiddle = 0.4      -- metres ahead of its origin
local floorRadius = 2.4   -- metres
local lensSlope = 0.3625   -- half the picture's height at a distance of 1

local studioCar, music, isMusicOn
local teamNumbers = {}
local stand                -- where the car is now
local turn = 2.3
local angles, position, light = vertex(), vertex(), vertex()
local halo, floorShade = style.colour("4A78C8"), style.colour("FFFFFF")

local function turned(a, b, angle)
    local cos, sin = math.cos(angle), math.sin(angle)
    return a * cos - b * sin, a * sin + b * cos
end

local function slopes() return lensSlope * (game.widescreen() and 16 / 9 or 4 / 3), lensSlope end

-- Converts from the studio's axes to the camera's. The studio faces the camera wherever it stands in the picture.
local function seen(x, y, z)
    local slopeX, slopeY = slopes()
    y, z = turned(y, z, tilt - math.atan((256 - stand.y) / 256 * slopeY))
    z, x = turned(z, x, math.atan((stand.x - 256) / 256 * slopeX))
    return x, y, z
end

local function seenOfCar(x, y, z)
    z, x = turned(z, x, turn)
    return seen(x, y, z)
end

-- The middle of the floor, as seen from the camera.
local function floorMiddle()
    local slopeX, slopeY = slopes()
    local depth = stand.distance
    return (stand.x - 256) / 256 * slopeX * depth, (256 - stand.y) / 256 * slopeY * depth, depth
end

local function pixelOf(x, z)
    local slopeX, slopeY = slopes()
    local middleX, middleY, middleZ = floorMiddle()
    local seenX, seenY, seenZ = seen(x, 0, z)
    local depth = middleZ + seenZ
    return 256 + 256 * (middleX + seenX) / depth / slopeX, 256 - 256 * (middleY + seenY) / depth / slopeY
end

local function drawFloor()
    local left, right = pixelOf(-floorRadius * 1.04, 0), pixelOf(floorRadius * 1.04, 0)
    local _, far = pixelOf(0, floorRadius)
    local _, near = pixelOf(0, -floorRadius)
    local width = right - left
    style.image("glow", left - width * 0.3, stand.y - width * 0.85, width * 1.6, width * 1.45,
        style.withOpacity(halo, 0.42 * stand.opacity))
    style.image("floor", left, far, width, near - far, style.withOpacity(floorShade, stand.opacity))
end

-- The car's rotation is given as angles about x, y and z, in that order. They follow from where the car's axes point.
local function placeCar()
    local rightX, rightY, rightZ = seenOfCar(1, 0, 0)
    local _, _, upZ = seenOfCar(0, 1, 0)
    local aheadX, aheadY, aheadZ = seenOfCar(0, 0, 1)
    angles.x, angles.z = math.atan2(upZ, aheadZ), math.atan2(rightY, rightX)
    angles.y = math.atan2(-rightZ, math.sqrt(rightX ^ 2 + rightY ^ 2))
    studioCar:rotation(angles)

    local x, y, z = floorMiddle()
    position.x, position.y, position.z = x - carMiddle * aheadX, y - carMiddle * aheadY, z - carMiddle * aheadZ
    studioCar:position(position)

    light.y = -0.75
    light.z, light.x = turned(0.55, 0.37, -turn)  -- from behind the camera's left, however the car is turned
    draw.lightdirection(light)
end

-- Draws the car once more, half transparent and half a pixel further right and down, so that each pixel is the mean of
-- two places. This second car is a little nearer, so that the first hides nothing of it.
local function softenEdges()
    local nearer = 0.997
    local slopeX, slopeY = slopes()
    position.x = (position.x + slopeX / style.size * position.z) * nearer
    position.y = (position.y - slopeY / style.size * position.z) * nearer
    position.z = position.z * nearer
    studioCar:position(position)
    studioCar:alpha(stand.opacity * draw.alphafade() / 2)
    studioCar:draw()
end

local function drawCar()
    placeCar()
    studioCar:team(teamNumbers[shared.team or game.playerteam()] or 1)
    studioCar:alpha(stand.opacity * draw.alphafade())
    draw.clearz()
    studioCar:draw(true, true)
    studioCar:draw()
    softenEdges()
end

local page = {}

function page.enter()
    if not studioCar then
        studioCar = car()
        studioCar:steerangle(-0.5)
        draw.lightambient(vertex(0.42, 0.44, 0.5))
        local shown = 0
        for number = 1, game.teaminfo() do
            local name = game.teaminfo(number).name
            if name ~= "studio" then
                shown = shown + 1
                teamNumbers[name] = shown
            end
        end
        music = ogg("Music/theme.ogg")
        music:loop(true)
    end
    stand, isMusicOn = nil, false
end

function page.leave() music:stop() end

function page.update(seconds)
    if shared.showsFilm then return end
    if not isMusicOn then music:play() end
    isMusicOn = true
    music:volume(draw.alphafade())
    turn = (turn + turnRate * seconds) % (2 * math.pi)
    if not shared.studio then return end
    local goal = places[shared.studio]
    stand = stand or menu.with({}, goal)
    for name, value in pairs(goal) do
        stand[name] = value + (stand[name] - value) * math.exp(-glideRate * seconds)
    end
end

function page.draw()
    if shared.showsFilm then return end
    style.wall()
    if not stand then return end
    if stand.opacity > 0.02 then
        drawFloor()
        drawCar()
    end
    local fade = draw.alphafade()
    draw.alphafade(fade * stand.bars)
    style.frame()
    draw.alphafade(fade)
end

menu.screen(page)
