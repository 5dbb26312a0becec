-- Answers the function that says why the memory card's last action failed, or nothing if it didn't.
local manager = memCardMgr

local failures = {
    { manager.queryActionFailedCardAbsent, "absent" },
    { manager.queryActionFailedCardRemoved, "removed" },
    { manager.queryActionFailedCardUnformatted, "unformatted" },
    { manager.queryActionFailedDataNotFound, "missing" },
    { manager.queryActionFailedDataCorrupted, "damaged" },
}

return function()
    if manager.queryActionSucceeded() == 1 then return end
    for _, known in ipairs(failures) do
        if known[1]() == 1 then return known[2] end
    end
    return "error"
end
