#include "ai/ai_driver.h"
#include "ai/racing_field.h"

namespace corvanta {

// The cars of his sets and those a little ahead, from the one that leads him in the race on.
void AIDriver::ScanNearbyCars() {
    constexpr int nearbyRange = 40;  // points
    zones.ResetNearbyZones();
    const TrafficSet close = traffic.alongside | traffic.inStoppingRange;
    for (const AIDriver* const other :
         field.InRaceOrder(close | traffic.nearAhead, *this, RacingField::Upwards)) {
        if (!other->IsOnTrack() || !other->car.IsPresent())
            continue;
        // Brakes don't save him from who comes backwards at him, as long as there is a way past.
        if (other->ComesBack() && lane.gapCode != LateralGapSet::NoGap)
            continue;
        const int points = PointsTo(*other);
        if (!close.Has(other->car.Index()) && (points <= 0 || points >= nearbyRange))
            continue;

        const AIWorkArea& seen = other->work;
        const MapVector offset = seen.lineRelative - work.lineRelative + MapVector{0, f32(points)};
        std::array<MapVector, 4> corners;
        std::ranges::transform(tuning.footprint, corners.begin(),
                               [&](MapVector corner) { return seen.heading.FromFrame(corner) + offset; });
        zones.SampleCarOutline(
            corners, {seen.lineVelocity - work.lineVelocity, seen.lineAcceleration - work.lineAcceleration});
    }
    zones.PickNearbyThreat();
}

void AIDriver::UpdateCarsAheadLimit() {
    constexpr f32 crawl = 3, easing = 4;  // m/s; the second less than his speed
    const f32 reach = tuning.frontOverhang + variability[AIDriverVariability::Following];
    const f32 speed = motion.forwardSpeed;
    plan.carsAheadValid = zones.HasThreat();
    plan.carsAheadLimit = Skill().topSpeed;
    for (const NearbyZones::Zone zone :
         {NearbyZones::Left, NearbyZones::AheadLeft, NearbyZones::AheadRight, NearbyZones::Right}) {
        const NearbyZoneRecord& record = zones.records[zone];
        if (!record.threat)
            continue;
        // Of two side by side at a tight bend one falls back a little, and neither waits for the other.
        const bool isStraightAhead = zone == NearbyZones::AheadLeft || zone == NearbyZones::AheadRight;
        const f32 limit = CarAheadLimit(record, reach);
        plan.carsAheadLimit =
            std::min(plan.carsAheadLimit, isStraightAhead ? limit : std::max({limit, crawl, speed - easing}));
    }
}

// The reach is the distance at which his nose would touch the other car. He stays a gap behind that, and as
// much more as he needs to come down to its speed while both drive on.
f32 AIDriver::CarAheadLimit(const NearbyZoneRecord& record, f32 reach) const {
    constexpr f32 gapAtRest = 2, gapTime = 0.03f, reaction = 0.2f;  // m, s, s
    const f32 dt = field.StepTime(), speed = work.lineVelocity.z, closing = record.motion.velocity.z;
    const f32 lost = closing < 0 ? -closing * reaction - closing * closing / (2 * tuning.braking)
                                 : KinematicDistance(speed, speed + closing, tuning.braking);
    const f32 needed = reach + gapAtRest + gapTime * std::max(speed, 0.0f) + lost + speed * dt +
                       0.5f * work.lineAcceleration * dt * dt;
    const f32 byGap = tuning.braking / reach * (needed - std::abs(record.point.z));
    const f32 change = CombineCorrections(CombineCorrections(record.motion.acceleration, closing), byGap);
    return speed + (record.timeToReach < 0 ? std::max(change, 0.0f) : change);
}

// The speed at which he stays behind the leader by progress along the line, wherever they are across it.
f32 AIDriver::FollowSpeed(const AIDriver& leader) const {
    constexpr f32 followMargin = 9.9f;
    const Kinematics& ahead = leader.motion;
    const f32 dt = field.StepTime(), speed = motion.lineSpeed;
    const f32 needed = followMargin + speed * dt + motion.lineSpeedChange * dt * dt +
                       (ahead.lineSpeed * ahead.lineSpeed - speed * speed) / (2 * tuning.braking);
    const f32 byGap = tuning.braking / followMargin * (needed - (WayTo(leader) + tuning.rearOverhang));
    const f32 byMotion =
        CombineCorrections(ahead.lineSpeedChange - motion.lineSpeedChange, ahead.lineSpeed - speed);
    return speed + CombineCorrections(byMotion, byGap);
}

}  // namespace corvanta
