#pragma once

#include "audio/engine/engine_tables.h"
#include "audio/sound_ids.h"
#include "database/camera_modes.h"

// Turns a car's state into the levels (up to 32768) and pitches (4096 for 48,000 samples a second) of its
// engine's voices. All smoothing is per update, whatever the update's length.
namespace corvanta {

struct CarDynamicsState;

// The part of a car's state that its sounds depend on. Every value is finite.
struct EngineInput {
    static EngineInput of(const CarDynamicsState& car);

    int gear = 0;
    f32 rpm = 0;
    f32 wheelKmh = 0;   // as the wheels turn
    f32 groundKmh = 0;  // as the car moves
    f32 throttle = 0;   // negative under braking
    f32 load = 0;
    bool atLimiter = false;
    bool starting = false;  // the sound begins with this update, so its gear doesn't count as a shift
};

// A square wave of four updates, smoothed: the shudder of the drive train.
class SoundWobble {
public:
    void step() { value = (value + f32(++counter >> 1 & 1)) / 2; }

    f32 value = 0;

private:
    u32 counter = 0;
};

// The common part of the models for the watched car and for all others.
class EngineNoteModel {
public:
    enum class Shift { None, Up, Down };
    struct Note {
        f32 level = 0, pitch = 0;
    };

    Shift audibleShift() const { return rpm > quietRpm ? shiftEvent : Shift::None; }  // begun in this update
    bool isShifting() const { return shiftCounter != 0; }

    f32 rpm = 5000;  // smoothed
    f32 throttle = 0;
    f32 load = 0;  // smoothed
    int gear = 0;  // changes at a shift's end
    Note engine, loadLayer, clunk, pop;

protected:
    static constexpr f32 quietRpm = 2500;  // below it there is neither load nor a sound of the gears

    explicit EngineNoteModel(AcousticClass atStart)
        : shiftDivider(atStart == AcousticClass::Trackside ? 2 : 1) {}

    void tune(const EngineTuning& newTuning, f32 lowEnd, f32 highEnd);
    void advance(const EngineInput& input, f32 leastVolume, f32 popSpread);

    // The targets of the layers: shares of full level.
    f32 coastingShare() const { return 1 - mix; }
    f32 highShare() const { return highness() * mix; }
    f32 lowShare() const { return (1 - highness()) * mix; }
    static void easeLayer(f32& level, f32 share);

    EngineTuning tuning;
    SoundWobble wobble;
    Shift shiftEvent = Shift::None;
    f32 mix = 0.5f;  // of the driven layers against the coasting one

private:
    f32 highness() const;
    void followGear(EngineInput& input);
    void followLimiter(EngineInput& input);
    void followEngine(const EngineInput& input);
    void setEngineNote(f32 leastVolume);
    void setLoadLayer();

    const int shiftDivider;
    f32 lowRpm = 0, highRpm = 0;
    f32 smoothedThrottle = 0.5f;
    f32 rise = 0;            // how fast the revs climb, to 1
    int shiftCounter = 0;    // updates left; negative in a down-shift
    f32 shiftDip = 0;        // rpm
    int limiterUpdates = 0;  // since the limiter last cut the ignition; 0 below the limit
};

// The engine of the watched car.
class EngineSoundModel : public EngineNoteModel {
public:
    explicit EngineSoundModel(AcousticClass atStart) : EngineNoteModel(atStart) {}

    void setUp(const DetailedEngine& newRow, f32 maxRpm);
    void update(const EngineInput& input, AcousticClass acoustics);

    DetailedEngine row = {};
    f32 fullLoadLevel = 0, coastingLevel = 0, highLevel = 0, lowLevel = 0;
    Note speedLayer;

private:
    void setSpeedLayer(f32 kmh, AcousticClass acoustics);
    void colourGearSounds(AcousticClass acoustics);
};

// The engine of any other car.
class SimpleEngineSoundModel : public EngineNoteModel {
public:
    explicit SimpleEngineSoundModel(AcousticClass atStart) : EngineNoteModel(atStart) {}

    void setUp(const SimpleEngine& row, f32 maxRpm);
    void update(const EngineInput& input);

    f32 baseLevel = 0, highLevel = 0, lowLevel = 0;
};

f32 maxRpmOf(const CarDynamicsState& car);
f32 audibleValue(f32 published);  // 0 for a value that isn't finite; others are clamped to a safe range

}  // namespace corvanta
