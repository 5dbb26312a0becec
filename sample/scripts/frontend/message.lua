-- include: card rules desk
-- The message in `shared.message`: a fax on paper, or an e-mail on a screen.
local tr = style.tr
local player, mail = careerplayer, communications

local left, width, top, height = 72, 368, style.top - 4, 308
local textLeft, textWidth = left + 20, width - 40
local looks = {
    [mail.cFax] = {
        ground = style.colour("F1EDE0"), ink = style.colour("22252B"), faint = style.colour("6C6A63"),
        rule = style.colour("22252B", 0.35),
    },
    [mail.cEmail] = { ground = style.colour("0A1424"), ink = style.white, faint = style.grey, rule = style.line },
}
local bezel, titleBar, titleEnd = style.colour("3A465C"), style.colour("2456A8"), style.colour("17346B")

local message, body, text

-- ---- Texts: for each subject the variant of its text, and what fills it

local function circuit() return game.trackinfo(body[mail.cTrack] + 1).trackname end
local function sessionDay() return desk.dayText(desk.parseDate(body[mail.cSessionDate])) end
local function sender() return desk.teamName(message.sender) end
local function seat() return desk.seatName(body[mail.cPosition]):lower() end

local function seasonText(key)
    local season = player.seasonSummary(body[mail.cMessage]) or {}
    local place = season[player.cCSPosition] or 0
    if (season[player.cHighestRaceFinish] or 21) > 20 then return tr(key .. ".none") end
    return tr(key, place, season[player.cTotalWCSPoints])
end

local function invitationText(number)
    local variant, kind = rules.textAndFigure(number)
    local task = rules.tests[kind] and " " .. desk.taskText(rules.tests[kind]) or ""
    return tr("letter.test." .. variant, circuit(), sessionDay()) .. task
end

local function answerText(number)
    local variant, target = rules.textAndFigure(number)
    if target == 0 then return tr("letter.result.absent", sessionDay()) end
    if variant == rules.testWithoutTime then return tr("letter.result.3", sessionDay(), style.time(target)) end
    return tr("letter.result." .. variant, sessionDay(), style.time(body[mail.cTime]), style.time(target))
end

local texts = {
    [mail.cInfoTakeTest] = invitationText,
    [mail.cInfoBeginCS] = function() return tr("letter.begin", circuit(), sessionDay()) end,
    [mail.cInfoPracticeResults] = answerText,
    [mail.cInfoPraise] = function(place) return tr("letter.praise", place, sender()) end,
    [mail.cInfoWarning] = function(variant) return tr("letter.warning." .. variant, sender()) end,
    [mail.cInfoPromotion] = function() return tr("letter.promotion", seat(), sender()) end,
    [mail.cInfoJobContract] = function()
        local key = body[mail.cValid] == 1 and "letter.offer" or "letter.expired"
        return tr(key, sender(), desk.dayText(desk.parseDate(body[mail.cContractStartDate])))
    end,
    [mail.cInfoFired] = function() return tr("letter.fired", sender()) end,
    [mail.cInfoContractBeginning] = function() return tr("letter.welcome", sender(), seat()) end,
    [mail.cInfoContractRenewal] = function(races) return tr("letter.renewal", sender(), races) end,
    [mail.cInfoContractTermination] = function() return tr("letter.termination", sender()) end,
    [mail.cInfoEndSeason] = function() return seasonText("letter.season") end,
    [mail.cInfoEndCareer] = function()
        local history = player.playerHistory()
        return tr("letter.career", history[player.cNumRaces], history[player.cTotalWins],
            history[player.cTotalWCSPoints])
    end,
}

local function open()
    message = shared.message
    body = mail.commBody(message.index, message.format)
    text = texts[message.subject] and texts[message.subject](body[mail.cMessage]) or ""
end

-- ---- Signing

local function isContract() return message.subject == mail.cInfoJobContract end

local function sign()
    local question = mail.numContractsPending() > 1 and "letter.sign.others" or "letter.sign.ask"
    menu.ask(function() return tr(question, sender()) end, function()
        desk.isSaved(false)
        rules.sign(message.index)
        menu.go("hub")
    end)
end

local page = { node = "message", studio = "none", y = top + height + 8, height = style.rowHeight }

