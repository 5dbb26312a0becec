#include "platform/sound/space.h"

#include "platform/numbers.h"

namespace platform::sound {
namespace {

constexpr f32 speedOfSound = 340;  // m/s

f32 dot(Space::Vector a, Space::Vector b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

Hearing hear(const Space::Placement& source, const Space::Listener& listener) {
    const Space::Vector offset{source.position.x - listener.position.x,
                               source.position.y - listener.position.y,
                               source.position.z - listener.position.z};
    const f32 distance = std::sqrt(dot(offset, offset));
    const Space::Vector direction = safeNormalise(offset);
    const f32 nearest = std::max(source.minDistance, 0.0f), reach = std::max(distance, nearest);

    const f32 fade = safeDivide(source.maxDistance - distance, source.maxDistance - nearest);
    const f32 gain = safeDivide(nearest, reach) * std::clamp(fade, 0.0f, 1.0f);
    const f32 side = std::clamp(dot(direction, listener.right) * safeDivide(distance, reach), -1.0f, 1.0f);
    const f32 doppler = safeDivide(speedOfSound + dot(listener.velocity, direction),
                                   std::max(speedOfSound + dot(source.velocity, direction), 0.0f));
    return {Stereo{std::sqrt((1 - side) / 2), std::sqrt((1 + side) / 2)} * gain,
            std::clamp(doppler, 0.5f, 2.0f)};
}

}  // namespace

void Space::update() {
    emitters.forEach([&](i32, Emitter& emitter) {
        emitter.hearing.gain = {};
        f32 loudest = 0;
        listeners.forEach([&](i32, const Listener& listener) {
            if (!listener.enabled)
                return;
            const auto [gain, doppler] = hear(emitter.committed, listener);
            emitter.hearing.gain += gain;
            if (const f32 power = gain.left * gain.left + gain.right * gain.right; power > loudest) {
                loudest = power;
                emitter.hearing.doppler = doppler;
            }
        });
    });
}

Hearing Space::hearingOf(i32 id) const {
    const Emitter* const emitter = emitters.find(id);
    return emitter ? emitter->hearing : Hearing{.gain = {}};
}

}  // namespace platform::sound
