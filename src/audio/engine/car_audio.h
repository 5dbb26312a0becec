#pragma once

#include "audio/engine/car_voices.h"
#include "audio/sound_emitter.h"

namespace corvanta {

// The base of a car's detailed and its simple sound: decides when they run, pause and fall silent.
class CarAudio : public SoundEmitter {
public:
    void update() final;
    void setCar(CarModel* newCar) final;
    void start() final;
    void stop() final;
    void setPaused(bool on) final;

protected:
    CarAudio(int voiceCount, SoundBus bus) : voices(voiceCount, bus) {}

    virtual void takeVariant() = 0;  // the car has changed
    virtual void follow(const EngineInput& input) = 0;
    virtual void setEngineRunning(bool running) = 0;  // plays or stops the voices of a live engine
    virtual void onStarted() {}
    virtual void onSilenced() {}           // all voices have been stopped
    virtual SoundProxy& clunkVoice() = 0;  // it plays the stall too

    CarVoices voices;

private:
    enum class State { Idle, StartRequested, Running };

    void silence();  // until the next update outside the garage
    bool engineHasStopped() const;
    void followStall();

    State state = State::Idle;
    bool paused = false;
    bool engineDead = false;
};

// The sound that a car's visual owns; null for a ghost. Only a car with a view can have the detailed one.
std::unique_ptr<EngineSound> CreateEngineSound(CarModel& car, bool mayBeDetailed);

}  // namespace corvanta
