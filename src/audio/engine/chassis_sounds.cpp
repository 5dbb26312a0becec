#include "audio/engine/chassis_sounds.h"

#include "physics/car/car_dynamics_state.h"
#include "physics/car/car_ground.h"
#include "platform/numbers.h"
#include "world/weather_state.h"

namespace corvanta {
namespace {

using platform::truncToInt;

constexpr int blowPitch = 1881;  // 22,050 samples a second

struct Impact {
    SoundEffect sound = SE_Crash;
    int level = 0;  // 0 for none
};

Impact impactOf(const CarDynamicsState& car) {
    constexpr f32 touchSpeed = 0.5f, crashSpeed = 10;  // m/s
    if (car.contactKind == NoContact && !car.contactFlag)
        return {};
    const f32 speed = audibleValue(car.contactKind == NoContact ? car.floorImpactSpeed : car.impactSpeed);
    if (car.contactKind == LooseWheel || car.contactKind == LoosePart)
        return {car.contactKind == LooseWheel ? SE_StruckByWheel : SE_StruckByPart,
                truncToInt(std::min(speed, 32.0f) * 1024)};
    if (speed < touchSpeed)  // the car rubs along a barrier
        return {};
    if (speed < crashSpeed)
        return {SE_LightContact, truncToInt(speed * 876) + 24000};
    return {SE_Crash, truncToInt(std::min(speed, 36.0f) * 688) + 8000};
}

}  // namespace

BrakeSound::BrakeSound(SoundProxy& ownVoice) : voice(withEffect(ownVoice, SE_HardBraking)) {
    voice.setPitch(blowPitch);
}

void BrakeSound::update(f32 throttle, f32 kmh) {
    constexpr f32 hardBraking = -0.8f, fromKmh = 160, readyThrottle = 0.5f, readyKmh = 80;
    if (throttle > readyThrottle || kmh < readyKmh)
        played = false;
    if (played || throttle >= hardBraking || kmh <= fromKmh)
        return;
    const int chance = (truncToInt(kmh) & 3) + 1;
    voice.setVolume(std::min(snd::fullLevel, truncToInt((kmh - fromKmh) * 60 * f32(chance))));
    voice.play();
    played = true;
}

// Totals over the four wheels.
struct SurfaceSounds::Wheels {
    explicit Wheels(const CarDynamicsState& car) {
        constexpr f32 audibleSlip = 25;
        for (int wheel = 0; wheel < wheelCount; wheel++) {
            const SurfaceKind kind = surfaceKind(car.surface[wheel]);
            on[kind]++;
            if (!(car.contactBits & groundedBits(wheel)) || !(car.slipAmount[wheel] > audibleSlip))
                continue;
            if (car.slipFlags & slidingBit(wheel)) {
                slide += 16384;
                skidsOnTarmac |= kind == OnTarmac;
            } else if (car.slipFlags & spinningBit(wheel)) {
                spin += 7680;
            }
        }
    }

