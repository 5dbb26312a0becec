#include "ai/ai_driver.h"
#include "ai/racing_field.h"

namespace corvanta {

// Finds the car on the line that it follows: the racing line or, in the pit sequence, the line of its route.
void AIDriver::UpdatePosition() {
    const LinePlace before = place;
    const bool afresh = !IsLocated();
    place.line = LineToFollow();
    work.line = &field.Line(place.line);
    work.forward = MapVector::Of(car.dynamics.state.Forward()).WithLength(1);
    LocateOnLine(afresh);

    const MapVector frame = LineFrame(), position = MapVector::Of(car.Position());
    MapVector acceleration;
    if (afresh) {
        motion =
            Kinematics::FirstSeen(position, MapVector::Of(car.dynamics.state.velocity), work.forward, frame);
        plan.progress = {};
        zones.ResetNearbyZones();
        lane = {.lateralTarget = place.lateralOffset};
    } else {
        const f32 advance = f32(work.line->Distance(before.nearestIndex, place.nearestIndex)) +
                            place.lineFraction - before.lineFraction;
        acceleration = motion.Update(position, work.forward, field.StepTime());
        motion.UpdateAlongLine(advance, field.StepTime(), field.SubSteps());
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

// On the racing line the car's logic has already found the nearest point, unless the driver is new there.
void AIDriver::LocateOnLine(bool afresh) {
    const TrackLine& curve = work.line->curve;
    int index = car.state.lineIndex;
    if (afresh)
        index = curve.FindNearestPointAtHeight(car.Position());
    else if (!IsOnTrack())  // the pit-stop controller finds the car there only later in the step
        index = curve.WalkToNearestPoint(car.Position(), place.nearestIndex);
    index = work.line->WithNeighbours(index);

    const TrackLine::Place found = curve.LocateAt(index, car.Position());
    place.nearestIndex = index;
    place.lineFraction = found.t;
    place.lateralOffset = found.offset;
}

// The direction of the line at the car. On the racing line it turns smoothly from one segment to the next.
MapVector AIDriver::LineFrame() const {
    const MapVector ahead = NearestPoint().direction;
    if (!IsOnTrack())
        return ahead;
    const MapVector behind = (*work.line)[work.line->Advance(place.nearestIndex, -1)].direction;
    return (behind + (ahead - behind) * (place.lineFraction + 0.5f)).WithLength(1);
}

// The room across the road, and what the car's body takes of it.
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
