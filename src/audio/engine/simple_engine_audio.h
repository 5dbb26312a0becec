#pragma once

#include "audio/engine/car_audio.h"

namespace corvanta {

// The sound of a car that isn't watched: three loops of its engine, cross-faded by revs and throttle, its
// load and its gears.
class SimpleEngineAudio final : public CarAudio {
public:
    explicit SimpleEngineAudio(CarModel* forCar);

private:
    void takeVariant() override;
    void follow(const EngineInput& input) override;
    void setEngineRunning(bool running) override;
    SoundProxy& clunkVoice() override { return clunk; }

    SoundProxy& addVoice();

    SimpleEngineSoundModel model;
    SoundProxy& low = addVoice();
    SoundProxy& high = addVoice();
    SoundProxy& base = addVoice();
    SoundProxy& clunk = addVoice();
    SoundProxy& pop = withEffect(addVoice(), SE_RivalPop);
    SoundProxy& spare = addVoice();  // never played
    SoundProxy& loadLayer = withEffect(addVoice(), SE_EngineLoad);
};

}  // namespace corvanta