    int on[OnGravel + 1] = {};  // number of wheels, by SurfaceKind
    int slide = 0, spin = 0;    // levels
    bool skidsOnTarmac = false;
};

SurfaceSounds::SurfaceSounds(SoundProxy& first, SoundProxy& second)
    : main(withEffect(first, SE_Kerb)), stones(second) {}

void SurfaceSounds::restart() {
    skidPitch = 900;
    skidLevel = mainLevel = stonesLevel = 0;
}

void SurfaceSounds::onSilenced() {
    state = State::None;
    stonesPlay = false;
}

void SurfaceSounds::update(const CarDynamicsState& car, const EngineInput& input) {
    const Wheels wheels(car);
    followSkid(wheels, car.slide);
    const State wanted = stateOf(wheels);
    if (wanted == State::Tarmac || wanted == State::Grass) {
        if (wanted != state)
            fadeOut(wanted);
        return;
    }

    const bool starting = wanted != state;
    state = wanted;
    if (starting) {
        main.stop();
        if (stonesPlay)
            stones.stop();
        stonesPlay = state == State::Gravel;
        stonesLevel = 0;
    }
    sound(wheels, input, starting);
    if (starting)
        main.play();
    if (starting && stonesPlay)
        stones.play();
}

SurfaceSounds::State SurfaceSounds::stateOf(const Wheels& wheels) const {
    if (!wheels.skidsOnTarmac) {
        if (wheels.on[OnGravel])
            return State::Gravel;
        if (wheels.on[OnKerb])
            return State::Kerb;
        if (wheels.on[OnGrass])
            return skidLevel ? State::GrassSkid : State::Grass;
    }
    return skidLevel ? State::TarmacSkid : State::Tarmac;
}

void SurfaceSounds::followSkid(const Wheels& wheels, f32 slide) {
    constexpr int mostSpinRise = 150, mostFall = 768;
    constexpr f32 mostPitchRise = 15, mostPitchFall = 25;
    int level = 0;
    f32 pitch = 500;
    if (wheels.slide) {
        level = std::min(snd::fullLevel, wheels.slide + wheels.spin / 2);
        pitch = 1800;
    } else if (wheels.spin) {
        const bool sideways = slide > 0.25f;
        level = std::min(sideways ? wheels.spin / 2 : wheels.spin, skidLevel + mostSpinRise);
        pitch = sideways ? 900 : 1000;
    }
    skidLevel = std::max(level, skidLevel - mostFall);
    skidPitch = std::clamp(pitch, skidPitch - mostPitchFall, skidPitch + mostPitchRise);
}

void SurfaceSounds::sound(const Wheels& wheels, const EngineInput& input, bool starting) {
    if (state == State::Gravel)
        return soundGravel(wheels.on[OnGravel], input, starting);
    if (starting)
        withEffect(main, state == State::Kerb ? SE_Kerb : SE_TyreSqueal);

    const f32 kmh = input.wheelKmh, squealKmh = std::min(kmh, 150.0f);
    f32 pitch;
    if (state == State::Kerb) {
        pitch = kmh * 5;
        mainLevel = starting ? 2000 : truncToInt((kmh * 30 + 20000 + f32(3 * mainLevel)) / 4);
    } else if (state == State::TarmacSkid) {
        pitch = squealKmh * 5 + skidPitch;
        mainLevel = skidLevel;
    } else {
        pitch = squealKmh * (starting ? 3 : 5) + 900;
        mainLevel = skidLevel / 2;
    }
    setNote(main, {f32(mainLevel), pitch});
}

void SurfaceSounds::soundGravel(int wheelsInIt, const EngineInput& input, bool starting) {
    const f32 kmh = input.groundKmh;
    const int thrown = std::min(snd::fullLevel, truncToInt(input.wheelKmh * f32(wheelsInIt) * 30));
    mainLevel = starting ? 8192 * wheelsInIt : (7 * mainLevel + 6144 * wheelsInIt) / 8;
    stonesLevel = starting ? thrown : (7 * stonesLevel + thrown) / 8;
    if (starting) {
        withEffect(main, kmh > 150 ? SE_GravelFast : SE_GravelSlow);
        withEffect(stones, SE_Stones);
    }
    setNote(main, {f32(mainLevel), kmh > 100 ? kmh * 14 : kmh > 5 ? kmh * 4 + 1000 : kmh * 200});
    setNote(stones, {f32(stonesLevel), input.wheelKmh * 12});
}

void SurfaceSounds::fadeOut(State quiet) {
    const auto fade = [](SoundProxy& voice, int& level) {
        constexpr i64 kept = 25060;  // of 32768, in one update
        level = int(level * kept / snd::fullLevel);
        voice.setVolume(level);
    };
    fade(main, mainLevel);
    fade(stones, stonesLevel);
    if (mainLevel + stonesLevel > 0)
        return;
    state = quiet;
    main.stop();
    stones.stop();
    stonesPlay = false;
}

RainSounds::RainSounds(SoundProxy& hissVoice, SoundProxy& dropsVoice)
    : hiss{withEffect(hissVoice, SE_Spray)}, drops{withEffect(dropsVoice, SE_Drops)} {}

void RainSounds::update(const WeatherState& weather, f32 sprayLevel, f32 kmh) {
    using std::trunc;
    constexpr f32 pitchAtRest = 1792, full = snd::fullLevel;
    const f32 wet = audibleValue(weather.wetlevel), rain = audibleValue(weather.rainlevel);
    const f32 spray = audibleValue(sprayLevel);
    const f32 hissLevel = trunc(kmh * (wet + rain) * 15) + trunc(rain * 7000) + trunc(wet * spray * 8000);
    hiss.set(wet + rain > 0, {std::min(full, hissLevel), trunc(2 * kmh) + pitchAtRest});
    drops.set(wet + rain > 0 && spray > 0,
              {std::min(full, spray * wet * 50000), trunc(kmh * 1.6f) + pitchAtRest});
}

void RainSounds::Loop::set(bool wanted, EngineNoteModel::Note note) {
    if (wanted)
        setNote(voice, note);
    if (wanted != playing)
        wanted ? voice.play() : voice.stop();
    playing = wanted;
}

// The voice with less rest left gets the impact, and the other voice only if the first can't play it.
void ImpactSounds::update(const CarDynamicsState& car) {
    Impact impact = impactOf(car);
    const auto offer = [&](Slot& slot, int ownRest, Slot& other, int otherRest) {
        if (slot.coolDown > 0) {
            slot.coolDown--;
        } else if (impact.level > 0 && !slot.voice.isPlaying()) {
            playNote(withEffect(slot.voice, impact.sound), {f32(impact.level), blowPitch});
            impact = {};
            slot.coolDown = ownRest;
            other.coolDown = std::max(otherRest, other.coolDown);
        }
    };
    const int first = slots[1].coolDown < slots[0].coolDown;
    offer(slots[first], 19, slots[1 - first], 7);
    offer(slots[1 - first], 17, slots[first], 11);
}

}  // namespace corvanta
