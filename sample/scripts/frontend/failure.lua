-- Returns two functions: the first says why the memory card's last action failed, or nothing if it didn't; the second,
-- for launch scripts, carries out an action while frames go on, and returns the same.
local manager = memCardMgr

local failures = {
    { manager.queryActionFailedCardAbsent, "absent" },
    { manager.queryActionFailedCardRemoved, "removed" },
    { manager.queryActionFailedCardUnformatted, "unformatted" },
    { manager.queryActionFailedDataNotFound, "missing" },
    { manager.queryActionFailedDataCorrupted, "damaged" },
}

local function failure()
    if manager.queryActionSucceeded() == 1 then return end
    for _, known in ipairs(failures) do
        if known[1]() == 1 then return known[2] end
    end
    return "error"
end

local function perform(init, ...)
    init(...)
    manager.executeInitialisedAction()
    while manager.queryActionHasFinished() == 0 do j4frontend.end_frame() end
    return failure()
end

return failure, perform
