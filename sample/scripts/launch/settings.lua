-- Shows every setting of "game" and "net", changes it, reads it back and restores it.
j4exec.load_persistant_data()
dofile("LaunchScripts/season.lub")

-- Values as text. Numbers that aren't whole have three digits.
local function text(...)
    local texts = {}
    for i = 1, select("#", ...) do
        local value = select(i, ...)
        if type(value) == "userdata" then
            value = value.x .. " " .. value.y
        elseif type(value) == "number" and value % 1 ~= 0 then
            value = ("%.3g"):format(value)
        end
        texts[i] = value == "" and "none" or tostring(value)
    end
    return #texts > 0 and table.concat(texts, " ") or "nothing"
end

local function try(object, name, asked)
    local setting = object[name]
    local found = setting()
    setting(asked)
    print(("%s %s, asked %s, reads %s"):format(name, text(found), text(asked), text(setting())))
    setting(found)
end

-- Like `try`, for a setting that several things have.
local function try_of(name, index, ...)
    local setting = game[name]
    local found = { setting(index) }
    setting(index, ...)
    print(("%s %d %s, asked %s, reads %s"):format(name, index, text(unpack(found)), text(...), text(setting(index))))
    if #found > 0 then
        setting(index, unpack(found))
    end
end

local function count(name, object)
    local methods, constants = 0, 0
    for _, member in pairs(getmetatable(object)) do
        if type(member) == "function" then
            methods = methods + 1
        else
            constants = constants + 1
        end
    end
    print(("%s: %d methods, %d constants"):format(name, methods, constants))
end

print "-- Options"
try(game, "widescreen", true)
try(game, "screenshift", point(8, -4))
try(game, "screenshift", point(-5000, 5000))
try(game, "audiomode", game.prologic)
for _, volume in ipairs { "sfx", "music", "frontendmusic", "commentrytv", "commentrypit" } do
    try(game, "volume" .. volume, 0.25)
end
try(game, "volumemusic", 1.5)
try(game, "volumemusic", -0.2)
try(game, "language", game.french)
try(game, "climate", game.heavyrain)
try(game, "difficulty", game.professional)
try(game, "difficulty", 9)
try(game, "gearbox", game.gearsmanual)

print "-- Levels of difficulty"
for _, name in ipairs {
    "rules", "damage", "failures", "fuelusage", "absbrakes", "brakewear", "brakeassistant", "tyrewear", "tyreheating",
} do
    for level = game.learner, game.professional do
        try_of(name, level, not game[name](level))
    end
end
try_of("tyregrip", 0, 300)
try_of("aidifficulty", 2, 3)
try_of("racedistance", 3, 0.5)
try_of("rules", 4, true)

print "-- Game"
try(game, "gamemode", game.mode_raceweekend)
try(game, "playercount", 2)
try(game, "playercount", 5)
try(game, "entrantcount", 12)
try(game, "entrantcount", 21)
try(game, "lapcount", 50)
try(game, "lapcount", -1)
try(game, "longturnlength", true)
try(game, "track", "minasaki")
try(game, "track", 18)
try(game, "track", 19)
try(game, "track", "nowhere")
for slot = 1, 20 do
    print("grid " .. slot .. " " .. text(game.grid(slot)))
end
try_of("grid", 1, "harjala", "brightwr")
try_of("grid", 21, "harjala", "brightwr")

print "-- Players"
try(game, "playername", "Alex")
try(game, "playername", ("long "):rep(8))
try(game, "playercurrent", 2)
try(game, "playercurrent", 5)
try(game, "playerteam", "corrin")
try(game, "playerdriver", "bellandi")

print "-- Controllers"
try(game, "controllerpriority", 2)
try(game, "controllercurrent", game.logitechb)
try(game, "controllercurrent", 3)
try_of("controllerconfig", game.dualshock, 2)
try_of("controllervibration", game.dualshock, true)
try_of("controllerforcefeedback", game.logitecha, false)
try_of("controllersensitivity", game.logitechb, 3)
try_of("controllersensitivity", 3, 3)

print "-- Profile"
for _, name in ipairs {
    "hudposition", "hudpositionfeed", "hudlapcounter", "hudlaptime", "hudcornerindicators", "hudflags",
    "hudmechanical", "staticcockpitcam", "reward_streetcircuit", "reward_altintro",
} do
    try(game, name, not game[name]())
end
try(game, "hudcircuitmap", game.hudmapstatic)
try(game, "hudspeedunits", game.hudspeedmph)
for car = 1, 5 do
    try_of("reward_classiccar", car, true)
end
try_of("reward_classiccar", 6, true)

print "-- What the scripts keep"
for _, name in ipairs {
    "needs_language_select", "career_mode", "season_quit", "arcade_season_finished", "unlock_altintro",
} do
    try(game, name, not game[name]())
end
try(game, "unlock_classiccar", 3)
game.IsDemoEnd(1) -- is set with a number
print("IsDemoEnd, asked 1, reads " .. text(game.IsDemoEnd()))
game.IsDemoEnd(0)

print "-- Network"
try(net, "initmode", net.joiner)
try(net, "sessionname", "Sunday race")
try(net, "clientname", "Alex")
try(net, "minplayers", 2)
try(net, "maxplayers", 8)
try(net, "tasessionmode", net.timelimited)
try(net, "tatimelimit", 90.5)
try(net, "taturnlimit", 5)
try(net, "quit", true)

count("game", game)
count("net", net)
