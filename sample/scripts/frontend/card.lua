-- Saving and loading for any screen, with pages that ask, wait and report. `what` is a key of `kinds` below. Everything
-- but replays and ghosts is kept in the loaded profile; without one the player is led to make or load one first.
card = {}

local tr = style.tr
local manager = memCardMgr

-- A kind has slots in the profile unless it has a directory. `mode` is set for kinds that are saved as a game.
local kinds = {
    arcade = { id = manager.Sarcadeseason, mode = game.mode_arcade_1p_season },
    weekend = { id = manager.Sraceweekend, mode = game.mode_raceweekend },
    season = { id = manager.Ssimseason, mode = game.mode_raceweekend_season },
    career = { id = manager.Scareer, mode = game.mode_career_load },
    setup = { id = manager.Pcarsetup },
    game = { id = manager.SingameSave },
    replay = { id = manager.Preplay, directory = manager.ReplayDirectorySize },
    ghost = { id = manager.Pghost, directory = manager.GhostCarDirectorySize },
    profile = { id = manager.P1profile, directory = manager.ProfileDirectorySize },
}

-- Functions that turn names of saves into readable text: card.describe.career = function(name) return text end
card.describe = {}

-- Functions that tell whether the current game was loaded from the save of this name, or last saved to it:
-- card.continues.career = function(name) return ... end
card.continues = {}

local function call(action, ...)
    if action then return action(...) end
end

local function saying(key, ...)
    local text = tr(key, ...)
    return function() return text end
end

-- ---- Tasks

local failure = dofile("Frontend/Scripts/failure.lub")

-- Executes the action that was initialised, behind a dialog, and tells `done` why the action failed, if it did.
local function await(key, done)
    manager.executeInitialisedAction()
    local dialog = menu.dialog(key, {})
    function dialog.update()
        if manager.queryActionHasFinished() == 0 then return end
        menu.close()
        done(failure())
    end
end

-- Runs several actions in a row, and all of them again when the player retries. `begin` gets the task's steps:
--   run(key, next)      executes the action that was initialised; the key's text is shown meanwhile
--   list(next)          reads what is on the card
--   reserve(kind, next) goes on when there is room for a new directory
local function task(isSaving, begin, giveUp)
    local steps = {}
    local function start() begin(steps) end

    local function fail(reason, ...)
        print("card: " .. reason)
        local text, details = saying("card.failed." .. reason, ...), { ... }
        local rows = {
            menu.action("card.retry", start),
            menu.action(isSaving and "card.unsaved" or "card.cancel", function() call(giveUp) end),
        }
        local function format()
            manager.initActionCardFormat()
            steps.run("card.formatting", start)
        end
        if reason == "unformatted" and isSaving then
            table.insert(rows, menu.action("card.format", function()
                menu.ask("card.ask.format", format, function() fail(reason, unpack(details)) end)
            end))
        end
        menu.dialog(text, rows)
    end

    function steps.run(key, next)
        await(key, function(reason)
            if reason then fail(reason) else next() end
        end)
    end

    function steps.list(next)
        manager.initActionRetrieveFiles()
        steps.run("card.reading", next)
    end

    function steps.reserve(kind, next)
        manager.initActionCheckCardSpace(kind.id)
        await("card.reading", function(reason)
            if not reason then return next() end
            fail(reason == "error" and "full" or reason, kind.directory / 1024)
        end)
    end

    start()
end

local function succeeded(key, after)
    print("card: " .. key:match("[^.]*$"))
    menu.tell(key, after)
end

-- ---- Lists

-- What the card holds of a kind, slot by slot. The name of an empty slot is "".
local function namesOf(kind)
    local names = {}
    local listed = kind.directory and manager.preFetchedUCCFileTable(kind.id)
        or manager.GetLoadedProfileSaveSlotNames(kind.id)
    for slot, pair in ipairs(listed) do names[slot] = pair[2] end
    return names
end

-- The names of the loaded profile's saves of a kind, by their slots.
function card.saved(what)
    local saves = {}
    for slot, name in ipairs(namesOf(kinds[what])) do
        if name ~= "" then saves[slot] = name end
    end
    return saves
end

local function shownName(what, name)
    if name == "" then return tr("card.empty") end
    return card.describe[what] and card.describe[what](name) or name
