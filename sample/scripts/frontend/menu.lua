-- How all menus behave. A screen's script calls `menu.screen(page)` once; this file has the functions that the
-- screen's definition names. A page is a table of which every field may be left out:
--
--   node       the screen's node, so that others can lead back to it
--   title      a key, or a function that returns the text. Without one there is no title, help or prompt
--   rows       a list of rows, or a function that makes it whenever the page opens
--   first      a function that returns whether the cursor begins on a row
--   back       a node or a function for triangle; false for none. Without it triangle leads back to where the player
--              came from
--   enter, focus, leave, update(seconds), move(row)    called when that happens
--   under(), draw(row)    draw below and over the list; `row` is the one under the cursor
--   press(button)         gets each press first, and returns true when it has dealt with it
--   prompts    as for style.prompts, or a function that returns them; otherwise they follow from the row
--   help       a key or a function, for rows without their own
--   x, y, width, height, rowHeight, columns    of the list, which is a grid if it has columns
--   studio     where the car stands (see backdrop.lua), "side" by default
--   overRace   the page darkens the race and brings its own bars; `veil()` draws something else below them
--
-- A row has `key` or `text`; its line of help is the text of its key with ".help", or `help`. It may have `value()`,
-- `share()` for a bar, `choose()`, `change(by)`, `icon(x, y, isCurrent)`, `ticked()`, `shown()` and `enabled()`. The
-- functions below make the usual rows. An `access` is a function that returns a value, or sets it when given one.
menu = {}

-- What the screens of all graphs know of each other.
_G.shared = shared or { cameFrom = {} }

local tr = style.tr
local repeatDelay, repeatInterval = 0.4, 0.12  -- s
local stickThreshold = 0.55
local slideRate = 22                           -- per second, towards the row under the cursor

local pages = {}  -- the screen's own page, and those on top of it
local held, repeatsAt
local lastUpdate, lastInput = 0, 0
local entrance = 1  -- 0 to 1, while the rows slide in

