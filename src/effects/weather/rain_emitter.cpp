#include "effects/weather/rain_emitter.h"

#include <cmath>

#include "core/maths/random.h"

namespace corvanta {

RainEmitter::RainEmitter(const Settings& kind) : settings(kind), drops(kind.capacity) {
    drawn.reserve(drops.size());
}

void RainEmitter::Update(const Lens& lens, f32 spawnScale) {
    drawn.clear();
    u32 spawned = 0;
    for (RainDrop& drop : drops) {
        if (drop.life > 0) {
            Age(drop, lens);
            alive -= !(drop.life > 0);
        } else if (enabled && alive < target && spawned < settings.spawnPerFrame) {
            drop = NewDrop(lens, spawnScale);
            alive++;
            spawned++;
        }
    }
}

RainEmitter::RainDrop RainEmitter::NewDrop(const Lens& lens, f32 spawnScale) const {
    RainDrop drop;
    drop.fall = RandomFloat() * spawnScale;
    drop.x = (RandomFloat() - 0.5f) * lens.width;
    drop.y = (RandomFloat() - 0.5f) * lens.height;
    drop.seed = RandomFloat();
    const f32 weight = RandomFloat();
    drop.life = settings.alpha.At(weight);
    drop.size = settings.size.At(weight);
    drop.fadeStep = drop.life / settings.duration.At(drop.seed);
    drop.stick = settings.initialStick;
    return drop;
}

void RainEmitter::Age(RainDrop& drop, const Lens& lens) {
    constexpr f32 runsDown = 0.1f, stickWear = 0.02f;  // in a frame
    constexpr f32 margin = 30;                         // pixels
    drop.life -= drop.fadeStep;
    if (drop.life < 0)
        return;
    if (settings.moving) {
        const f32 wind = lens.speed * (1 - drop.stick) * (1 - drop.stick) * drop.fall;
        drop.y += drop.fall * runsDown;
        drop.x += drop.x / (lens.width / 2) * wind;
        drop.y += drop.y / (lens.height / 2) * wind;
        if (drop.stick > 0)
            drop.stick -= stickWear;
        if (std::abs(drop.x) > lens.height + margin || std::abs(drop.y) > lens.width + margin)
            drop.life = 0;
    }
    drawn.push_back(LensDrop::Make(drop.x, drop.y, drop.seed, drop.size, u8(drop.life)));
}

}  // namespace corvanta