end

-- A page of slots; the cursor begins on the game's own. `choose` gets the slot and its name; slot 0 is a new directory.
local function pickSlot(what, purpose, choose)
    local kind, isSaving = kinds[what], purpose == "save"
    local rows = {}
    local function add(slot, name, text)
        table.insert(rows, {
            text = text,
            isOwn = call(card.continues[what], name),
            icon = function(x, y, isCurrent)
                local shade = isCurrent and style.night or style.dim
                style.text(slot > 0 and tostring(slot) or "+", x + 12, y - 1, style.small, shade, "right")
            end,
            enabled = function() return isSaving or name ~= "" end,
            choose = function()
                menu.close()
                choose(slot, name)
            end,
        })
    end
    if isSaving and kind.directory then add(0, "", tr("card.new." .. what)) end
    for slot, name in ipairs(namesOf(kind)) do add(slot, name, shownName(what, name)) end
    for _ = 1, isSaving and 0 or manager.damagedSaves(kind.id) do
        table.insert(rows, { key = "card.damaged", help = "card.failed.damaged", enabled = function() end })
    end
    if #rows == 0 then return menu.tell("card.none." .. what) end

    menu.open {
        title = "card.kind." .. what,
        help = "card.pick." .. purpose,
        rows = rows,
        first = function(row) return row.isOwn end,
        width = style.right - style.left,
        studio = "none",
        overRace = menu.isOverRace(),
    }
end

-- ---- Profiles

local longestName = 12

-- With slot 0 a profile of this name keeps what it holds; another slot starts that profile afresh.
local function writeProfile(steps, name, slot, after)
    manager.initActionSaveUCC(0, kinds.profile.id, name, slot)
    steps.run("card.saving", function() succeeded("card.profile.saved", after) end)
end

local function slotOfProfile(name)
    for slot, each in ipairs(namesOf(kinds.profile)) do
        if each:lower() == name:lower() then return slot end
    end
end

-- `after` runs once it is saved, and `giveUp` if the player goes on without it.
function card.newProfile(after, giveUp)
    local proposal = game.playername()
    if proposal == "" and game.career_mode() then proposal = careerplayer.playerForename():sub(1, longestName) end
    menu.type("card.name", proposal, function(name)
        task(true, function(steps)
            steps.list(function()
                local slot = slotOfProfile(name)
                local function write()
                    if game.playername() == "" then game.playername(name) end
                    writeProfile(steps, name, slot or 0, after)
                end
                if slot then
                    menu.ask(saying("card.ask.replace", name), write)
                else
                    steps.reserve(kinds.profile, write)
                end
            end)
        end, giveUp)
    end, { longest = longestName })
end

-- Saves the loaded profile with the current options. `after` runs once they are saved or the player gives up.
function card.saveProfile(after)
    local name = manager.loadedProfileAliasName()
    task(true, function(steps)
        steps.list(function()
            local function write() writeProfile(steps, name, 0, after) end
            if not slotOfProfile(name) then return steps.reserve(kinds.profile, write) end
            if manager.isProfileOnCurrentCard() then
                write()
            else
                menu.ask(saying("card.ask.overwrite", name), write, after, function() end)
            end
        end)
    end, after)
end

local function withChosenProfile(purpose, act)
    task(false, function(steps)
        steps.list(function()
            pickSlot("profile", purpose, function(_, name) act(steps, name) end)
        end)
    end)
end

function card.loadProfile(after)
    withChosenProfile("load", function(steps, name)
        manager.initActionLoadUCC(0, kinds.profile.id, name)
        steps.run("card.loading", function() succeeded("card.loaded", after) end)
    end)
end

function card.deleteProfile()
    withChosenProfile("delete", function(steps, name)
        menu.ask(saying("card.ask.delete", name), function()
            manager.initActionDeleteUCC(kinds.profile.id, name)
            steps.run("card.deleting", function() succeeded("card.deleted") end)
        end)
    end)
end

