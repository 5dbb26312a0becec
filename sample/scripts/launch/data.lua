-- Loads the databases and lists all that scripts know of the world's teams, drivers and tracks.
j4exec.load_persistant_data()
for _, kind in ipairs { "team", "driver", "track" } do
    local info = game[kind .. "info"]
    for number = 1, info() do
        local record = info(number)
        for field, value in pairs(record) do
            if type(value) == "table" then value = table.concat(value, " ") end
            print(("%s %s %s: %s"):format(kind, record.name, field, tostring(value)))
        end
        collectgarbage()  -- the boot script's pool is small
    end
end
