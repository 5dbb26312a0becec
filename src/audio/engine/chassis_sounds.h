#pragma once

#include "audio/engine/car_voices.h"

// The watched car's sounds besides its engine. Each class borrows its voices, is updated once a frame, and is
// told when its owner has stopped them.
namespace corvanta {

struct WeatherState;

// Plays once for each hard stop from high speed.
class BrakeSound {
public:
    explicit BrakeSound(SoundProxy& ownVoice);

    void update(f32 throttle, f32 kmh);
    void onSilenced() { played = false; }

private:
    SoundProxy& voice;
    bool played = false;
};

// Squealing tyres, kerbs and gravel. Grass has no sound of its own.
class SurfaceSounds {
public:
    SurfaceSounds(SoundProxy& first, SoundProxy& second);

    void restart();  // for another car
    void update(const CarDynamicsState& car, const EngineInput& input);
    void onSilenced();

private:
    enum class State { None, Tarmac, TarmacSkid, Grass, GrassSkid, Gravel, Kerb };
    struct Wheels;

    State stateOf(const Wheels& wheels) const;
    void followSkid(const Wheels& wheels, f32 slide);
    void sound(const Wheels& wheels, const EngineInput& input, bool starting);
    void soundGravel(int wheelsInIt, const EngineInput& input, bool starting);
    void fadeOut(State quiet);

    SoundProxy &main, &stones;
    State state = State::None;
    bool stonesPlay = false;
    int skidLevel = 0;
    f32 skidPitch = 0;
    int mainLevel = 0, stonesLevel = 0;
};

// The hiss of a wet track, and the drops of another car's spray.
class RainSounds {
public:
    RainSounds(SoundProxy& hissVoice, SoundProxy& dropsVoice);

    void update(const WeatherState& weather, f32 sprayLevel, f32 kmh);
    void onSilenced() { hiss.playing = drops.playing = false; }

private:
    struct Loop {
        void set(bool wanted, EngineNoteModel::Note note);

        SoundProxy& voice;
        bool playing = false;
    };

    Loop hiss, drops;
};

// Blows and crashes, on two voices that rest between impacts.
class ImpactSounds {
public:
    ImpactSounds(SoundProxy& first, SoundProxy& second) : slots{{first}, {second}} {}

    void update(const CarDynamicsState& car);
    void onSilenced() { slots[0].coolDown = slots[1].coolDown = 0; }

private:
    struct Slot {
        SoundProxy& voice;
        int coolDown = 0;  // updates
    };

    Slot slots[2];
};

}  // namespace corvanta
