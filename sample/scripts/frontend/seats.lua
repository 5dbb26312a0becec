-- The drivers of several players, for screens that include setup.lua before this. No two players have the same driver.
seats = {}

-- Calls a function of `game` for one of the players.
function seats.ofPlayer(player, access, ...)
    game.playercurrent(player)
    local value = access(...)
    game.playercurrent(1)
    return value
end

function seats.driverOf(player) return seats.ofPlayer(player, game.playerdriver) end

local function seat(player, car)
    seats.ofPlayer(player, game.playerdriver, car.driver)
    seats.ofPlayer(player, game.playerteam, car.team)
end

-- Gives the player the next driver in this direction whom none of the first `players` has.
local function changeDriver(player, by, players)
    local cars, taken, at = setup.cars(), {}, 0
    for other = 1, players do taken[seats.driverOf(other)] = true end
    for number, car in ipairs(cars) do
        if car.driver == seats.driverOf(player) then at = number end
    end
    repeat at = (at - 1 + by) % #cars + 1 until not taken[cars[at].driver]
    seat(player, cars[at])
end

function seats.giveEachHisOwn(players)
    local taken = {}
    for player = 1, players do
        -- At first each player is in another team, so that the cars look different.
        if not world.drivers[seats.driverOf(player)] then seat(player, setup.cars()[2 * player - 1]) end
        if taken[seats.driverOf(player)] then changeDriver(player, 1, player) end
        taken[seats.driverOf(player)] = true
    end
end

function seats.row(player, players)
    return {
        player = player,
        text = style.tr("players.player", player),
        help = "players.player.help",
        value = function() return game.driverinfo(seats.driverOf(player)).initname end,
        change = function(by) changeDriver(player, by, players) end,
    }
end

-- Like setup.fillGrid, for several players.
function seats.fillGrid(players, place, areAlone)
    local drivers = {}
    for player = 1, players do drivers[player] = seats.driverOf(player) end
    game.playercount(players)
    setup.fillGrid(place, drivers, areAlone)
end

-- For a page's `update` and `leave`: the studio shows the car of the player under the cursor.
function seats.showCar() shared.team = seats.ofPlayer((menu.row() or {}).player or 1, game.playerteam) end
function seats.releaseCar() shared.team = nil end
