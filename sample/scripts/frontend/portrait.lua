-- The head and the helmet of a career's driver, turning slowly. A screen that draws them calls portrait.close when the
-- player leaves it: the studio's light would shine on the car too.
portrait = {}

local studio = careeravatar
local head, helmet = studio.cHead, studio.cHelmet
local keyLight = vertex(-0.5, -0.5, 0.7)  -- from the camera's upper right
local helmetAhead = 0.06  -- metres from its origin to its middle

-- The picture is square on the screen, and its middle is at x.
local function prepare(part, number, x, y, height)
    local width = math.floor(style.across(height * 3 / 4))
    studio.create()
    studio.create(part)
    studio.load(part, number)
    studio.viewport(part, x - math.floor(width / 2), y, width, height)
    draw.lightdirection(keyLight)
end

function portrait.draw(headNumber, helmetNumber, headPlace, helmetPlace)
    local time = os.clock()
    studio.beginrender()
    draw.clearz()

    prepare(head, headNumber, unpack(headPlace))
    studio.position(head, 0, -0.008, 3.85)
    studio.rotate(head, 0.04 * math.sin(time * 0.5), math.pi + 0.45 * math.sin(time * 0.7), 0)
    studio.alphafade(head, draw.alphafade())
    studio.render(head)

    if draw.alphafade() < 0.5 then return end  -- the helmet can't fade
    prepare(helmet, helmetNumber, unpack(helmetPlace))
    local turn = math.pi + 1.5 * math.sin(time * 0.55)
    studio.position(helmet, -helmetAhead * math.sin(turn), -0.14, 3.6)
    studio.rotate(helmet, 0.1, turn, 0)
    studio.render(helmet)
end

function portrait.close()
    studio.release(head)
    studio.release(helmet)
    studio.release()
end
