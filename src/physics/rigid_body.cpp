#include "physics/rigid_body.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/data_registry.h"
#include "core/text/string.h"

namespace corvanta {
namespace {

constexpr f32 fastest = 150;     // m/s
constexpr f32 fastestTurn = 30;  // rad/s

v4f normalise(v4f v) { return v * (1 / length(v)); }

void limitLength(v4f& v, f32 longest) {
    if (dot(v, v) > longest * longest)
        v *= longest / length(v);
}

// False for NaN as well.
bool isSensible(v4f v) {
    constexpr f32 most = RigidBodyState::beyondAnyMap;
    return std::abs(v.x) <= most && std::abs(v.y) <= most && std::abs(v.z) <= most && std::abs(v.w) <= most;
}

}  // namespace

bool RigidBodyState::IsSound() const {
    const f32 volume = dot(rows.r0, cross(rows.r1, rows.r2));  // 1 for a rotation, NaN if a part is
    return volume > 0.5f && volume < 2 &&
           std::ranges::all_of(
               std::array{rows.r0, rows.r1, rows.r2, rows.r3, position, velocity, angularVelocity},
               isSensible);
}

RigidBody::RigidBody(StringRef name) : key(hashStrings(name, ".rigidbody")) {
    DataRegistry::Publish(key, &state, sizeof state);
}

RigidBody::~RigidBody() { DataRegistry::Withdraw(key); }

void RigidBody::Integrate(f32 h) {
    // Without the gyroscopic term: explicit steps would gain energy from it.
    const v4f turn = state.ToBody(torque);
    state.angularVelocity +=
        state.ToWorld({turn.x / inertia.x, turn.y / inertia.y, turn.z / inertia.z, 0}) * h;
    state.velocity += force * (h / mass);
    limitLength(state.angularVelocity, fastestTurn);
    limitLength(state.velocity, fastest);
    state.position += state.velocity * h;

    const v4f spin = state.angularVelocity * h;
    const v4f forward = normalise(state.Forward() + cross(spin, state.Forward()));
    const v4f up = state.Up() + cross(spin, state.Up());
    state.rows.r0 = normalise(cross(up, forward));
    state.rows.r1 = cross(forward, state.rows.r0);
    state.rows.r2 = forward;
    force = torque = {};
}

bool RigidBody::CheckState() {
    if (state.IsSound()) {
        soundRows = state.rows;
        soundPosition = state.position;
        return true;
    }
    state.rows = soundRows;
    state.position = soundPosition;
    state.velocity = state.angularVelocity = {};
    return false;
}

}  // namespace corvanta
