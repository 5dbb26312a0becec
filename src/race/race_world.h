#pragma once

#include <algorithm>
#include <memory>
#include <ranges>
#include <span>
#include <vector>

#include "database/race_strategy.h"
#include "physics/parameters/fake_times.h"
#include "race/ai_field.h"
#include "race/car/car_logic.h"
#include "race/furniture.h"
#include "race/mode_hooks.h"
#include "race/pit/pit_lane.h"
#include "race/timing.h"
#include "race/track_state.h"
#include "race/weather.h"
#include "world/server_options.h"

namespace corvanta {

enum class CarFilter { Players = 1, AI = 2, All = 3 };

enum class SessionKind : i32 {
    Race,
    Practice,   // also qualifying and the test drive: runs from garage to garage
    FlyingLaps  // hot-seat qualifying and time attack
};

// What the mode allows.
struct RaceSwitches {
    u32 allAI = 0;     // the computer drives all cars, and none counts as a player's
    u32 pitStops = 0;  // outside races the AI keeps a lower limit in the pit lane
    u32 pitCall = 0;   // a player can ask for a stop
    u32 reserved = 0;
    u32 weekendAdjustments = 0, adjustments = 0;  // either: players adjust brake bias and traction control
    u32 strategies = 0;                           // AI cars stop as their strategies say
};

// The race weekend's own state.
struct WeekendProgress {
    u32 reserved = 0;
    u32 practiceCount = 0;  // sessions in which the player has set a time

    // Qualifying.
    std::array<i16, maxRaceCars> runningOrder{};  // the cars' indices, in the order in which they go out
    u32 runsStarted = 0, playerRunIndex = 0;
    u32 nextMayGo = 0;
    f32 playerRunStart = 0;
};

// The hot seat's own state.
struct HotseatProgress {
    u32 turnPlayer = 0, turnCount = 0, onRunUp = 0, changePending = 0;
    u32 reserved = 0;
    f32 changeTime = platform::largest;  // the next change begins one stint after this
    f32 stint = 0;                       // s
};

// All of the world that is saved, captured and restored. Times are the game clock's. Saved races include the
// reserved words.
struct RaceWorldData {
    TrackState state;  // published
    f32 phaseTime = 0;
    f32 raceStartTime = 0;
    f32 openingEnd = 0;  // until then no slow car is an obstruction
    f32 sessionStart = 0;
    f32 sessionTime = 0;  // the session's length
    u32 reservedA[3] = {};
    SessionKind sessionKind = SessionKind::Race;
    u32 reservedB = 0;
    RaceSwitches switches;
    WeekendProgress weekend;
    HotseatProgress hotseat;
    std::array<i16, maxRaceCars> order{};  // the cars' indices by position
};

// The cars of one running mode and all that they share.
class RaceWorld : public RaceWorldData, private DataComponent {
public:
    // Its cars will join the current physics world. All four arguments must outlive it.
    RaceWorld(const Track& trackRecord, TrackData& loadedTrack, ModeHooks& owner, ServerOptions& modeOptions);
    ~RaceWorld() override;

    // Adds the world's three kinds of timed calls and the cars' four to the mode's queue.
    void AddCallbackKinds();

    void Setup(std::unique_ptr<AIField> drivers);  // the options' cars, on the grid
    CarLogic* AddCar(StringRef name, HString driver, HString team, u32 flags);  // null: the race is full

    void Update();  // one game step, before the physics'

    // Cars.
    CarLogic* GetCar(i32 number) const;  // from 1; null when there is none
    CarLogic* FindCarByDriver(HString driver) const;
    bool HasDriver(HString driver) const { return FindCarByDriver(driver); }
    auto Cars(CarFilter filter) const {
        return cars | std::views::filter([filter](const CarLogic* car) {
                   return filter == CarFilter::All || car->IsPlayerCar() == (filter == CarFilter::Players);
               });
    }
    int FinishedCount() const { return int(std::ranges::count(cars, true, &CarLogic::HasFinished)); }
    void SetRuleFlags(CarFilter filter, u32 flags);  // CarStatus
    void SetCarsAids(CarFilter filter, u32 flags);   // Failures
    void RefreshCarAids(CarFilter filter);           // failures that have struck can't strike again
    void SetCarsAidLevel(CarFilter filter, f32 level);

    // Order and made-up times: race_order.cpp.
    void UpdateRaceOrder();
    std::span<const i16> Order() const { return {order.data(), cars.size()}; }
    CarLogic& CarAtPosition(int position) const { return *cars[order[position]]; }
    std::vector<CarLogic*> GetCarsInRaceOrder() const;
    void SetRacePosition(CarLogic& car, i32 position);
    std::vector<CarLogic*> BuildRandomGrid();  // the players last
    void ResetRaceOrderHistory();
    LapTimes GetFakeLapTime(const CarLogic& car) const;
    void SimulateAiLaps(i32 maxLaps, bool onlyFridayTesters);

    // Places, starts and sessions: race_start.cpp.
    void PlaceCarOnGridSlot(CarLogic& car, i32 slot);  // its race starts again
    void SetGridOrder(std::span<CarLogic* const> grid);
    void PlaceCarBehindStartLine(CarLogic& car, i32 points);
    void ResetCar(CarLogic& car) { car.ResetToStart(); }
    void ResetAllCars();
    void SetPhase(RacePhase phase);  // also notes the time
    void SetSessionKind(SessionKind kind);
    void ScheduleStartLights(f32 delay);
    void ScheduleArcadeStart();
    void ScheduleSessionStart();
    void ScheduleAiRuns(bool onlyFridayTesters, f32 start, f32 seconds);
    void LightStep();
    void StartRace();
    void StartSession();

    // Fuel, tyres and strategies: pit/strategies.cpp.
    f32 GetFuelForLaps(i32 laps) const;  // litres
    void SetCarsFuel(CarFilter filter, f32 litres);
    i32 DefaultStopLap(int plan, int stop) const;  // of the track's plan with plan + 1 stops; 0: no such stop
    PitStrategy DefaultStrategy() const;           // the track's, for the present `lapTotal`
    void ComputeStrategyFuel(PitStrategy& plan) const;
    void FuelCarsForFirstStint();
    void RandomiseTeamStrategies(f32 raceFraction);
    void FitTyresForWeather(CarFilter filter, WeatherKind kind, i32 choice);  // choice 0 to 2: players only
    void FitWeatherTyres(CarFilter filter) { FitTyresForWeather(filter, weather.Kind(), -1); }

    const Track& track;
    const TrackData& trackData;
    const TrackLine& racingLine;
    ModeHooks& mode;
    ServerOptions& options;
    const RaceStrategy strategy;
    const FakeTimes fakeTimes;
    Weather weather;
    Timing timing{*this};
    PitLane pitLane;
    Furniture furniture;
    std::vector<CarLogic*> cars;  // by their numbers, less 1
    std::unique_ptr<AIField> ai;
    bool discountsLapsOffTrack = true;  // outside races, where the track asks for it

private:
    void AfterLoad() override { CheckLoadedState(); }
    void CheckLoadedState();

    void ApplyOrder();
    void LinkNeighboursOnTrack();
    void ScheduleStart(f32 firstStep, f32 interval, f32 allLampsTime);

    static const BoundCallback<RaceWorld> lightStepCall, startRaceCall, startSessionCall;

    std::vector<std::unique_ptr<CarLogic>> ownedCars;
};

inline const TrackLine* g_RacingLine = nullptr;  // of the running mode

}  // namespace corvanta
