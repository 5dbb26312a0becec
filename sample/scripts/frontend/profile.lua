-- include: card setup
-- The player's profile on the memory card.
local tr = style.tr

local function drawProfile()
    local x, y, width = style.left, style.bottom - 66, style.listWidth
    local isLoaded = memCardMgr.isProfileLoaded()
    style.panel(x, y, width, 64)
    style.text(tr("profile.current"), x + 12, y + 12, style.small, style.grey, "left", width - 24)
    style.text(style.capitals(isLoaded and memCardMgr.loadedProfileAliasName() or tr("profile.none")), x + 12, y + 32,
        style.strong, isLoaded and style.white or style.dim, "left", width - 24)
    setup.drawDriver()
end

menu.screen {
    node = "profile",
    title = "main.profile",
    back = function() graph.finish() end,
    rows = {
        menu.action("profile.new", card.newProfile),
        menu.action("profile.load", card.loadProfile),
        menu.with(menu.action("profile.save", card.saveProfile), { enabled = memCardMgr.isProfileLoaded }),
        menu.action("profile.delete", card.deleteProfile),
        menu.link("profile.saves", "saves"),
    },
    draw = drawProfile,
}
