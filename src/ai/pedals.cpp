#include "ai/ai_driver.h"

namespace corvanta {
namespace {

// A pedal goes down in proportion to a difference in speed, and is fully down at the ramp's width.
struct PedalRamp {
    f32 At(f32 difference) const { return std::clamp(start + difference / width * (1 - start), 0.0f, 1.0f); }

    f32 width;  // m/s
    f32 start;  // where the pedal begins, 0 to 1
};
constexpr PedalRamp throttleRamp{3, 0.00005f}, brakeRamp{18, 0.00005f}, reverseRamp{5, 0.4f};

}  // namespace

// Drivers don't tap the brakes. If a driver is only a little too fast he just lifts off, and he releases the
// brakes gradually unless the car slides.
void AIDriver::UpdateControls() {
    constexpr f32 leastBraking = 0.25f, release = 0.1f;  // of the pedal's travel; release is for one step
    constexpr f32 walk = 3;                              // m/s
    const f32 before = outputs.brake;
    ChoosePedal();
    if (!IsOnTrack() || motion.forwardSpeed < walk)
        return;
    if (before <= 0 && outputs.brake < leastBraking)
        outputs.brake = 0;
    outputs.brake = std::max(outputs.brake, std::min(before - release, GripLeftForBraking()));
    if (outputs.brake > 0)
        outputs.throttle = 0;
}

void AIDriver::ChoosePedal() {
    constexpr f32 reverseBelowSpeed = 1;  // m/s
    const f32 speed = motion.forwardSpeed, target = plan.targetSpeed;
    const f32 limit = std::min(target, plan.carsAheadLimit);
    outputs.throttle = outputs.brake = 0;
    if (speed < limit && limit != 0) {
        outputs.throttle = target >= tuning.flatOutSpeed ? 1 : throttleRamp.At(target - speed);
    } else if (target < 0 && speed < reverseBelowSpeed) {
        outputs.brake = reverseRamp.At(speed - target);  // in reverse this pedal drives the car backwards
        if (speed < 0)
            SetSteering(-outputs.steering);
    } else {
        outputs.brake = BrakeAmount();
    }
}

f32 AIDriver::BrakeAmount() const {
    const auto amount = [&](f32 wanted) {
        return wanted <= 0 ? 1 : brakeRamp.At(motion.forwardSpeed - wanted);
    };
    const f32 wanted =
        std::max(amount(plan.targetSpeed), plan.carsAheadValid ? amount(plan.carsAheadLimit) : 0);
    return wanted * GripLeftForBraking();
}

// Friction circle: grip that the tyres use for turning is missing for braking. When the tail steps out, as it
// does on worn tyres, the driver comes off the brakes.
f32 AIDriver::GripLeftForBraking() const {
    constexpr f32 standingGrip = 1.6f, downforceGrip = 0.0004f, mostUsed = 0.7f;
    constexpr f32 rearAxle = 1.2f;                         // m behind the car's reference point
    constexpr f32 leastSlide = 1, slideForSpeed = 0.025f;  // m/s sideways, or a share of his speed if more
    const f32 speed = motion.forwardSpeed;
    const f32 turning = car.dynamics.state.angularVelocity.y;
    const f32 grip = car.dynamics.WornGrip() * gravity * (standingGrip + downforceGrip * speed * speed);
    const f32 used = std::min(std::abs(speed * turning) / grip, mostUsed);
    const f32 slide = std::abs(work.forward.Cross(motion.velocity) - rearAxle * turning);
    const f32 steadySlide = std::max(leastSlide, slideForSpeed * speed);
    return std::sqrt(1 - used * used) * std::clamp((3 - slide / steadySlide) / 2, 0.0f, 1.0f);
}

void AIDriver::PublishControls() {
    controls.SetThrottle(outputs.throttle);
    controls.SetBrake(outputs.brake);
    controls.SetSteering(outputs.steering);
    controls.buttons = CarControlBlock::ByAI;
}

}  // namespace corvanta