function page.title() return tr(message.format == mail.cFax and "letter.fax" or "letter.email") end

function page.enter()
    open()
    local isOpen = isContract() and body[mail.cValid] == 1
    page.rows = isOpen and { menu.action("letter.sign", sign), menu.action("letter.later", menu.back) }
        or { menu.action("letter.close", menu.back) }
    page.columns, page.width = #page.rows, width / 2 * #page.rows
    page.x = (style.size - page.width) / 2
end

-- ---- Drawing

local function drawPaper(look)
    style.box(left + 4, top + 5, width, height, style.panelDark)
    style.box(left, top, width, height, look.ground)
    for hole = top + 14, top + height - 10, 20 do
        style.box(left + 5, hole, 4, 5, style.night)
        style.box(left + width - 9, hole, 4, 5, style.night)
    end
    style.text(style.capitals(sender()), textLeft, top + 12, style.strong, look.ink)
    if world.teams[message.sender] then style.teamColours(message.sender, textLeft + textWidth - 17, top + 12, 16) end
    style.box(textLeft, top + 34, textWidth, 2, look.ink)
end

local function drawScreen(look)
    style.panel(left - 6, top - 2, width + 12, height + 6, bezel)
    style.box(left, top + 5, width, height - 8, look.ground)
    style.box(left, top + 5, width, 24, titleBar, titleEnd)
    style.text(tr("subject." .. message.subject), textLeft, top + 8, style.plain)
    for button, shade in ipairs { style.red, style.yellow, style.green } do
        style.box(left + width - 6 - 12 * button, top + 12, 7, 9, shade)
    end
end

-- `fields` has keys and values in turn; their columns begin at x and `valueX`.
local function drawFields(fields, x, valueX, y, look)
    for i = 1, #fields, 2 do
        style.text(tr(fields[i]), x, y, style.small, look.faint)
        style.text(fields[i + 1], valueX, y, style.small, look.ink)
        y = y + 16
    end
    return y
end

-- The contract's terms at the left, the team's at the right.
local function drawTerms(y, look)
    local kind, middle = body[mail.cContract], textLeft + 174
    local team = career.teamInfo(message.sender)
    local objectives = rules.objectives(team)
    style.box(textLeft, y, textWidth, 1, look.rule)
    drawFields({
        "letter.rank", tr("letter.rankof", team.ranking),
        "myteam.target", desk.placeText(objectives.positionobj),
        "myteam.worst", desk.worstPlaceText(objectives),
        "team.power", "",
    }, middle, middle + 98, y + 5, look)
    style.bar(middle + 98, y + 56, 56, (world.teams[team.name].power - 0.9) * 10, look.ink, look.rule)
    y = drawFields({
        "contract.seat", desk.seatName(body[mail.cPosition]),
        "contract.kind", tr("contract.kind." .. kind),
        "contract.length", desk.contractText(kind, body[mail.cLength]),
        "contract.from", desk.dayText(desk.parseDate(body[mail.cContractStartDate])),
    }, textLeft, textLeft + 60, y + 5, look)
    style.box(textLeft, y + 3, textWidth, 1, look.rule)
    return style.paragraph(tr("letter.kind." .. kind), textLeft, y + 8, textWidth, style.small, look.faint)
end

function page.under()
    local look = looks[message.format]
    if message.format == mail.cFax then drawPaper(look) else drawScreen(look) end
    local y = drawFields({
        "letter.from", sender(), "letter.date", desk.dateText(message.date),
        "letter.subject", tr("subject." .. message.subject),
    }, textLeft, textLeft + 60, top + 42, look)
    style.box(textLeft, y + 4, textWidth, 1, look.rule)

    local face = isContract() and style.small or style.plain
    style.text(tr("letter.dear", player.playerForename()), textLeft, y + 12, face, look.ink)
    y = style.paragraph(text, textLeft, y + 18 + face.height, textWidth, face, look.ink)
    if isContract() then y = drawTerms(y + 6, look) end
    local signature = tr(world.teams[message.sender] and "letter.principal" or "letter.secretary")
    style.text(signature, textLeft + textWidth, math.max(y + 6, top + height - 28), style.small, look.faint, "right")
end

menu.screen(page)
