#pragma once

#include <span>
#include <vector>

#include "render/shaders/raindrop_shader.h"

namespace corvanta {

// Drops of one kind on a lens.
class RainEmitter {
public:
    struct Range {
        f32 At(f32 share) const { return least + (most - least) * share; }
        f32 least, most;
    };

    struct Settings {
        u32 capacity;
        u32 spawnPerFrame;
        Range duration;    // frames
        Range alpha;       // at first, of 128
        Range size;        // pixels
        bool moving;       // they run down, and outwards with speed
        f32 initialStick;  // 1 holds a drop against the wind; it wears off
    };

    struct Lens {
        f32 width, height;  // pixels
        f32 speed;          // metres since the last frame
    };

    explicit RainEmitter(const Settings& kind);

    void Update(const Lens& lens, f32 spawnScale);  // the scale makes new drops faster
    std::span<const LensDrop> Drawn() const { return drawn; }
    u32 Capacity() const { return settings.capacity; }

    bool enabled = false;  // new drops appear
    u32 target = 0;        // until there are this many

private:
    struct RainDrop {
        f32 x = 0, y = 0;  // pixels from the view's centre
        f32 seed = 0, size = 0;
        f32 fall = 0;
        f32 life = 0, fadeStep = 0;  // its alpha; dead at 0 and below
        f32 stick = 0;
    };

    RainDrop NewDrop(const Lens& lens, f32 spawnScale) const;
    void Age(RainDrop& drop, const Lens& lens);

    const Settings settings;
    std::vector<RainDrop> drops;
    std::vector<LensDrop> drawn;
    u32 alive = 0;
};

}  // namespace corvanta
