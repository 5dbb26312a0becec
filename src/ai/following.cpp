#include "ai/ai_driver.h"
#include "ai/racing_field.h"

namespace corvanta {

// Looks at the cars alongside the driver, in his stopping range and a little way ahead, beginning with the
// car that is one place ahead of him in the race.
void AIDriver::ScanNearbyCars() {
    constexpr int nearbyRange = 40;  // points
    zones.ResetNearbyZones();
    const TrafficSet close = traffic.alongside | traffic.inStoppingRange;
    for (const AIDriver* const other :
         field.InRaceOrder(close | traffic.nearAhead, *this, RacingField::Upwards)) {
        if (!other->IsOnTrack() || !other->car.IsPresent())
            continue;
        // Braking doesn't save the driver from a car that comes backwards at him, so he ignores it here while
        // there is a gap past it.
        if (other->MovesBackwards() && lane.gapCode != LateralGapSet::NoGap)
            continue;
        const int points = PointsTo(*other);
        if (!close.Has(other->car.Index()) && (points <= 0 || points >= nearbyRange))
            continue;

        const AIWorkArea& seen = other->work;
        const MapVector relative = seen.lineRelative - work.lineRelative + MapVector{0, f32(points)};
        std::array<MapVector, 4> corners;
        std::ranges::transform(tuning.footprint, corners.begin(),
                               [&](MapVector corner) { return seen.heading.FromFrame(corner) + relative; });
        zones.SampleCarOutline(
            corners, {seen.lineVelocity - work.lineVelocity, seen.lineAcceleration - work.lineAcceleration});
    }
    zones.PickNearbyThreat();
}

void AIDriver::UpdateCarsAheadLimit() {
    constexpr f32 crawl = 3, easing = 4;  // m/s; easing is how far he drops below his own speed
    const f32 reach = tuning.frontOverhang + variability[AIDriverVariability::Following];
    const f32 speed = motion.forwardSpeed;
    plan.carsAheadValid = zones.HasThreat();
    plan.carsAheadLimit = Skill().topSpeed;
    for (const NearbyZones::Zone zone :
         {NearbyZones::Left, NearbyZones::AheadLeft, NearbyZones::AheadRight, NearbyZones::Right}) {
        const NearbyZoneRecord& record = zones.records[zone];
        if (!record.threat)
            continue;
        // For a car to one side the driver slows down only a little. Otherwise two cars side by side at a
        // tight bend would wait for each other.
        const bool isStraightAhead = zone == NearbyZones::AheadLeft || zone == NearbyZones::AheadRight;
        const f32 limit = CarAheadLimit(record, reach);
        plan.carsAheadLimit =
            std::min(plan.carsAheadLimit, isStraightAhead ? limit : std::max({limit, crawl, speed - easing}));
    }
}

// The speed that keeps the driver behind the car in one zone. `reach` is the distance at which his nose would
// touch that car. He stays farther back than that by a margin, and by what he needs to slow down to its
// speed.
f32 AIDriver::CarAheadLimit(const NearbyZoneRecord& record, f32 reach) const {
    constexpr f32 distanceAtRest = 2, headwayTime = 0.03f, reaction = 0.2f;  // m, s, s
    const f32 dt = field.StepTime(), speed = work.lineVelocity.z, opening = record.motion.velocity.z;
    const f32 lost = opening < 0 ? -opening * reaction - opening * opening / (2 * tuning.braking)
                                 : KinematicDistance(speed, speed + opening, tuning.braking);
    const f32 needed = reach + distanceAtRest + headwayTime * std::max(speed, 0.0f) + lost + speed * dt +
                       0.5f * work.lineAcceleration * dt * dt;
    const f32 byDistance = tuning.braking / reach * (needed - std::abs(record.point.z));
    const f32 change =
        CombineCorrections(CombineCorrections(record.motion.acceleration, opening), byDistance);
    return speed + (record.timeToReach < 0 ? std::max(change, 0.0f) : change);
}

// The speed that keeps the driver behind the leader. Only progress along the line counts, not where the two
// are across it.
f32 AIDriver::FollowSpeed(const AIDriver& leader) const {
    constexpr f32 followMargin = 9.9f;
    const Kinematics& ahead = leader.motion;
    const f32 dt = field.StepTime(), speed = motion.lineSpeed;
    const f32 needed = followMargin + speed * dt + motion.lineSpeedChange * dt * dt +
                       (ahead.lineSpeed * ahead.lineSpeed - speed * speed) / (2 * tuning.braking);
    const f32 byDistance =
        tuning.braking / followMargin * (needed - (DistanceTo(leader) + tuning.rearOverhang));
    const f32 byMotion =
        CombineCorrections(ahead.lineSpeedChange - motion.lineSpeedChange, ahead.lineSpeed - speed);
    return speed + CombineCorrections(byMotion, byDistance);
}

}  // namespace corvanta
