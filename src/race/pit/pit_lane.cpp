#include "race/pit/pit_lane.h"

#include <algorithm>

#include "core/maths/units.h"
#include "database/track.h"
#include "race/race_world.h"

namespace corvanta {
namespace {

constexpr f32 usualSpeedLimit = 22.22f;  // m/s

// Metres, and points of the lines.
constexpr f32 followingRange = 40, followingGap = 8, crossingGap = 12;
constexpr f32 carLength = 5.5f;
constexpr int freePoints = 10;

constexpr f32 rollingSpeed = 2;  // m/s

bool isInLane(const CarLogic& car) {
    return car.IsPresent() && car.IsInPitSequence() && car.state.zone != Zone::Garage;
}

// A player at the wheel is in no pit sequence, and counts as in the lane while he is on its line.
bool isDrivenByHuman(const CarLogic& car) {
    return car.IsPresent() && car.IsOnTrack() && !car.IsAutoDriven();
}

}  // namespace

PitLane::PitLane(const RaceWorld& raceWorld, const Track& track, const TrackData& trackData)
    : speedLimit(track.PitLaneSpeedLimit > 0 ? track.PitLaneSpeedLimit / kmhPerMetreASecond
                                             : usualSpeedLimit),
      world(raceWorld),
      lines(*trackData.racingLines),
      crew("ClientPitAnimState") {
    for (int box = 0; box < TrackData::pitStopCount; ++box)
        stopIndex[box] = Line(RacingLine::firstPitStop + box).FindNearestPoint(trackData.pitBoxes[box].r3);

    const TrackEvents& events = *trackData.pitLineEvents;
    for (int entry = RacingLine::firstPitStop; entry < RacingLine::entryCount; ++entry) {
        const bool isBox = entry < RacingLine::firstGarage;
        const int marked = events.FindPointOf(
            {TrackEvent::Pits, isBox ? TrackEvent::PitBoxTurnOff : TrackEvent::GarageTurnOff,
             entry - (isBox ? RacingLine::firstPitStop : RacingLine::firstGarage) + 1});
        turnOff[entry] = marked >= 0 ? marked : events.line.FindNearestPoint(Line(entry).points.front());
    }

    // The speed markers divide the line into its bends. Without a last one the limit holds to the line's end.
    const std::vector<BendRecord>& bends = lines.entries[RacingLine::pitLine].bends;
    firstSpeedMarker = bends.size() > 1 ? bends[1].own.start : 0;
    lastSpeedMarker = bends.size() > 2 ? bends.back().own.start : events.line.pointCount - 1;
    separation = FindSeparation(trackData);
}

// If the lane never leaves the road, the point where its speed limit begins counts as the separation.
i32 PitLane::FindSeparation(const TrackData& trackData) const {
    constexpr f32 island = 2;  // m between road and lane: more than a car crosses by running wide
    const LineEntry& lane = lines.entries[RacingLine::pitLine];
    for (i32 point = 0; point < firstSpeedMarker; ++point) {
        const TrackLine::Place beside = trackData.racingLine->Locate(lane.line->points[point]);
        const LineEdges &road = lines.edgeTable[beside.index], &own = lane.pointTable[point];
        const f32 toTheRight = beside.offset + own.negative - road.positive;
        const f32 toTheLeft = road.negative - (beside.offset + own.positive);
        if (std::max(toTheRight, toTheLeft) >= island)
            return point;
    }
    return firstSpeedMarker;
}

bool PitLane::IsAtBoxOf(const CarLogic& owner, const CarLogic& car) const {
    constexpr f32 tolerance = 2.5f;  // m
    const v4f box = Line(owner.BoxEntry()).points[stopIndex[owner.PitBox()]];
    return lengthXZ(box - car.Position()) <= tolerance;
}

// Where `located` is along the line of the other car's route; `t` counts from the line's start.
TrackLine::Place PitLane::LocateOnRouteOf(const CarLogic& car, const CarLogic& located) const {
    const TrackLine& line = Line(car.pit.RouteEntry());
    const int nearest = line.WalkToNearestPoint(located.Position(), car.pit.RouteIndex());
    TrackLine::Place place = line.LocateOpenAt(nearest, located.Position());
    place.t += f32(std::min(nearest, line.pointCount - 2));
    return place;
}

f32 PitLane::GetFollowingSpeed(const CarLogic& car) const {
    if (!isInLane(car))
        return freeRoad;
    const TrackLine::Place own = LocateOnRouteOf(car, car);
    const auto isBesidePitLine = [this](const CarLogic& any) {
        return any.pit.RouteEntry() == RacingLine::pitLine &&
               std::abs(LocateOnRouteOf(any, any).offset) > passingWidth;
    };
    const bool waitsToMerge = car.Speed() < rollingSpeed && isBesidePitLine(car);
    const f32 routeEnd =
        car.pit.RouteEntry() == car.BoxEntry() ? f32(stopIndex[car.PitBox()]) + carLength : platform::largest;
    f32 speed = freeRoad;
    for (const CarLogic* other : world.cars) {
        const bool isVisitor = isDrivenByHuman(*other);
        if (other == &car || !(isInLane(*other) || isVisitor) ||
            lengthXZ(other->Position() - car.Position()) > followingRange)
            continue;
        const TrackLine::Place place = LocateOnRouteOf(car, *other);
        const f32 gap = place.t - own.t;
        const bool isOnLine = std::abs(place.offset) <= passingWidth, rolls = other->Speed() >= rollingSpeed;
        if (isVisitor && !isOnLine)
            continue;

        // A car that leaves its box gives way to cars less than a second away, even to one that has swung
        // beyond the line on its own way out. Once it rolls, it has the right of way.
        const bool passes = rolls && (isOnLine || place.offset * own.offset < 0);
        if (waitsToMerge && passes && gap <= followingGap && -gap < followingGap + other->Speed())
            return 0;

        // The way out of one box crosses the way into the next. The car that is under way first goes first.
        const bool entersBox =
            other->PitPhase() == RaceState::EnteringBox || (other->state.zone == Zone::BoxLine && rolls);
        if (waitsToMerge && entersBox && gap <= crossingGap && -gap < followingGap + other->Speed() &&
            IsAtBoxOf(car, car))
            return 0;
        const bool pullsOut = rolls && isBesidePitLine(*other);
        if (car.PitPhase() == RaceState::EnteringBox && pullsOut && gap > -carLength && gap < followingGap)
            return 0;

        const bool merges = rolls && other->pit.RouteEntry() == car.pit.RouteEntry();
        if (gap > 0 && place.t < routeEnd && (isOnLine || merges))
            speed = std::min(speed, std::max(other->Speed() + gap - followingGap, 0.0f));
    }
    return speed;
}

// A player can stand on the line's first and last part, where nobody drives for him. Cars in the pits also
// wait when he is just clear of it.
std::optional<int> PitLane::LocateParkedCar(const CarLogic& car) const {
    constexpr f32 besideLine = 6;  // m
    if (!car.IsPresent() || !car.IsOnTrack() || !car.conduct.slow)
        return {};
    const TrackLine::Place place = Line(RacingLine::pitLine).LocateOpen(car.Position());
    return std::abs(place.offset) <= besideLine ? std::optional(place.index) : std::nullopt;
}

// Cars in the pits can't leave the line to get round a parked car.
std::optional<int> PitLane::FindPointPastParkedCar(const CarLogic& car) const {
    constexpr int pointsAhead = 15;
    for (const CarLogic* other : world.cars)
        if (const std::optional<int> parked = LocateParkedCar(*other))
            if (const int ahead = *parked - car.pit.PitLineIndex(); ahead >= 0 && ahead <= pointsAhead)
                return *parked + freePoints;
    return {};
}

// Cars that come from behind are given a second to brake.
int PitLane::FindFreePoint(const CarLogic& car, int from) const {
    const auto isTaken = [&](int point) {
        return std::ranges::any_of(world.cars, [&](const CarLogic* other) {
            if (other == &car)
                return false;
            if (const std::optional<int> parked = LocateParkedCar(*other))
                return std::abs(*parked - point) < freePoints;
            const int ahead = other->pit.PitLineIndex() - point;
            return isInLane(*other) && ahead <= freePoints && f32(-ahead) <= freePoints + other->Speed();
        });
    };
    for (int point = from; point < Line(RacingLine::pitLine).pointCount; ++point)
        if (!isTaken(point))
            return point;
    return from;
}

}  // namespace corvanta
