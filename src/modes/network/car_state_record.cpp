#include "modes/network/car_state_record.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "race/car/car_logic.h"

namespace corvanta {
namespace {

f32 rotationLength(const f32 (&parts)[4]) {
    return std::sqrt(parts[0] * parts[0] + parts[1] * parts[1] + parts[2] * parts[2] + parts[3] * parts[3]);
}

}  // namespace

Quaternion CarStateRecord::Rotation() const {
    return {v4f{rotation[1], rotation[2], rotation[3], rotation[0]} * (1 / rotationLength(rotation))};
}

void CarStateRecord::SetPose(v4f place, const Quaternion& turn) {
    std::ranges::copy(std::array{place.x, place.y, place.z}, position);
    std::ranges::copy(std::array{turn.w, turn.x, turn.y, turn.z}, rotation);
}

bool CarStateRecord::IsSound() const {
    constexpr f32 tolerance = 0.1f;
    const auto isFinite = [](f32 number) { return std::isfinite(number); };
    return isFinite(time) && std::ranges::all_of(position, isFinite) &&
           std::abs(rotationLength(rotation) - 1) < tolerance;
}

CarStateRecord CaptureCarRecord(const CarLogic& car, f32 sessionTime) {
    CarStateRecord record{.time = sessionTime, .controls = car.GetControls()};
    record.SetPose(car.Position(), Quaternion::FromMatrix(car.dynamics.state.rows));
    return record;
}

void ApplyCarRecord(const CarStateRecord& record, RigidBodyState& body) {
    body.position = record.Position();
    body.rows = Matrix::FromQuaternion(record.Rotation());
}

void BlendCarRecord(CarStateRecord& stored, const CarStateRecord& received, f32 share) {
    stored.SetPose(received.Position() * share + stored.Position() * (1 - share),
                   Quaternion::Slerp(stored.Rotation(), received.Rotation(), share));
}

}  // namespace corvanta
