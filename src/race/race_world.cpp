#include "race/race_world.h"

#include <algorithm>
#include <cstdio>
#include <numeric>

#include "database/driver.h"
#include "database/team.h"
#include "database/track.h"
#include "physics/car/failures.h"
#include "race/loaded_values.h"
#include "race/pit/pit_stop_controller.h"
#include "world/component_registry.h"

namespace corvanta {
namespace {

// The AI can't cope with the other failures.
constexpr u32 failuresOfAICars = allFailures & ~(EngineStopped | brakeFailures | bearingFailures | punctures);

// The first of the least used records; null when there is none at all.
template <class Record, class Count>
const Record* leastUsed(const RecordCollection<Record>& records, Count uses) {
    const auto least =
        std::ranges::min_element(records, {}, [&](const auto& record) { return uses(record->name.hash()); });
    return least == records.end() ? nullptr : least->get();
}

// The record of a key. For an unknown key, one that no car and no entry of the options uses, if there is any.
template <class Record, class KeyOfCar>
const Record* findOrReplace(const RaceWorld& world, const RecordCollection<Record>& records, HString key,
                            HString ServerOptions::Entry::*keyOfEntry, KeyOfCar keyOfCar, const char* what) {
    if (const Record* const known = records.Find(key))
        return known;
    const std::span entries(world.options.drivers, world.options.carCount);
    const Record* const other = leastUsed(records, [&](HString candidate) {
        return std::ranges::count(world.cars, candidate, keyOfCar) +
               std::ranges::count(entries, candidate, keyOfEntry);
    });
    std::printf("Unknown %s %08x: %s takes the place\n", what, key.value, other ? other->name.text : "none");
    return other;
}

// Warns developers that the components have outgrown saved replays, before a player can't save his.
void checkSaveSize() {
    constexpr u32 roomInSavedReplay = 188'000;  // bytes; a saved game has more
    if (const u32 size = ComponentRegistry::instance().GetSaveSize(); size > roomInSavedReplay)
        std::printf("The race takes %u bytes, and a saved replay has room for %u\n", size, roomInSavedReplay);
}

}  // namespace

RaceWorld::RaceWorld(const Track& trackRecord, TrackData& loadedTrack, ModeHooks& owner,
                     ServerOptions& modeOptions)
    : DataComponent(static_cast<RaceWorldData*>(this), sizeof(RaceWorldData)),
      track(trackRecord),
      trackData(loadedTrack),
      racingLine(*loadedTrack.racingLine),
      mode(owner),
      options(modeOptions),
      strategy(track.name, options.raceDistance),
      fakeTimes(track.name),
      weather(track, options),
      pitLane(*this, track, trackData),
      furniture(trackData),
      ai(std::make_unique<AIField>()) {
    g_TrackData = &loadedTrack;
    g_RacingLine = &racingLine;
    CarLogic::RegisterTrackEventHandlers();
    state.lapTotal = options.laps;
    DataRegistry::Publish(StringRef(TrackState::name).hash(), &state, sizeof state);
}

RaceWorld::~RaceWorld() {
    ai.reset();
    ownedCars.clear();
    DataRegistry::Withdraw(StringRef(TrackState::name).hash());
    g_TrackData = nullptr;
    g_RacingLine = nullptr;
}

void RaceWorld::AddCallbackKinds() {
    ServerCallbackQueue& queue = mode.Callbacks();
    for (const auto* call : {&lightStepCall, &startRaceCall, &startSessionCall})
        queue.AddKind(
            *call, [this](i32) { return this; }, [](const RaceWorld*) { return 0; });
    for (const auto* call : {&CarLogic::answerPitRequestCall, &CarLogic::sendOutOfGarageCall,
                             &CarLogic::recoverIfStuckCall, &CarLogic::returnToGarageCall})
        queue.AddKind(
            *call, [this](i32 number) { return GetCar(number); },
            [](const CarLogic* car) { return car->state.carNumber; });
}

void RaceWorld::Setup(std::unique_ptr<AIField> drivers) {
    ai = std::move(drivers);
    for (ServerOptions::Entry& entry : std::span(options.drivers, options.carCount)) {
        const u32 flags = entry.playerDrives ? u32(CarLogic::PlayerCar) : 0;
        if (const CarLogic* const car = AddCar(entry.carName, entry.driver, entry.team, flags)) {
            // The code that shows the race reads the entries, and must find the same records.
            entry.driver = car->driverId;
            entry.team = car->team->name.hash();
        }
    }
    FitWeatherTyres(CarFilter::All);
    if (options.fuelUsage)
        SetCarsFuel(CarFilter::All, GetFuelForLaps(state.lapTotal + reserveLaps));
    checkSaveSize();
}

CarLogic* RaceWorld::AddCar(StringRef name, HString driverKey, HString teamKey, u32 flags) {
    if (cars.size() == maxRaceCars) {
        std::printf("The race has %d cars already: %s is left out\n", maxRaceCars, String(name).text);
        return nullptr;
    }
    const Driver* const driver = findOrReplace(
        *this, g_Drivers, driverKey, &ServerOptions::Entry::driver,
        [](const CarLogic* car) { return car->driverId; }, "driver");
    const Team* const team = findOrReplace(
        *this, g_Teams, teamKey, &ServerOptions::Entry::team,
        [](const CarLogic* car) { return car->team->name.hash(); }, "team");
    if (!driver || !team)
        return nullptr;

    CarLogic& car =
        *ownedCars.emplace_back(std::make_unique<CarLogic>(*this, name, driver->name.hash(), team, flags));
    cars.push_back(&car);
    order[car.Index()] = weekend.runningOrder[car.Index()] = i16(car.Index());
    state.carCount = i32(cars.size());
    ai->AddDriver(car);

    car.SetStrategy(DefaultStrategy());
    PlaceCarOnGridSlot(car, car.Index());
    UpdateRaceOrder();
    return &car;
}

void RaceWorld::Update() {
    weather.Update();
    for (CarLogic* car : cars)
        car->Track();
    timing.HandleCrossings();
    UpdateRaceOrder();

    for (CarLogic* car : cars)
        car->ChooseDriver();
    ai->Observe();
    for (CarLogic* car : cars)
        PitStopController::Update(*car);
    ai->Drive();

    for (CarLogic* car : cars) {
        car->Update();
        if (car->IsPresent())
            furniture.KnockOver(car->Position(), car->state.lineIndex);
    }
}

CarLogic* RaceWorld::GetCar(i32 number) const {
    return number >= 1 && number <= i32(cars.size()) ? cars[number - 1] : nullptr;
}

CarLogic* RaceWorld::FindCarByDriver(HString driver) const {
    const auto found = std::ranges::find(cars, driver, &CarLogic::driverId);
    return found == cars.end() ? nullptr : *found;
}

void RaceWorld::SetRuleFlags(CarFilter filter, u32 flags) {
    for (CarLogic* car : Cars(filter))
        car->SetRules(flags);
}

void RaceWorld::SetCarsAids(CarFilter filter, u32 flags) {
    for (CarLogic* car : Cars(filter)) {
        car->role.allowedFailures = car->IsPlayerCar() ? flags : flags & failuresOfAICars;
        car->dynamics.AllowFailures(car->role.allowedFailures);
    }
}

void RaceWorld::RefreshCarAids(CarFilter filter) {
    for (CarLogic* car : Cars(filter))
        car->dynamics.AllowFailures(car->role.allowedFailures & ~car->dynamics.telemetry.failures);
}

void RaceWorld::SetCarsAidLevel(CarFilter filter, f32 level) {
    for (CarLogic* car : Cars(filter))
        car->dynamics.SetFailureScale(level);
}

void RaceWorld::CheckLoadedState() {
    const i32 count = state.carCount = i32(cars.size());
    replaceOutside(state.lightPhase, TrackState::noLights, TrackState::lightsOut, TrackState::noLights);
    replaceOutside(state.lapTotal, 0, mostLaps, options.laps);
    replaceOutside(state.phase, RacePhase::NotStarted, RacePhase::Over, RacePhase::NotStarted);
    replaceOutside(state.startState, StartState::None, StartState::ModeEnded, StartState::None);
    replaceOutside(state.leaderCar, 1, count, -1);
    replaceOutside(state.fastestLapCar, 1, count, -1);
    replaceNonFinite(state.referenceLap);
    for (f32* time :
         {&state.fastestLapTime, &phaseTime, &raceStartTime, &openingEnd, &sessionStart, &sessionTime})
        replaceNonFinite(*time);
    replaceOutside(sessionKind, SessionKind::Race, SessionKind::FlyingLaps, SessionKind::Race);
    replaceOutside(weekend.runsStarted, 0, count, 0);
    replaceOutside(weekend.playerRunIndex, 0, count - 1, 0);
    replaceNonFinite(weekend.playerRunStart);
    replaceNonFinite(hotseat.stint);
    replaceOutside(hotseat.turnPlayer, 0, ServerOptions::maxPlayers, 0);
    replaceNonFinite(hotseat.changeTime, platform::largest);

    const auto indices = std::views::iota(0, count);
    for (const std::span list : {std::span(order).first(count), std::span(weekend.runningOrder).first(count)})
        if (!std::ranges::is_permutation(list, indices))
            std::iota(list.begin(), list.end(), i16(0));
    for (CarLogic* car : cars)
        car->CheckLoadedState();
}

}  // namespace corvanta
