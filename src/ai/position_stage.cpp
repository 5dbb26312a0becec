#include "ai/ai_driver.h"
#include "ai/racing_field.h"

namespace corvanta {

// On the racing line or, in the pit sequence, on the line of the car's route.
void AIDriver::UpdatePosition() {
    const LinePlace before = place;
    const bool afresh = !IsLocated();
    place.line = LineToFollow();
    work.line = &field.Line(place.line);
    work.forward = MapVector::Of(car.dynamics.state.Forward()).WithLength(1);
    LocateOnLine(afresh);

    const MapVector frame = LineFrame();
    MapVector acceleration;
    if (afresh) {
        RestartKinematics(frame);
        plan.progress = {};
        zones.ResetNearbyZones();
        lane = {.lateralTarget = place.lateralOffset};
    } else {
        acceleration = UpdateKinematics(before);
    }
    work.heading = frame.ToFrame(work.forward);
    work.lineRelative = frame.ToFrame(motion.position - NearestPoint().position);
    work.lineVelocity = frame.ToFrame(motion.velocity.WithLength(std::abs(motion.forwardSpeed)));
    work.lineAcceleration = frame.Dot(acceleration.WithLength(std::abs(motion.forwardAcceleration)));
    UpdateFootprint();

    if (IsOnTrack()) {
        const auto sections = work.line->sections;
        const size_t current =
            size_t(car.tracking.currentBend) < sections.size() ? car.tracking.currentBend : 0;
        work.currentSection = &sections[current];
        work.nextSection = &sections[current + 1 < sections.size() ? current + 1 : 0];
        work.exitIndex = work.currentSection->own.end;
    } else {
        UpdatePitRouteSections();
    }
    work.exitGateAhead = work.line->IsGateAhead(work.exitIndex, motion.position, work.forward);

    car.aiTargetSpeed = plan.targetSpeed;
    car.aiNextSpeed = plan.nextCentreSpeed;
}

// From the point that the car's logic has followed, unless that hasn't found the car yet.
void AIDriver::LocateOnLine(bool afresh) {
    const TrackLine& curve = work.line->curve;
    int index = car.state.lineIndex;
    if (afresh)
        index = curve.FindNearestPointAtHeight(car.Position());
    else if (!IsOnTrack())  // the pit-stop controller follows it only later in the step
        index = curve.WalkToNearestPoint(car.Position(), place.nearestIndex);
    index = work.line->WithNeighbours(index);

    const TrackLine::Place found = curve.LocateAt(index, car.Position());
    place.nearestIndex = index;
    place.lineFraction = found.t;
    place.lateralOffset = found.offset;
}

// On the racing line it turns evenly from one segment to the next.
MapVector AIDriver::LineFrame() const {
    const MapVector ahead = NearestPoint().direction;
    if (!IsOnTrack())
        return ahead;
    const MapVector behind = (*work.line)[work.line->Advance(place.nearestIndex, -1)].direction;
    return (behind + (ahead - behind) * (place.lineFraction + 0.5f)).WithLength(1);
}

// Answers the acceleration. What no car can do by itself, as in a crash, is believed only little by little.
MapVector AIDriver::UpdateKinematics(const LinePlace& before) {
    constexpr f32 hardestBraking = -56.284f, hardestAcceleration = 20.7546f;  // m/s2
    const f32 dt = field.StepTime(), rate = 1 / dt;
    const MapVector position = MapVector::Of(car.Position());
    const MapVector velocity = (position - motion.position) * rate;
    const MapVector acceleration = (velocity - motion.velocity) * rate;
    motion.position = position;
    motion.velocity = velocity;
    motion.forwardAcceleration =
        std::clamp(work.forward.Dot(acceleration), hardestBraking, hardestAcceleration);
    motion.forwardSpeed = std::clamp(work.forward.Dot(velocity), motion.forwardSpeed + hardestBraking * dt,
                                     motion.forwardSpeed + hardestAcceleration * dt);

    const f32 advance = f32(work.line->Distance(before.nearestIndex, place.nearestIndex)) +
                        place.lineFraction - before.lineFraction;
    motion.lineSpeedChange = (advance * rate - motion.lineSpeed) * f32(field.SubSteps());
    motion.lineSpeed = advance * rate;
    return acceleration;
}

// The car may be at full speed, where it changes from one line to another.
void AIDriver::RestartKinematics(MapVector lineFrame) {
    const MapVector velocity = MapVector::Of(car.dynamics.state.velocity);
    motion = {.position = MapVector::Of(car.Position()),
              .velocity = velocity,
              .forwardSpeed = work.forward.Dot(velocity),
              .lineSpeed = lineFrame.Dot(velocity)};
}

// The room across the line, and what the car's body takes of it.
void AIDriver::UpdateFootprint() {
    const f32 leastBand = IsOnTrack() ? 0.01f : 0;
    work.edges = NearestPoint().edges;
    work.band = {std::min(work.edges.negative + tuning.lateralMargin, -leastBand),
                 std::max(work.edges.positive - tuning.lateralMargin, leastBand)};
    work.speedBand = work.band;

    work.extent = {place.lateralOffset, place.lateralOffset};
    for (const MapVector corner : tuning.footprint) {
        const f32 lateral = place.lateralOffset + work.heading.FromFrame(corner).x;
        work.extent = {std::min(work.extent.negative, lateral), std::max(work.extent.positive, lateral)};
    }
}

}  // namespace corvanta
