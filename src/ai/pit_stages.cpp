#include "ai/ai_driver.h"
#include "ai/racing_field.h"
#include "database/track.h"

namespace corvanta {
namespace {

using enum PitRouteStage;

f32 pitSectionSpeed(const BendRecord& section) { return section.speeds[0]; }

f32 speedToStopWithin(f32 distance, const AIDriverTuning& tuning) {
    return std::sqrt(-2 * tuning.braking * distance);
}

constexpr f32 fastestOnSideLine = 9;  // m/s; the bends of these lines allow no more
constexpr f32 pullingOutSpeed = 7;    // m/s, for a car at full lock

}  // namespace

void AIDriver::UpdatePitRouteSections() {
    const auto sections = work.line->sections;
    const int current = work.line->SectionAt(place.nearestIndex), last = int(sections.size()) - 1;
    work.currentSection = &sections[current];
    work.nextSection = &sections[std::min(current + 1, last)];
    work.exitIndex = work.currentSection->own.end;
    if (place.line != RacingLine::pitLine)
        return car.pit.NoteRouteStage(place.line < RacingLine::firstGarage ? OnBoxLine : OnGarageLine);

    const bool toGarage = car.pit.RouteKind() == PitRouteKind::Garage;
    if (!toGarage && (car.pit.RouteKind() != PitRouteKind::Box || car.pit.IsServed()))
        return car.pit.NoteRouteStage(current == last ? InLastSection : DownThePitLine);

    const int entry = toGarage ? car.GarageEntry() : car.BoxEntry();
    const GuideLines::Branch& branch = field.lines.branches[entry];
    if (current < branch.section)
        return car.pit.NoteRouteStage(DownThePitLine);
    work.nextSection = &field.Line(entry).sections[0];
    work.exitIndex = branch.index;
    car.pit.NoteRouteStage(toGarage ? TowardsGarage : TowardsBox);
}

void AIDriver::UpdatePitLaneLimit() {
    const f32 following = car.world.pitLane.GetFollowingSpeed(car);
    plan.carsAheadValid = following < PitLane::freeRoad;
    plan.carsAheadLimit = std::min(Skill().topSpeed, following);
}

// Whether the driver is still leaving his box: until he points along the lane, and is in it or has swung out
// beyond its middle.
bool AIDriver::IsPullingOut() const {
    constexpr f32 halfLane = 1.5f;
    constexpr f32 alongTheLane = 0.95f;  // cosine of the angle between car and lane
    const f32 towardsBoxes = car.world.track.pitsOnRight ? place.lateralOffset : -place.lateralOffset;
    return place.line == RacingLine::pitLine && car.pit.RouteKind() == PitRouteKind::Box &&
           car.pit.IsServed() && car.dynamics.pitLimitRule &&
           (towardsBoxes > halfLane || work.heading.z < alongTheLane);
}

// In the pits there is one plan, for the line itself, without skill or flaws.
void AIDriver::PitSpeedStage() {
    const GuideLine& line = *work.line;
    const BendRecord& section = *work.currentSection;
    const int index = place.nearestIndex, start = section.own.start;
    const int lookAhead = RoundInward(NearestPoint().lookAhead.centre);
    const bool branchesOff = car.pit.RouteStage() == TowardsGarage || car.pit.RouteStage() == TowardsBox;

    AISpeedRecord record{plan.progress};
    const f32 length = branchesOff ? f32(line[work.exitIndex].positiveIndex - start) : section.own.span;
    record.MeasureSectionDistance(std::max(RoundInward(f32(work.exitIndex - index)), 0), lookAhead, length,
                                  length);
    const f32 distanceToBrake = PitRouteSpeeds(record) - place.lineFraction;
    record.nextFaster = motion.forwardSpeed < record.nextSectionSpeed;
    record.pastBrakingPoint = line.Advance(start, RoundInward(line[start].lookAhead.centre)) <= index;
    record.lookAheadPastExit = line.Advance(index, lookAhead) > section.own.end;

    if (record.brakedForSection == section.number)
        record.braking = false;
    if (distanceToBrake <
        record.BrakingDistance(motion.forwardSpeed, motion.forwardAcceleration, tuning.braking))
        record.BrakeFor(work.nextSection->number);
    record.ComputeSpeedBounds(work.exitGateAhead, 0, Skill().topSpeed);

    plan.progress = record;
    plan.targetSpeed = IsPullingOut() ? std::min(record.planSpeed, pullingOutSpeed) : record.planSpeed;
    plan.nextCentreSpeed = record.nextSectionSpeed;
}

// Sets the speeds for this section of the route and the next one, and returns the distance that is left of
// this section.
f32 AIDriver::PitRouteSpeeds(AISpeedRecord& record) const {
    // As shares of the speed from which the car could just stop. At the end of a garage there is a wall.
    constexpr f32 boxApproach = 0.2f, garageApproach = 0.3f;
    constexpr f32 sessionLimit = 16.67f;  // m/s in the pit lane, in practice and qualifying
    constexpr f32 settlingDistance = 30;  // m before the limit begins, so that he comes off the brakes gently
    const RaceWorld& world = car.world;
    const bool isOutsideRace = world.switches.pitStops && world.sessionKind != SessionKind::Race;
    const f32 limit = isOutsideRace ? sessionLimit : world.pitLane.speedLimit;
    const auto entrySpeed = [&](int entry) {
        return std::min(speedToStopWithin(field.lines.branches[entry].depth, tuning), fastestOnSideLine);
    };

    f32 &speed = record.sectionSpeed, &next = record.nextSectionSpeed;
    f32 distance = PitDistanceToPoint(work.exitIndex);
    speed = pitSectionSpeed(*work.currentSection);
    switch (car.pit.RouteStage()) {
        case DownThePitLine:
            next = pitSectionSpeed(*work.nextSection);
            if (work.exitIndex == world.pitLane.firstSpeedMarker) {
                next = std::min(next, limit);
                distance = std::max(distance - settlingDistance, 0.0f);
            }
            break;
        case InLastSection:
            next = work.currentSection->pitExit;
            break;
        case TowardsGarage:
            next = entrySpeed(car.GarageEntry());
            break;
        case TowardsBox:
            next = entrySpeed(car.BoxEntry());
            break;
        case OnGarageLine:
            speed = std::min(entrySpeed(place.line), garageApproach * speedToStopWithin(distance, tuning));
            break;
        case OnBoxLine: {
            const int halfWay = work.line->Count() / 2, box = place.line - RacingLine::firstPitStop;
            const bool waits = car.PitPhase() == RaceState::WaitingForBox;
            distance = PitDistanceToPoint(waits ? halfWay : world.pitLane.stopIndex[box]);
            speed = speedToStopWithin(distance, tuning);
            if (car.dynamics.pitStopPoints < halfWay)
                speed *= boxApproach;
            speed = std::min(speed, fastestOnSideLine);
            break;
        }
    }

    if (car.dynamics.pitLimitRule) {
        speed = std::min(speed, limit);
        next = std::min(next, limit);
    }
    return distance;
}

// The distance to a point of the line, measured along its direction at the car, and less what the car covers
// in this step.
f32 AIDriver::PitDistanceToPoint(int target) const {
    const f32 dt = field.StepTime();
    const f32 distance = NearestPoint().direction.Dot((*work.line)[target].position - motion.position);
    return std::max(distance - motion.lineSpeed * dt - motion.lineSpeedChange * dt * dt, 0.0f);
}

}  // namespace corvanta
