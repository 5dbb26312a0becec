-- What the career's screens share: names and dates in words, messages in one list, and saving.
desk = {}

local tr = style.tr
local calendar, player, mail = careercalendar, careerplayer, communications

-- ---- Words

function desk.seatName(seat) return tr("seat." .. seat) end
function desk.teamName(team) return world.teams[team] and world.teams[team].name or tr("career.association") end
function desk.placeText(place) return place and place <= 21 and tr("career.place", place) or "-" end

-- The lowest place that a team accepts.
function desk.worstPlaceText(objectives)
    return desk.placeText(math.min(objectives.positionobj + objectives.positionobjtoler, 21))
end

function desk.racesText(races) return races == 1 and tr("contract.race") or tr("contract.races", races) end

function desk.contractText(kind, length)
    return kind == career.cFixedContract and desk.racesText(length) or tr("contract.open")
end

-- "15 February"; months count from 0.
function desk.dayText(day, month) return (day == 1 and tr("day.1") or day) .. " " .. tr("month." .. month + 1) end

-- Day, month from 0 and year of "15/2/2004".
function desk.parseDate(text)
    local day, month, year = text:match("(%d+)/(%d+)/(%d+)")
    return tonumber(day), month - 1, tonumber(year)
end

-- A later date has a higher number.
local function dayNumber(text)
    local day, month, year = desk.parseDate(text)
    return (year * 12 + month) * 32 + day
end

function desk.dateText(text)
    local day, month, year = desk.parseDate(text)
    return desk.dayText(day, month) .. " " .. year
end

-- "Round 3" or "Test day", by an event's table of information.
function desk.eventName(event)
    local isTest = event[calendar.cRaceType] == calendar.cTest
    return isTest and tr("career.test") or tr("career.round", event[calendar.cTrackIndex] + 1)
end

-- What one of `rules.tests` asks for.
function desk.taskText(test)
    local key = test.mode == game.mode_career_timeattack_singlelapturns and "test.onelap" or "test.alllaps"
    return tr(key, test.laps)
end

function desk.seatLine()
    return rules.hasSeat() and desk.teamName(player.playerTeam()) or tr("career.free")
end

-- ---- Messages

-- E-mails and faxes together, the newest first: their format, index, sender, subject, date and whether they are read.
function desk.messages()
    local list = {}
    for _, format in ipairs { mail.cFax, mail.cEmail } do
        for number, info in ipairs(mail.communicationsInfo(format)) do
            table.insert(list, {
                format = format, index = number - 1, sender = info[mail.cSender], subject = info[mail.cSubject],
                date = info[mail.cDate], isRead = info[mail.cRead], day = dayNumber(info[mail.cDate]), order = #list,
            })
        end
    end
    table.sort(list, function(a, b) return a.day > b.day or a.day == b.day and a.order < b.order end)
    return list
end

function desk.read(message)
    if not message.isRead then desk.isSaved(false) end
    shared.message = message
    menu.go("message")
end

-- ---- Starting, saving and leaving

local function ofSeason(name) return menu.stored("season " .. name) end

local function isChampionshipRunning()
    return ofSeason("round")() and ofSeason("kind")() ~= game.mode_arcade_1p_season
end

function desk.open()
    if isChampionshipRunning() then
        for _, name in ipairs { "round", "place", "over", "unsaved" } do ofSeason(name)(false) end
    end
    game.career_mode(true)
    menu.go("hub")
end

-- The slot of the career that was saved last, its name and its number. Nothing when the loaded profile has none.
function desk.lastSave()
    local last, lastName, highest
    for slot, name in pairs(card.saved("career")) do
        local number = career.decodeMangledSaveName(name)[8]
        if not last or number > highest then last, lastName, highest = slot, name, number end
    end
    return last, lastName, highest
end

-- Later saves have higher numbers. They are even, since a name can't hold a byte of 255.
function desk.saveName()
    local _, _, number = desk.lastSave()
    return career.encodeMangledSaveName {
        player.playerName(), player.playerNationality(), player.playerTeam(), player.playerPosition(),
        calendar.round, calendar.getDateString(), calendar.season, (number or 0) + 2,
    }
end

-- The name of the save that the running career came from or went into last.
desk.savedAs = menu.stored("career saved as")

-- Set by a save, until the career goes on.
desk.isSaved = menu.stored("career is saved")

function desk.noteSave(name)
    desk.savedAs(name)
    desk.isSaved(1)
end

function desk.save(after)
    local name = desk.saveName()
    card.save("career", name, after, function() desk.noteSave(name) end)
end

function card.continues.career(name) return name == desk.savedAs() end

function card.describe.career(name)
    local fields = career.decodeMangledSaveName(name)
    local hasSeat = world.teams[fields[3]] and fields[4] <= career.cDriver1
    return ("%s, %s, %s"):format(fields[1], hasSeat and desk.teamName(fields[3]) or tr("career.free"), fields[6])
end
