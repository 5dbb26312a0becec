// RaceWorld: who leads, who is next to whom, and the times of laps that nobody has driven.

#include <algorithm>
#include <tuple>

#include "database/team.h"
#include "race/race_world.h"
#include "world/seeded_draw.h"

namespace corvanta {
namespace {

// What the cars are sorted by, the most important value first; the smallest key leads.
struct OrderKey {
    enum Group { Placed, Behind, Ghost };

    Group group = Placed;
    f64 measure = 0;
    i32 rank = 0;  // among the finished cars; the others come after them
    i32 gridSlot = 0;
    i16 index = 0;

    bool operator<(const OrderKey& other) const {
        return std::tie(group, measure, rank, gridSlot, index) <
               std::tie(other.group, other.measure, other.rank, other.gridSlot, other.index);
    }
};

// Sorts the indices of cars by their keys. By insertion, since they are usually nearly in order.
template <class KeyOf>
void sortCars(std::span<i16> indices, const std::vector<CarLogic*>& cars, KeyOf keyOf) {
    std::array<OrderKey, maxRaceCars> keys;
    for (size_t count = 0; count < indices.size(); ++count) {
        const CarLogic& car = *cars[indices[count]];
        OrderKey key = keyOf(car);
        key.gridSlot = car.state.gridSlot;
        key.index = indices[count];
        size_t place = count;
        for (; place > 0 && key < keys[place - 1]; --place)
            keys[place] = keys[place - 1];
        keys[place] = key;
    }
    std::ranges::transform(keys.begin(), keys.begin() + indices.size(), indices.begin(), &OrderKey::index);
}

OrderKey keyByDistance(const CarLogic& car, f64 distance) {
    return {car.IsOut() ? OrderKey::Behind : OrderKey::Placed, -distance,
            car.HasFinished() ? car.outcome.finishRank : maxRaceCars};
}

OrderKey keyByBestLap(const CarLogic& car) {
    const LapTimes& best = car.state.bestLap;
    return best.IsValid() ? OrderKey{OrderKey::Placed, best.lap} : OrderKey{OrderKey::Behind};
}

}  // namespace

void RaceWorld::UpdateRaceOrder() {
    sortCars({order.data(), cars.size()}, cars, [this](const CarLogic& car) {
        if (car.ghost)
            return OrderKey{OrderKey::Ghost};
        return sessionKind == SessionKind::Race ? keyByDistance(car, timing.DistanceForOrder(car))
                                                : keyByBestLap(car);
    });
    ApplyOrder();
    LinkNeighboursOnTrack();
}

void RaceWorld::ApplyOrder() {
    CarLogic* ahead = nullptr;
    f64 distanceAhead = 0;
    for (int position = 0; position < int(cars.size()); ++position) {
        CarLogic& car = CarAtPosition(position);
        const f64 distance = timing.DistanceForOrder(car);
        SetRacePosition(car, position);
        car.state.carAhead = car.state.carBehind = car.state.lapsToAhead = car.state.lapsToBehind = 0;
        if (ahead) {
            car.state.carAhead = ahead->state.carNumber;
            ahead->state.carBehind = car.state.carNumber;
            car.state.lapsToAhead = ahead->state.lapsToBehind = std::max(i32(distanceAhead - distance), 0);
        } else {
            state.leaderCar = car.state.carNumber;
        }
        ahead = &car;
        distanceAhead = distance;
    }
}

void RaceWorld::LinkNeighboursOnTrack() {
    std::array<i16, maxRaceCars> indices;
    const std::span ring(indices.data(), cars.size());
    std::ranges::reverse_copy(Order(), ring.begin());
    sortCars(ring, cars, [](const CarLogic& car) { return OrderKey{.measure = car.state.lapFraction}; });
    for (size_t i = 0; i < ring.size(); ++i) {
        CarLogic &car = *cars[ring[i]], &next = *cars[ring[i + 1 == ring.size() ? 0 : i + 1]];
        car.state.nextOnTrack = next.state.carNumber;
        next.state.previousOnTrack = car.state.carNumber;
    }
}

std::vector<CarLogic*> RaceWorld::GetCarsInRaceOrder() const {
    std::vector<CarLogic*> ordered;
    for (const i16 index : Order())
        ordered.push_back(cars[index]);
    return ordered;
}

void RaceWorld::SetRacePosition(CarLogic& car, i32 position) {
    car.state.runningPosition = position;
    if (!car.IsRaceOver())
        car.state.racePosition = position;
}

// A car starts within a dozen places or so of its number.
std::vector<CarLogic*> RaceWorld::BuildRandomGrid() {
    std::array<f32, maxRaceCars> lots;
    for (const CarLogic* car : cars) {
        const f32 first = SeededDraw(), second = SeededDraw();
        lots[car->Index()] = (first + second) / 2 * 12 + f32(car->state.carNumber) * 0.5f;
    }
    sortCars({order.data(), cars.size()}, cars, [&](const CarLogic& car) {
        const auto group = car.ghost           ? OrderKey::Ghost
                           : car.IsPlayerCar() ? OrderKey::Behind
                                               : OrderKey::Placed;
        return OrderKey{group, lots[car.Index()]};
    });
    ApplyOrder();
    return GetCarsInRaceOrder();
}

void RaceWorld::ResetRaceOrderHistory() {
    for (CarLogic* car : cars) {
        std::ranges::fill(car->tracking.lineTime, never);
        car->state.intervalAhead = 0;
        car->outcome.finishRank = 0;
    }
    state.fastestLapCar = -1;
    state.fastestLapTime = 0;
}

LapTimes RaceWorld::GetFakeLapTime(const CarLogic& car) const {
    f32 times[4];
    fakeTimes.GenerateLapTime(times, car.driverId, car.team->name.hash(), options.aiDifficulty,
                              weather.state.wetlevel, 0);
    return {{times[0], times[1], times[2]}, times[3]};
}

void RaceWorld::SimulateAiLaps(i32 maxLaps, bool onlyFridayTesters) {
    constexpr i32 lapsOfARun = 3;
    for (CarLogic* car : Cars(CarFilter::AI)) {
        if (car->ghost || (onlyFridayTesters && !car->team->fridayTester))
            continue;
        car->state.laps = std::min(car->state.laps + lapsOfARun, maxLaps);
        timing.RecordLapTime(*car, GetFakeLapTime(*car));
    }
    UpdateRaceOrder();
}

}  // namespace corvanta
