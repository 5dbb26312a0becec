#include "modes/network/predicted_car.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "modes/network/remote_car.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

// The filter. Each record removes the first share of its error from the pose, and the second from the speed.
constexpr f32 alpha = 0.3f, beta = 0.05f;

// With a larger error than this, in m and rad, or on its side, the car has hit something that only the master
// knows of.
constexpr f32 farthest = 4, widestTurn = 0.7f;
constexpr f32 lowestUp = 0.5f;

constexpr f64 shortestStep = 0.005;  // s; the session's clock is sometimes set back

f32 headingOf(const Matrix& rows) { return std::atan2(rows.r2.x, rows.r2.z); }
f32 turnBetween(f32 from, f32 to) { return std::remainder(to - from, 2 * std::numbers::pi_v<f32>); }

void turnBy(RigidBodyState& body, f32 angle) { body.rows = Matrix::RotationY(angle) * body.rows; }

}  // namespace

void PredictedCar::Begin(const RigidBodyState& body, f64 time) {
    const f32 turnRate = dot(body.angularVelocity, body.Up()), heading = headingOf(body.rows);
    for (u32 steps = 0; steps < moments.size(); ++steps) {
        const f32 ago = f32(steps) * GameClock::Step();
        moments[(newest - steps) % moments.size()] = {time - ago, body.position - body.velocity * ago,
                                                      heading - turnRate * ago};
    }
}

PredictedCar::Moment PredictedCar::At(f64 time) const {
    u32 steps = 1;
    while (steps + 1 < moments.size() && Ago(steps).time > time)
        ++steps;
    const Moment &from = Ago(steps), &to = Ago(steps - 1);
    const f32 share = f32((time - from.time) / std::max(to.time - from.time, shortestStep));
    return {time, from.position + (to.position - from.position) * share,
            from.heading + turnBetween(from.heading, to.heading) * share};
}

bool PredictedCar::Follow(RigidBodyState& body, f64 time, const CarStateRecord& record, bool isTouching) {
    // The session's time goes on while this machine makes no step.
    const f32 missed = f32(time - Ago(0).time) - GameClock::Step();
    if (missed > RemoteCar::longestCarry)
        return false;
    body.position = body.position + body.velocity * missed;
    turnBy(body, dot(body.angularVelocity, body.Up()) * missed);
    moments[++newest % moments.size()] = {time, body.position, headingOf(body.rows)};
    if (std::exchange(comparedTime, record.time) == record.time)
        return true;

    const Moment then = At(record.time);
    const Matrix rows = Matrix::FromQuaternion(record.Rotation());
    v4f error = record.Position() - then.position;
    error.y = 0;  // the ground takes care of the height
    const f32 turn = turnBetween(then.heading, headingOf(rows));
    if (length(error) > farthest || std::abs(turn) > widestTurn || rows.r1.y < lowestUp)
        return false;

    // A wrong speed has led the car farther away since the record, unless something is holding it.
    const f32 growth = isTouching ? 0 : beta / (RemoteCar::recordInterval * GameClock::Step());
    const auto shareAt = [&](f64 moment) {
        return alpha + growth * f32(std::max(moment - record.time, 0.0));
    };
    for (Moment& moment : moments) {
        moment.position = moment.position + error * shareAt(moment.time);
        moment.heading += turn * alpha;
    }
    body.position = body.position + error * shareAt(time);
    body.velocity = body.velocity + error * growth;
    turnBy(body, turn * alpha);
    return true;
}

}  // namespace corvanta
