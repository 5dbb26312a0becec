#include "modes/network/remote_car.h"

#include <algorithm>
#include <cmath>

#include "track/track_line.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

constexpr f32 farthestOffTrack = 1000;   // m
constexpr f32 clockTolerance = 1;        // s by which another game's estimate of the time may be ahead
constexpr f32 hardestAcceleration = 50;  // m/s2, of a car that hits nothing
constexpr f32 fastestCar = 150;          // m/s; a car that seems faster has been moved

}  // namespace

void RemoteCar::Take(const CarStateRecord& record, f32 now, const TrackLine& track) {
    if (!record.IsSound() || record.time > now + clockTolerance || (newest && record.time <= newest->time))
        return;
    const auto isNear = [&](int point) {
        return length(track.points[point] - record.Position()) < farthestOffTrack;
    };
    if (!isNear(linePoint))
        linePoint = track.FindNearestPoint(record.Position());
    if (!isNear(linePoint))
        return;

    if (newest)
        MeasureMotion(*newest, record);
    newest = record;
    arrival = now;
}

// The sender's simulation moves by whole intervals, whatever the clock said when the records were stamped.
// After a long time between two records, either some were lost or the sender has stalled: how far the car has
// moved tells which.
void RemoteCar::MeasureMotion(const CarStateRecord& from, const CarStateRecord& to) {
    constexpr f32 earliest = 0.2f;  // of an interval, by which a stamp may be early
    constexpr f32 slowest = 0.01f;  // m/s
    const f32 interval = recordInterval * GameClock::Step();
    const f32 most = std::max(std::floor((to.time - from.time) / interval + earliest), 1.0f);
    const f32 usualWay = std::max(length(velocity), slowest) * interval;
    const f32 intervals = std::round(length(to.Position() - from.Position()) / usualWay);
    const f32 rate = 1 / (std::clamp(intervals, 1.0f, most) * interval);
    const Matrix a = Matrix::FromQuaternion(from.Rotation()), b = Matrix::FromQuaternion(to.Rotation());
    const v4f before = velocity;
    velocity = (to.Position() - from.Position()) * rate;
    acceleration = length(before) > 0 ? (velocity - before) * rate : v4f{};  // none before the third record
    if (const f32 size = length(acceleration); size > hardestAcceleration)
        acceleration = acceleration * (hardestAcceleration / size);
    spin = (cross(a.r0, b.r0) + cross(a.r1, b.r1) + cross(a.r2, b.r2)) * (rate / 2);
    if (length(velocity) > fastestCar)
        velocity = spin = acceleration = {};
}

CarControlBlock RemoteCar::Controls(f32 now) const {
    if (IsSilent(now))
        return {};
    CarControlBlock controls = newest->controls;
    controls.throttle = std::min<u8>(controls.throttle, CarControlBlock::fullPedal);
    controls.brake = std::min<u8>(controls.brake, CarControlBlock::fullPedal);
    controls.steering =
        std::clamp<i16>(controls.steering, -CarControlBlock::fullLock, CarControlBlock::fullLock);
    return controls;
}

// A record is carried back when its sender's clock is ahead of ours.
CarStateRecord RemoteCar::CarriedTo(f32 now, f32 later) const {
    const f32 age = std::clamp(now - newest->time, -longestCarry, longestCarry) + later;

    // One step of dq/dt = spin q / 2.
    const Quaternion q = newest->Rotation();
    v4f change = spin * q.w + cross(spin, q);
    change.w = -dot(spin, q);

    CarStateRecord carried = *newest;
    carried.SetPose(newest->Position() + (velocity + acceleration * (age / 2)) * age,
                    {q + change * (age / 2)});
    return carried;
}

void RemoteCar::GiveMotion(RigidBodyState& body, f32 now, f32 later) const {
    const f32 age = newest ? std::clamp(now - newest->time, 0.0f, longestCarry) + later : 0;
    body.velocity = IsSilent(now) ? v4f{} : velocity + acceleration * age;
    body.angularVelocity = IsSilent(now) ? v4f{} : spin;
}

}  // namespace corvanta
