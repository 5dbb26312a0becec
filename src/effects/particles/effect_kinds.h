#pragma once

#include <array>

#include "effects/particles/particle_effect.h"

namespace corvanta {

// The game's particle effects. Whatever they take by reference belongs to their owner, who keeps it up to
// date.

// A dark puff from a front wheel.
class BrakeDustEffect : public ParticleEffect {
public:
    BrakeDustEffect(const Matrix& wheelMatrix, const v4f& carVelocity);

private:
    void OnUpdate() override;

    const Matrix& wheel;
    const v4f& velocity;
};

// Chunks and a cloud of what a tyre runs on.
class SurfaceEffect : public ParticleEffect {
public:
    enum class Kind { Gravel, Grass, Water, Skid };

    struct Tyre {
        Matrix matrix;
        v4f velocity;       // of its car
        v4f acceleration;   // centripetal, in a bend
        i32 surface = 0;    // when it changes, the effect starts afresh
        f32 intensity = 0;  // the cloud reaches its full rate at 10, the chunks at 20
    };

    SurfaceEffect(Kind kind, const Tyre& source);

    void CatchUp();  // as if it had run for a while; does nothing unless it runs

private:
    void OnStart() override;
    void OnUpdate() override;

    const Tyre& tyre;
    i32 surfaceAtStart = 0;
};

struct Exhausts {
    Matrix At(size_t exhaust) const;

    const Matrix& car;
    std::array<v4f, 2> offsets;  // in the car's frame
};

// Flames at both exhausts.
class BackfireEffect : public ParticleEffect {
public:
    explicit BackfireEffect(const Exhausts& carExhausts);

private:
    void OnUpdate() override;
    void OnStopping() override { OnUpdate(); }

    const Exhausts exhausts;
};

// A broken engine: smoke and flames from one exhaust, by turns, for half a minute.
class BlowoutEffect : public ParticleEffect {
public:
    explicit BlowoutEffect(const Exhausts& carExhausts);

private:
    void OnStart() override;
    void OnUpdate() override;

    const Exhausts exhausts;
    size_t burningExhaust = 0;
};

// The spray from a bottle on the podium.
class ChampagneEffect : public ParticleEffect {
public:
    explicit ChampagneEffect(const Matrix& bottleMatrix);

private:
    void OnUpdate() override { System(0)->emitterMatrix = bottle; }

    const Matrix& bottle;
};

}  // namespace corvanta
