#include "ai/racing_field.h"

#include "ai/traffic/ai_traffic_manager.h"

namespace corvanta {
namespace {

int endOfFirstBendOf(std::span<const BendRecord> sections) {
    const auto isBend = [](const BendRecord& section) {
        return section.speeds[BendRecord::firstSimulationSpeed] < BendRecord::flatOutSpeed;
    };
    const auto bend = std::ranges::find_if(sections, isBend);
    const auto straight = std::find_if_not(bend, sections.end(), isBend);
    return straight == sections.end() ? 0 : straight->own.start;
}

}  // namespace

RacingField::RacingField(RaceWorld& raceWorld)
    : DataComponent(&gridSpread, sizeof gridSpread),
      world(raceWorld),
      tuning(world.options.arcade == 1),
      lines(world.racingLine, *world.trackData.racingLines),
      endOfFirstBend(endOfFirstBendOf(lines.racing.sections)),
      physics(*g_PhysicsWorld) {}

void RacingField::AddDriver(CarLogic& car) {
    drivers.Add(ownedDrivers.emplace_back(std::make_unique<AIDriver>(*this, car)).get());
}

void RacingField::Observe() {
    for (int position = 0; position < drivers.size(); position++)
        positions[world.order[position]] = position;

    for (AIDriver* const driver : drivers) {
        driver->UpdatePosition();
        if (driver->IsOnTrack())
            driver->UpdateRaceState();
    }
    for (AIDriver* const driver : drivers) {
        if (driver->IsOnTrack())
            driver->ScanNearbyCars();
        driver->GapStage();
    }
    AITrafficManager(*this).UpdateBlocks();
}

void RacingField::Drive() {
    for (AIDriver* const driver : drivers)
        if (!driver->IsLocated())  // the pit-stop controller has put the car on another line
            driver->UpdatePosition();
    for (AIDriver* const driver : drivers)
        driver->Drive();
}

// When a car is put on the grid, all drivers who stand there measure the grid's spread again.
void RacingField::OnCarPlaced(CarLogic& car) {
    DriverOf(car).Reset();
    if (car.state.zone != Zone::Grid)
        return;
    gridSpread = {};
    for (AIDriver* const driver : drivers)
        if (driver->car.state.zone == Zone::Grid)
            driver->grid = {};
}

DriverList RacingField::InRaceOrder(TrafficSet set, const AIDriver& from, Direction direction) const {
    const auto placesAway = [&](const AIDriver& other) {
        const int places = (positions[other.car.Index()] - positions[from.car.Index()]) * direction;
        return places < 0 ? places + maxRaceCars : places;
    };
    DriverList list;
    for (const int index : set)
        if (&drivers[index] != &from)
            list.Add(&drivers[index]);
    list.Sort([&](const AIDriver& a, const AIDriver& b) { return placesAway(a) < placesAway(b); });
    return list;
}

bool RacingField::ArePlayersUnderWay() const {
    constexpr f32 walk = 3;  // m/s
    f32 slowest = platform::largest;
    for (const AIDriver* const driver : drivers)
        if (!driver->car.IsAutoDriven() && !driver->car.IsRaceOver())
            slowest = std::min(slowest, driver->car.Speed());
    return slowest > walk && slowest < platform::largest;
}

void RacingField::AfterLoad() {
    if (!AreSound({gridSpread.minimum, gridSpread.maximum}))
        gridSpread = {};
}

}  // namespace corvanta