local function withProfile(kind, isSaving, next, giveUp)
    if kind.directory or manager.isProfileLoaded() then return next() end
    local function proceed()
        menu.close()
        next()
    end
    menu.open {
        title = "main.profile",
        studio = "none",
        overRace = menu.isOverRace(),
        rows = {
            menu.with(menu.action("profile.new", function() card.newProfile(proceed) end),
                { shown = function() return isSaving end }),
            menu.action("profile.load", function() card.loadProfile(proceed) end),
            menu.action(isSaving and "card.unsaved" or "card.cancel", function()
                menu.close()
                call(giveUp)
            end),
        },
        draw = function()
            style.panel(style.sideLeft, style.top, style.sideWidth, 76)
            style.paragraph(tr("card.needprofile"), style.sideLeft + 12, style.top + 12, style.sideWidth - 24,
                style.small)
        end,
    }
end

-- ---- Everything else

-- The second save of a name gets a "(2)". Saves with a directory are numbered by the card itself.
local function numbered(what, slot, name)
    local isTaken = {}
    for other, each in pairs(card.saved(what)) do
        if other ~= slot then isTaken[each] = true end
    end
    local number, text = 1, name
    while isTaken[text] do
        number = number + 1
        text = ("%s (%d)"):format(name:sub(1, 26), number)
    end
    return text
end

-- `saved` runs as soon as saving has succeeded. `after` runs when the player has read so or goes on without saving; if
-- he turns back, neither runs.
function card.save(what, name, after, saved)
    local kind = kinds[what]
    local function write(steps, slot)
        if kind.mode then
            manager.initActionSaveGame(kind.mode, tostring(slot), numbered(what, slot, name))
        else
            local given = kind.directory and name .. " " or numbered(what, slot, name)
            manager.initActionSaveUCC(game.gamemode(), kind.id, given, slot)
        end
        steps.run("card.saving", function()
            succeeded("card.saved", after)
            call(saved)
        end)
    end
    local function choose(steps)
        pickSlot(what, "save", function(slot, old)
            local function go() write(steps, slot) end
            local function chooseAgain() choose(steps) end
            if old ~= "" then
                local ask = call(card.continues[what], old) and menu.offer or menu.ask
                ask(saying("card.ask.overwrite", shownName(what, old)), go, chooseAgain, chooseAgain)
            elseif kind.directory then
                steps.reserve(kind, go)
            else
                go()
            end
        end)
    end
    withProfile(kind, true, function()
        task(true, function(steps)
            steps.list(function() choose(steps) end)
        end, after)
    end, after)
end

local function read(steps, kind, slot, name, loaded)
    if kind.mode then
        manager.initActionLoadGame(kind.mode, tostring(slot))
    else
        manager.initActionLoadUCC(0, kind.id, name, slot)
    end
    steps.run("card.loading", function()
        print("card: loaded")
        call(loaded, name)
    end)
end

-- `loaded` runs only after a save was loaded. `into` is for a ghost: its slot in the running time attack.
function card.load(what, loaded, into)
    local kind = kinds[what]
    withProfile(kind, false, function()
        task(false, function(steps)
            steps.list(function()
                pickSlot(what, "load", function(slot, name) read(steps, kind, into or slot, name, loaded) end)
            end)
        end)
    end)
end

-- Loads one of `card.saved` without asking for a slot.
function card.resume(what, slot, loaded)
    task(false, function(steps) read(steps, kinds[what], slot, nil, loaded) end)
end

-- Starts the game that was loaded. The screens over its race note that it has begun.
function card.start()
    menu.awaitsLoadedGame(1)
    menu.showsSavedReplay(game.haveBufferedReplay() and 1)
    menu.stored("season loaded")(game.reloadgamemode() == game.mode_raceweekend_season and 1)
    menu.finish(game.reloadgamemode())
end

-- A season and a career share the championship's tables, so beginning either ends the one that is running. Asks first.
function card.replaceStandings(begin, refuse)
    if game.career_mode() then return menu.ask("career.ends", begin, refuse) end
    local isSeasonRunning = menu.stored("season round")() and not menu.stored("season over")()
        and menu.stored("season kind")() ~= game.mode_arcade_1p_season
    if isSeasonRunning then return menu.ask("career.endsseason", begin, refuse) end
    begin()
end

-- The name for a save of the game that is being played: circuit and driver.
function card.raceName()
    return game.trackinfo(game.track()).trackname .. ", " .. game.driverinfo(game.playerdriver()).surname
end
