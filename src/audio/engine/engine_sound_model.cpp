#include "audio/engine/engine_sound_model.h"

#include "core/maths/units.h"
#include "physics/car/car_dynamics_state.h"
#include "platform/numbers.h"
#include "sound/sound_client.h"

namespace corvanta {
namespace {

constexpr f32 rpmPerRadian = 9.549297f;  // a second
constexpr f32 fullSound = snd::fullLevel;

f32 pitchOfRate(f32 samplesPerSecond) { return samplesPerSecond * snd::unitPitch / snd::outputRate; }

// A one-pole filter: the value covers one part in `slowness` of the distance to the target.
void easeSound(f32& value, f32 target, f32 slowness) { value = ((slowness - 1) * value + target) / slowness; }

// Pitch and level come from one random number.
EngineNoteModel::Note drawGearSound(int highestPitch, int peak, f32 spread) {
    const int random = platform::nextRandom();
    return {.level = f32(peak - random % int(f32(peak) * spread)), .pitch = f32(highestPitch - random % 512)};
}

}  // namespace

f32 audibleValue(f32 published) { return std::isfinite(published) ? std::clamp(published, -1e4f, 1e4f) : 0; }

f32 maxRpmOf(const CarDynamicsState& car) { return audibleValue(car.maxEngineSpeed) * rpmPerRadian; }

EngineInput EngineInput::of(const CarDynamicsState& car) {
    return {.gear = car.gear,
            .rpm = audibleValue(car.engineSpeed) * rpmPerRadian,
            .wheelKmh = std::max(0.0f, audibleValue(car.rollingSpeed)) / wheelCount * kmhPerMetreASecond,
            .groundKmh = audibleValue(car.speed) * kmhPerMetreASecond,
            .throttle = std::clamp(audibleValue(car.throttle), -1.0f, 1.0f),
            .load = std::max(0.0f, audibleValue(car.engineLoad)),
            .atLimiter = car.throttle > 0 && car.revLimit > 0 && car.engineSpeed >= car.revLimit};
}

void EngineNoteModel::tune(const EngineTuning& newTuning, f32 lowEnd, f32 highEnd) {
    tuning = newTuning;
    lowRpm = lowEnd;
    highRpm = highEnd;
}

void EngineNoteModel::advance(const EngineInput& input, f32 leastVolume, f32 popSpread) {
    constexpr int highestClunk = 1024, highestPop = 3763;
    wobble.step();
    EngineInput shifted = input;
    followGear(shifted);
    followLimiter(shifted);
    followEngine(shifted);
    setEngineNote(leastVolume);
    setLoadLayer();
    if (shiftEvent == Shift::Up)
        clunk = drawGearSound(highestClunk, tuning.clunkPeak, 0.5f);
    else if (shiftEvent == Shift::Down)
        pop = drawGearSound(highestPop, tuning.popPeak, popSpread);
}

void EngineNoteModel::easeLayer(f32& level, f32 share) { easeSound(level, share * fullSound, 4); }

f32 EngineNoteModel::highness() const {
    return std::clamp(platform::safeDivide(rpm - lowRpm, highRpm - lowRpm), 0.0f, 1.0f);
}

// An up-shift dips the note and closes the throttle; a down-shift blips the throttle, which changes the
// input.
void EngineNoteModel::followGear(EngineInput& input) {
    constexpr f32 upShiftDip = 4000, downShiftDip = 3000;  // rpm
    constexpr f32 upShiftDecay = 0.95f;
    shiftEvent = Shift::None;
    if (input.starting) {
        gear = input.gear;
        shiftCounter = 0;
        shiftDip = 0;
    }
    if (shiftCounter == 0 && input.gear != gear) {
        const bool up = input.gear > gear;
        const int coin = platform::truncToInt(rpm * 1000) & 1;
        shiftEvent = up ? Shift::Up : Shift::Down;
        shiftCounter = (up ? tuning.upShiftUpdates - coin : coin - tuning.downShiftUpdates) / shiftDivider;
        if (rpm > quietRpm)
            shiftDip = up ? upShiftDip : downShiftDip;
        if (!up)
            input.throttle = tuning.downShiftThrottle;
        return;
    }
    if (shiftCounter == 0)
        return;

    if (shiftCounter > 0) {
        shiftCounter--;
        shiftDip *= upShiftDecay;
        smoothedThrottle *= upShiftDecay;
    } else {
        shiftCounter++;
        input.rpm += tuning.downShiftLift;
        input.throttle = tuning.downShiftThrottle;
    }
    if (shiftCounter == 0) {
        gear = input.gear;
        shiftDip = 0;
    }
}

// The limiter cuts the ignition ten times a second, so that the engine stutters.
void EngineNoteModel::followLimiter(EngineInput& input) {
    constexpr int period = 5, firing = 4;  // updates
    constexpr f32 fall = 1400;             // rpm
    limiterUpdates = input.atLimiter ? limiterUpdates % period + 1 : 0;
    if (limiterUpdates > firing) {
        input.rpm -= fall;
        input.throttle = 0;
    }
}

void EngineNoteModel::followEngine(const EngineInput& input) {
    constexpr f32 riseScale = 0.045f, loadScale = 0.7f;
    constexpr f32 leastMix = 0.1f, mostMix = 0.9f;
    constexpr f32 fullThrottleRpm = 10000;  // below it the revs count as throttle too

    const f32 before = rpm;
    easeSound(rpm, input.rpm, 2);
    rise = std::min(1.0f, std::max(0.0f, rpm - before) / f32(std::max(1, 8 - gear)) * riseScale);

    throttle = input.throttle;
    if (!isShifting())
        easeSound(smoothedThrottle, throttle, 8);
    if (rpm < fullThrottleRpm)
        easeSound(smoothedThrottle, input.rpm / fullThrottleRpm, 2);
    mix = smoothedThrottle * (mostMix - leastMix) + leastMix;

    easeSound(load, rpm > quietRpm && tuning.loadEnabled ? std::min(1.0f, input.load * loadScale) : 0, 8);
}

void EngineNoteModel::setEngineNote(f32 leastVolume) {
    constexpr f32 byRevs = 10500, atIdle = 3000, byRise = 2500, byThrottle = 19000;
    constexpr f32 openThrottle = 0.1f, loadCut = 0.1f;

    const f32 revs = std::clamp(platform::safeDivide(rpm, highRpm), -1.0f, 1.0f);
    const f32 driven = throttle > openThrottle ? throttle * throttle * byThrottle : 0;
    const f32 free = std::max(revs * revs * byRevs, atIdle) + rise * byRise + driven;
    const f32 target = (shiftCounter < 0 ? fullSound : std::max(free, leastVolume)) * (1 - load * loadCut);
    easeSound(engine.level, target, limiterUpdates > 0 ? 2 : engine.level < target ? 4 : 16);
    engine.level = std::min(engine.level, fullSound);
    engine.pitch =
        pitchOfRate(std::min(rpm - wobble.value * shiftDip, tuning.topRpm) / tuning.topRpm * tuning.topRate);
}

void EngineNoteModel::setLoadLayer() {
    constexpr f32 mostFall = 700, mostRise = 2100;
    constexpr f32 basePitch = 2000, kneeRpm = 5000, rpmPerPitchUnit = 20;

    const f32 half = load * tuning.loadLayerScale / 2;
    const f32 target = std::min(smoothedThrottle * half + half, fullSound);
    loadLayer.level = std::clamp(target, loadLayer.level - mostFall, loadLayer.level + mostRise);
    loadLayer.pitch = basePitch - wobble.value * tuning.wobbleDepth +
                      std::trunc(std::max(0.0f, rpm - kneeRpm) / rpmPerPitchUnit);
}

void EngineSoundModel::setUp(const DetailedEngine& newRow, f32 maxRpm) {
    row = newRow;
    tune(row.tuning, maxRpm * row.lowShare, maxRpm * row.highShare);
}

void EngineSoundModel::update(const EngineInput& input, AcousticClass acoustics) {
    constexpr f32 leastVolume = 8000, popSpread = 0.25f;
    advance(input, leastVolume, popSpread);
    easeLayer(fullLoadLevel, load * mix);
    easeLayer(coastingLevel, coastingShare());
    easeLayer(highLevel, highShare() * (1 - load));
    easeLayer(lowLevel, lowShare() * (1 - load));
    setSpeedLayer(input.wheelKmh, acoustics);
    colourGearSounds(acoustics);
}

// Loudest at 100 km/h; at higher speeds the engine covers it.
void EngineSoundModel::setSpeedLayer(f32 kmh, AcousticClass acoustics) {
    constexpr f32 fallPerKmh = 70, mostRise = 3000, shiftWobble = 300;
    constexpr f32 byAcoustics[] = {1, 0.8f, 1, 0.75f, 0.6f, 0.3f};

    const f32 target = std::clamp(row.speedLayerPeak - std::min(kmh, 300.0f) * fallPerKmh, 0.0f, fullSound) *
                       std::min(kmh / 100, 1.0f) * (isShifting() ? 0.5f : 1) *
                       byAcoustics[int(acoustics) + 1];
    if (target > speedLayer.level)
        speedLayer.level = std::min(speedLayer.level + mostRise, target);
    else
        easeSound(speedLayer.level, target, 4);

    const f32 rate = kmh < 100 ? kmh / 100 * row.speedLayerRateAt100
                               : std::lerp(row.speedLayerRateAt100, row.speedLayerRateAt340,
                                           (std::min(kmh, 340.0f) - 100) / 290);
    speedLayer.pitch = pitchOfRate(rate) + (isShifting() ? wobble.value * shiftWobble : 0);
}

// Brighter on board; louder and deeper from outside.
void EngineSoundModel::colourGearSounds(AcousticClass acoustics) {
    struct Colour {
        f32 level, clunkPitch, popPitch;
    };
    constexpr Colour colours[] = {{0, 0, 0},       {0, 0, 0},       {0, 256, 256},
                                  {4000, -128, 0}, {4000, -128, 0}, {4000, -256, -128}};
    if (shiftEvent == Shift::None)
        return;
    const Colour& colour = colours[int(acoustics) + 1];
    Note& note = shiftEvent == Shift::Up ? clunk : pop;
    note.level = std::min(note.level + colour.level, fullSound);
    note.pitch += shiftEvent == Shift::Up ? colour.clunkPitch : colour.popPitch;
}

void SimpleEngineSoundModel::setUp(const SimpleEngine& row, f32 maxRpm) {
    tune(row.tuning, maxRpm * 0.8f, maxRpm);
}

void SimpleEngineSoundModel::update(const EngineInput& input) {
    constexpr f32 leastVolume = 0, popSpread = 0.5f;
    advance(input, leastVolume, popSpread);
    easeLayer(baseLevel, coastingShare());
    easeLayer(highLevel, highShare());
    easeLayer(lowLevel, lowShare());
}

}  // namespace corvanta
