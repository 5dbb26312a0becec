#pragma once

#include "audio/engine/car_audio.h"
#include "audio/engine/chassis_sounds.h"
#include "sound/iop_audio_stream.h"

namespace corvanta {

// The watched car's sound: its engine in layers, gears, wind and load, and everything that its chassis meets.
class EngineAudio final : public CarAudio {
public:
    explicit EngineAudio(CarModel* forCar);  // it becomes the audio manager's focus emitter
    ~EngineAudio() override;

private:
    void takeVariant() override;
    void follow(const EngineInput& input) override;
    void setEngineRunning(bool running) override;
    void onStarted() override { speedLayer.play(); }
    void onSilenced() override;
    SoundProxy& clunkVoice() override { return clunk; }

    SoundProxy& addLoop() { return voices.addForOutputMode(-1); }
    SoundProxy& addEffect() { return voices.addForOutputMode(-2); }
    SoundProxy* addPop() { return &withEffect(addEffect(), SE_Pop); }
    void chooseSample();
    void setEngineVoice();
    void playGearSounds();
    void cueBackfire();

    static inline int lastPopLevel = 0;  // of any car

    EngineSoundModel model;
    EngineVoice& engine = voices.add<EngineVoice>();
    SoundProxy& speedLayer = withEffect(addLoop(), SE_Wind);
    SoundProxy& clunk = addEffect();
    SoundProxy* const pops[4] = {addPop(), addPop(), addPop(), addPop()};  // in turn
    BrakeSound brakes{addEffect()};
    SurfaceSounds surfaces{addEffect(), addEffect()};
    RainSounds rain{addEffect(), addEffect()};
    ImpactSounds impacts{addEffect(), addEffect()};
    SoundProxy& loadLayer = withEffect(addLoop(), SE_EngineLoad);
    IOPStreamVoice output;

    size_t nextPop = 0;
    int engineSample = -1;  // the last one configured
};

}  // namespace corvanta
