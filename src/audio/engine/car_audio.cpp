#include "audio/engine/car_audio.h"

#include "audio/audio_manager.h"
#include "audio/engine/engine_audio.h"
#include "audio/engine/simple_engine_audio.h"
#include "cars/car_model.h"
#include "database/driver.h"
#include "physics/car/failures.h"

namespace corvanta {

void CarAudio::update() {
    if (state == State::Idle || paused)
        return;
    if (car->logic->zone == Zone::Garage)
        return silence();

    voices.place.setPosition(carPosition());
    voices.place.setVelocity(carVelocity());
    followStall();
    EngineInput input = EngineInput::of(*car->dynamics);
    input.starting = state == State::StartRequested;
    follow(input);
    voices.place.commit();

    if (input.starting) {
        if (!engineDead)
            setEngineRunning(true);
        onStarted();
        state = State::Running;
    }
}

void CarAudio::setCar(CarModel* newCar) {
    const SoundLock held;
    silence();
    car = newCar;
    variant = EngineSoundVariant(car->driver ? car->driver->soundid : 0);
    takeVariant();
    engineDead = engineHasStopped();
    if (!engineDead)
        withEffect(clunkVoice(), SE_GearClunk);
}

void CarAudio::start() {
    if (state == State::Idle)
        state = State::StartRequested;
}

void CarAudio::stop() {
    silence();
    state = State::Idle;
}

void CarAudio::setPaused(bool on) {
    if (state != State::Idle)
        voices.setPaused(on);
    paused = on;
}

void CarAudio::silence() {
    if (state != State::Running)
        return;
    voices.stop();
    onSilenced();
    state = State::StartRequested;
}

bool CarAudio::engineHasStopped() const { return car->dynamics->failures & EngineStopped; }

void CarAudio::followStall() {
    constexpr EngineNoteModel::Note stall{.level = snd::fullLevel, .pitch = 1792};
    if (engineHasStopped() == engineDead)
        return;
    engineDead = !engineDead;
    if (engineDead) {
        setEngineRunning(false);
        playNote(withEffect(clunkVoice(), SE_Stall), stall);
        return;
    }
    withEffect(clunkVoice(), SE_GearClunk);
    if (state == State::Running)
        setEngineRunning(true);
}

std::unique_ptr<EngineSound> CreateEngineSound(CarModel& car, bool mayBeDetailed) {
    if (car.role == CarModelRole::Ghost)
        return nullptr;
    if (mayBeDetailed && car.viewIndex >= 0)
        return std::make_unique<EngineAudio>(&car);
    return std::make_unique<SimpleEngineAudio>(&car);
}

}  // namespace corvanta
