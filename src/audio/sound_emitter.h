#pragma once

#include "cars/car_visual.h"

namespace corvanta {

// A source of sound that follows a car. The audio manager drives it from its construction to its destruction.
class SoundEmitter : public EngineSound {
public:
    ~SoundEmitter() override;
    SoundEmitter(const SoundEmitter&) = delete;
    SoundEmitter& operator=(const SoundEmitter&) = delete;

    virtual void update() = 0;  // once a frame
    virtual void setCar(CarModel* newCar) = 0;
    virtual void start() = 0;  // with a race's first frame
    virtual void stop() = 0;
    virtual void setPaused(bool on) = 0;

    // Where this frame's picture shows the car, to match the listeners: the simulation has stepped on since.
    v4f carPosition() const;
    v4f carVelocity() const;

    CarModel* car = nullptr;
    int variant = -1;

protected:
    SoundEmitter();
};

// From a driver's "soundid": 0 to 9 are the teams' engines, and the historic ones follow.
constexpr int EngineSoundVariant(int soundId) { return soundId < 20 ? soundId / 2 : soundId - 10; }

}  // namespace corvanta