local function top() return pages[#pages] end

local function call(action, ...)
    if action then return action(...) end
end

local function textOf(keyOrFunction)
    if type(keyOrFunction) == "function" then return keyOrFunction() end
    return keyOrFunction and tr(keyOrFunction)
end

-- ---- Rows

-- Adds fields to a row: menu.with(menu.link("main.online", "logon"), { shown = game.net_available })
function menu.with(row, fields)
    for name, value in pairs(fields) do row[name] = value end
    return row
end

-- The access to a number or a text that outlasts the graph. It returns `first` until it is set, and after false.
function menu.stored(name, first)
    return function(value)
        if value == nil then
            local text = globalDataStore.getString(name) or ""
            local number = tonumber(text)
            return tostring(number) == text and number or text ~= "" and text or first  -- "007" is a name
        end
        globalDataStore.addString(name, value and tostring(value) or "")
    end
end

function menu.action(key, action) return { key = key, choose = action } end

function menu.link(key, node, value) return { key = key, value = value, choose = function() menu.go(node) end } end

-- `options` has values and the keys of their texts in turn: { game.sunny, "weather.sunny", game.overcast, ... }
function menu.choice(key, access, options)
    local function place()
        for i = 1, #options, 2 do
            if options[i] == access() then return i end
        end
        return 1
    end
    return {
        key = key,
        value = function() return textOf(options[place() + 1]) end,
        change = function(by) access(options[(place() - 1 + 2 * by) % #options + 1]) end,
    }
end

function menu.toggle(key, access) return menu.choice(key, access, { false, "choice.off", true, "choice.on" }) end

-- The number wraps round. `format` is for string.format.
function menu.number(key, access, least, most, step, format)
    return {
        key = key,
        value = function() return (format or "%d"):format(access()) end,
        change = function(by)
            local value = access() + by * (step or 1)
            access(value > most + 1e-4 and least or value < least - 1e-4 and most or value)
        end,
    }
end

-- A bar of ten steps, from 0 to 1 by default. It refuses to go beyond its ends.
function menu.slider(key, access, least, most)
    least, most = least or 0, most or 1
    local function share() return (access() - least) / (most - least) end
    return {
        key = key,
        share = share,
        change = function(by)
            local step = math.floor(share() * 10 + 0.5) + by
            if step < 0 or step > 10 then return false end
            access(least + (most - least) * step / 10)
        end,
    }
end

-- A text that is typed. `limits` as for menu.type.
function menu.text(key, access, limits)
    return {
        key = key,
        value = function() return access() == "" and "-" or access() end,
        choose = function() menu.type(key, access(), access, limits) end,
    }
end

local function isEnabled(row) return not row.enabled or row.enabled() end

-- ---- Pages

local function visibleLines(page) return math.floor(page.height / page.rowHeight) end
local function lineOf(page, index) return math.floor((index - 1) / page.columns) end

local function moveTo(page, index)
    local line = lineOf(page, index)
    page.cursor = index
    page.scroll = math.max(math.min(page.scroll, line), line - visibleLines(page) + 1)
    if page.list[index] then call(page.move, page.list[index]) end
end

local function listRows(page)
    page.list = {}
    for _, row in ipairs(type(page.rows) == "function" and page.rows() or page.rows or {}) do
        if not row.shown or row.shown() then table.insert(page.list, row) end
    end
end

local function openPage(page, keepsCursor)
    page.x, page.y, page.width = page.x or style.left, page.y or style.top, page.width or style.listWidth
    page.height = page.height or style.bottom - page.y
    page.rowHeight, page.columns = page.rowHeight or style.rowHeight, page.columns or 1
    call(page.enter)
    listRows(page)

    local index = keepsCursor and page.cursor and math.max(math.min(page.cursor, #page.list), 1)
    for i, row in ipairs(page.list) do
        if not index and call(page.first, row) then index = i end
    end
    page.scroll, page.cursorY = keepsCursor and page.scroll or 0, nil
    moveTo(page, index or 1)
end

function menu.screen(page) pages = { page } end

function menu.row() return top().list[top().cursor] end

-- Makes the rows of the page on top anew. The cursor goes back to where it began unless `keepsCursor` is set.
function menu.refresh(keepsCursor) openPage(top(), keepsCursor) end

-- Opens another page of the same screen, until triangle or menu.close closes it.
function menu.open(page)
    table.insert(pages, page)
    openPage(page)
    held, entrance = nil, page.isDialog and 1 or 0
end

function menu.close()
    if #pages == 1 then return end
    local closed = table.remove(pages)
    call(closed.leave)
    held, entrance = nil, closed.isDialog and 1 or 0
end

-- Goes to another node of the graph. Of two calls in one frame only the first counts.
local isLeaving, isFinishing = false, false
function menu.go(node, isWayBack)
    if isLeaving or graph.transition() then return end
    isLeaving, shared.isWayBack = true, isWayBack
    if not isWayBack then shared.cameFrom[node] = pages[1].node end
    graph.outcome(node)
end

function menu.back()
    local page = top()
    if type(page.back) == "function" then return page.back() end
    if #pages > 1 then return menu.close() end
    menu.go(page.back or shared.cameFrom[page.node] or "main", true)
end

-- Ends the graph. The boot script then starts a game of this kind, if one is given.
function menu.finish(kind)
    if isLeaving or graph.transition() then return end
    if kind then game.gamemode(kind) end
    isLeaving, isFinishing, shared.isWayBack = true, true, nil
    graph.outcome("__finish")
end

-- Set from when a loaded game is started until the screens over it have seen it run.
menu.awaitsLoadedGame = menu.stored("awaits loaded game")

-- Set while the game is a replay from the memory card.
menu.showsSavedReplay = menu.stored("shows saved replay")

-- Set from the end of a time attack with new records until its menu has offered to save them.
menu.hasUnsavedTopTen = menu.stored("unsaved top ten")

function menu.isOverRace() return pages[1].overRace end

function menu.idleSeconds() return os.clock() - lastInput end

-- ---- Dialogs

-- A box over the page with a text and rows; choosing any row closes it. Without rows it shows that something is going
-- on, and stays until menu.close. `text` is a key or a function. Returns the dialog's page, which may get more fields.
function menu.dialog(text, rows, back)
    local width, margin = 300, 20
    local left = (style.size - width) / 2
    local textHeight = #style.lines(textOf(text), width - 2 * margin, style.plain) * (style.plain.height + 2)
    local height = textHeight + math.max(#rows, 1) * style.rowHeight + 3 * margin
    local y = math.floor((style.size - height) / 2)
    local page = {
        isDialog = true, rows = rows, back = back or false,
        x = left + margin, y = y + textHeight + 2 * margin, width = width - 2 * margin,
    }
    function page.under()
        style.darken(0.7)
        style.panel(left, y, width, height, style.night)
        style.panel(left, y, width, height)
        style.box(left + 8, y, width - 8, 2, style.orange, style.amber)
        style.paragraph(textOf(text), page.x, y + margin, page.width, style.plain, style.white, "centre")
        if #rows == 0 then style.busy(style.size / 2 - 28, page.y + 8) end
    end
    menu.open(page)
    return page
end

function menu.tell(text, after)
    return menu.dialog(text, { menu.action("choice.ok", function() call(after) end) })
end

local function question(text, rows, back)
    return menu.dialog(text, rows, function()
        menu.close()
        call(back)
    end)
end

local function answer(key, action) return menu.action(key, function() call(action) end) end

-- A question before something is lost: the cursor begins on "No". Triangle also means "No", unless `back` is given.
function menu.ask(text, yes, no, back)
    return question(text, { answer("choice.no", no), answer("choice.yes", yes) }, back or no)
end

-- A question before something is kept: the cursor begins on "Yes". Triangle is neither answer: the player stays where
-- he was.
function menu.offer(text, yes, no, back)
    return question(text, { answer("choice.yes", yes), answer("choice.no", no) }, back)
end

local keyboardButtons = {
    up = "onPadUp", down = "onPadDown", left = "onPadLeft", right = "onPadRight", cross = "onPadOK",
    square = "onPadSquare", triangle = "onPadCancel", l1 = "onL1", r1 = "onR1", start = "confirmString",
}

-- The keyboard on the screen. `done` gets the text unless the player cancels. `limits` may have `shortest`, `longest`
-- and `illegal` characters, `secret` to show dots, and the key of another `help`.
function menu.type(titleKey, text, done, limits)
    limits = limits or {}
    local keys = vKeyboardMgr
    keys.onActivate()
    keys.setTitle(tr(titleKey))
    keys.setIllegalCharList(limits.illegal or "")
    keys.setMinLength(limits.shortest or 1)
    keys.setMaxLength(limits.longest or 15)
    keys.setSecret(limits.secret or false)
    keys.setString(text)
    menu.open {
        isDialog = true,
        help = limits.help or "keyboard.help",
        prompts = { "cross", "prompt.type", "square", "prompt.delete", "start", "prompt.done", "triangle",
            "prompt.cancel" },
        press = function(button)
            if keyboardButtons[button] then
                sfx.play(keys[keyboardButtons[button]]() == false and sfx.invalid or sfx.move)
            end
            return true
        end,
        type = function(character)
            keys.onKeyDown(character)
            sfx.play(sfx.move)
        end,
        update = function()
            keys.onUpdate()
            local isConfirmed = keys.havePressedConfirm()
            if not isConfirmed and not keys.havePressedCancel() then return end
            sfx.play(isConfirmed and sfx.accept or sfx.cancel)
            menu.close()
            local typed = keys.getFinalString()
            if isConfirmed then done(limits.secret and typed or typed:match("^%s*(.-)%s*$")) end
        end,
        draw = function()
            style.darken(0.75)
            keys.onRender()
        end,
    }
end

-- ---- Input

local function step(page, by)
    if #page.list < 2 then return end
    moveTo(page, (page.cursor - 1 + by) % #page.list + 1)
    sfx.play(sfx.move)
end

local function change(row, by)
    sfx.play(isEnabled(row) and row.change(by) ~= false and sfx.select or sfx.invalid)
end

local function choose(page, row)
    if not row.choose and row.change and not row.share then return change(row, 1) end
    if not row.choose or not isEnabled(row) then return sfx.play(sfx.invalid) end
    if page.isDialog then menu.close() end
    sfx.play(row.choose() == false and sfx.invalid or sfx.accept)
end

local sideways, vertical = { left = -1, right = 1 }, { up = -1, down = 1 }

local function press(button)
    local page = top()
    lastInput = os.clock()
    if isLeaving or call(page.press, button) then return end
    local row = page.list[page.cursor]
    if button == "triangle" then
        sfx.play(page.back == false and sfx.invalid or sfx.back)
        if page.back ~= false then menu.back() end
    elseif not row then
        return
    elseif vertical[button] then
        step(page, vertical[button] * page.columns)
    elseif sideways[button] and page.columns > 1 then
        step(page, sideways[button])
    elseif sideways[button] and row.change then
        change(row, sideways[button])
    elseif button == "cross" or button == "start" then
        choose(page, row)
    end
end

local function hold(direction, isDown)
    if isDown then
        held, repeatsAt = direction, os.clock() + repeatDelay
        press(direction)
    elseif held == direction then
        held = nil
    end
end

local function direction(name) return function(value) hold(name, value ~= 0) end end

local function button(name)
    return function(value)
        if value ~= 0 then press(name) end
    end
end

local function stick(negative, positive)
    local pointing
    return function(value)
        local now = value < -stickThreshold and negative or value > stickThreshold and positive or nil
        if now == pointing then return end
        hold(now or pointing, now ~= nil)
        pointing = now
    end
end

onUp, onDown, onLeft, onRight = direction("up"), direction("down"), direction("left"), direction("right")
onCross, onTriangle, onSquare, onCircle = button("cross"), button("triangle"), button("square"), button("circle")
onStart, onSelect, onL1, onR1 = button("start"), button("select"), button("l1"), button("r1")
onStickX, onStickY = stick("left", "right"), stick("up", "down")

-- A keyboard that is switched to typing repeats by itself.
local buttonsOfCharacters = { [10] = "cross", [27] = "triangle", [32] = "cross", [120] = "cross" }
local buttonsOfKeys = { [79] = "right", [80] = "left", [81] = "down", [82] = "up" }

function onCharacter(character)
    if top().type then return top().type(character) end
    if buttonsOfCharacters[character] then press(buttonsOfCharacters[character]) end
end

function onKey(code)
    if buttonsOfKeys[code] then press(buttonsOfKeys[code]) end
end

-- ---- Drawing

local onCursorFaint = style.colour("0E1726", 0.25)

local function drawValue(row, right, y, shade, isCurrent)
    local signShade = isCurrent and style.night or style.dim
    if row.share then
        style.bar(right - 80, y + 4, 80, row.share(), isCurrent and style.night, isCurrent and onCursorFaint)
        return 84
    end
    if row.ticked and row.ticked() then
        style.tick(right - 14, y + 1, isCurrent and style.night or style.green)
        return 18
    end
    if not row.value then return 0 end

    local text = row.value()
    local width = style.width(text, style.plain)
    style.text(text, right - 12, y, style.plain, shade, "right")
    if row.change then style.arrow("left", right - width - 25, y + 3, signShade) end
    if row.change or row.choose then style.arrow("right", right - 7, y + 3, signShade) end
    return width + (row.change and 29 or 18)
end

local function drawRow(row, x, y, width, height, isCurrent)
    local textY, enabled = y + math.floor((height - style.strong.height) / 2), isEnabled(row)
    local left, right = x + 12, x + width - 10
    if row.icon then
        row.icon(left, textY + 3, isCurrent)
        left = left + 24
    end
    local valueShade = isCurrent and style.night or enabled and style.amber or style.dim
    local room = right - left - drawValue(row, right, textY, valueShade, isCurrent)
    local shade = isCurrent and style.night or enabled and style.white or style.dim
    style.text(style.capitals(row.text or tr(row.key)), left, textY, style.strong, shade, "left", room)
end

local function cellOf(page, index)
    local width = math.floor(page.width / page.columns)
    return page.x + (index - 1) % page.columns * width,
        page.y + (lineOf(page, index) - page.scroll) * page.rowHeight, width, page.rowHeight - 2
end

local function drawList(page)
    local first = page.scroll * page.columns + 1
    local last = math.min(#page.list, first + visibleLines(page) * page.columns - 1)
    local function slid(index)  -- later rows arrive later
        return page == top() and -math.floor((1 - entrance) ^ 2 * (12 + 5 * (index - first))) or 0
    end
    for index = first, last do
        local x, y, width, height = cellOf(page, index)
        style.slab(x + slid(index), y, width, height, style.rowBlue, style.panelBlue)
    end
    local x, y, width, height = cellOf(page, page.cursor)
    local cursorY = math.floor((page.cursorY or y) + 0.5)
    style.cursor(x + slid(page.cursor), cursorY, width, height)
    for index = first, last do
        local rowX, rowY = cellOf(page, index)
        local isCovered = rowX == x and math.abs(rowY - cursorY) <= height / 2
        drawRow(page.list[index], rowX + slid(index), rowY, width, height, isCovered)
    end

    local middle = page.x + page.width / 2 - 6
    if first > 1 then style.arrow("up", middle, page.y - 10, style.grey) end
    if last < #page.list then
        style.arrow("down", middle, page.y + visibleLines(page) * page.rowHeight - 1, style.grey)
    end
end

local function promptsOf(page, row)
    if page.prompts then return type(page.prompts) == "function" and page.prompts() or page.prompts end
    local prompts = {}
    local function add(name, key) prompts[#prompts + 1], prompts[#prompts + 2] = name, key end
    if row and row.choose and isEnabled(row) then add("cross", "prompt.select") end
    if row and row.change then add("sideways", "prompt.change") end
    if page.back ~= false then add("triangle", "prompt.back") end
    return prompts
end

local function helpOf(page, row)
    local ownKey = row and row.key and row.key .. ".help"
    return textOf(row and row.help or ownKey and style.hasText(ownKey) and ownKey or page.help)
end

local function drawPage(page)
    local row = page.list[page.cursor]
    call(page.under)
    if row then drawList(page) end
    call(page.draw, row)
end

-- The highest page that isn't a dialog: the pages below it are hidden.
local function basePage()
    local index = #pages
    while pages[index].isDialog do index = index - 1 end
    return pages[index], index
end

-- ---- The screen's events

screen = {}
local isEntering = false
local isShown = false  -- false while a transition still shows only the other screen

function screen:activate()
    for index = #pages, 2, -1 do pages[index] = nil end
    isLeaving, isFinishing, held, lastUpdate = false, false, nil, os.clock()
    openPage(pages[1], shared.isWayBack)
end

function screen:focus()
    lastInput = os.clock()
    call(pages[1].focus)
end

function screen:deactivate() call(pages[1].leave) end

function screen:update()
    local now = os.clock()
    local seconds = math.min(now - lastUpdate, 0.1)
    lastUpdate = now
    if not graph.is_top() or graph.transition() then held = nil end
    if held and now >= repeatsAt then
        repeatsAt = math.max(repeatsAt + repeatInterval, now)
        press(held)
    end

    local page = top()
    local _, y = cellOf(page, page.cursor)
    page.cursorY = y + ((page.cursorY or y) - y) * math.exp(-slideRate * seconds)
    if isShown then entrance = math.min(entrance + 5 * seconds, 1) end
    if pages[1].node and not isLeaving then shared.studio = basePage().studio or "side" end
    call(page.update, seconds)
end

-- `menu.ground` fills what would otherwise be empty. It fades only when the graph ends, not from screen to screen.
local function drawGround()
    local fade = draw.alphafade()
    draw.alphafade(isFinishing and fade or 1)
    menu.ground()
    draw.alphafade(fade)
end

function screen:render()
    if pages[1].title and not graph.is_top() then return end  -- the graph on top takes its place
    draw.alphablend(draw.alphablend_src_minus_dst)
    if menu.ground and not isEntering then drawGround() end
    if not isShown then return end
    local base, first = basePage()
    if base.overRace then
        if base.veil then base.veil() else style.darken(0.62) end
        style.frame()
    end
    if base.title then style.title(textOf(base.title)) end
    for index = first, #pages do drawPage(pages[index]) end

    local page = top()
    if base.title then
        local row = page.list[page.cursor]
        style.help(helpOf(page, row) or "")
        style.prompts(promptsOf(page, row))
    end
end

-- The screen that leaves has nearly gone when the next begins to show.
local function fadeTo(opacity)
    isShown = opacity > 0
    draw.alphafade(opacity)
end

function fadeIn(time, duration)
    if time == 0 then entrance = 0 end
    isEntering = time < duration
    fadeTo((time / duration - 0.3) / 0.7)
end

function fadeOut(time, duration) fadeTo(1 - time / duration / (pages[1].node and 0.5 or 1)) end
