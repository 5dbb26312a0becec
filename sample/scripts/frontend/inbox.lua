-- include: card rules desk
-- All e-mails and faxes, the newest first.
local tr = style.tr
local mail = communications

-- A sheet for a fax and a screen for an e-mail, lit until it is read.
local function drawSign(message, x, y)
    local shade = message.isRead and style.dim or style.white
    if message.format == mail.cFax then
        style.box(x + 3, y - 1, 10, 15, shade)
        for line = 0, 2 do style.box(x + 5, y + 3 + 3 * line, 6, 1, style.night) end
    else
        style.box(x, y, 16, 11, shade)
        style.box(x + 2, y + 2, 12, 7, style.night)
        style.box(x + 4, y + 12, 8, 2, shade)
    end
end

local function rowOf(message)
    return {
        text = tr("subject." .. message.subject),
        help = function()
            local kind = tr(message.format == mail.cFax and "letter.fax" or "letter.email")
            local text = tr(message.isRead and "inbox.read" or "inbox.unread", kind, desk.dateText(message.date))
            if message.subject ~= mail.cInfoJobContract then return text end
            return text .. " " .. tr("inbox.rank", career.teamInfo(message.sender).ranking)
        end,
        icon = function(x, y) drawSign(message, x, y) end,
        value = function() return desk.teamName(message.sender) .. ", " .. message.date:match("%d+/%d+") end,
        choose = function() desk.read(message) end,
    }
end

menu.screen {
    node = "inbox",
    title = "hub.inbox",
    back = "hub",
    studio = "none",
    width = style.right - style.left,
    height = 12 * style.rowHeight,
    help = "inbox.empty",
    rows = function()
        local rows = {}
        for number, message in ipairs(desk.messages()) do rows[number] = rowOf(message) end
        return rows
    end,
}
