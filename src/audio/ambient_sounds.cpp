#include "audio/ambient_sounds.h"

#include <algorithm>
#include <utility>

#include "cars/car_model.h"
#include "core/time.h"
#include "platform/numbers.h"
#include "sound/sound_bank.h"

namespace corvanta {
namespace {

constexpr int crowdPriority = 100;
constexpr u64 crowdTick = 16, crowdSecond = 1000;  // ms

struct BurstForm {
    int mostExtraShots;
    int leastVolume, volumeSpread;
    int leastRest, restSpread;  // ticks until the next burst
};
constexpr BurstForm burstForms[] = {
    {3, 1024, 2048, 300, 256}, {4, 1536, 8192, 200, 128}, {5, 5632, 4096, 150, 64}};

int lapProgress(const CarLogicState& car) {
    constexpr int unitsPerLap = 127;
    return car.laps * unitsPerLap +
           platform::truncToInt(std::clamp(car.lapFraction, 0.0f, 1.0f) * unitsPerLap);
}

}  // namespace

// All choices of one update come from one random number.
struct CrowdReaction::Dice {
    int below(int count) const { return number % count; }
    int pan() const { return number & 2 ? -below(4096) : below(4096); }
    int phased(int volume) const { return number & 1 && mode == OutputMode::Surround ? -volume : volume; }

    OutputMode mode = OutputMode::Mono;
    int number = platform::nextRandom();
};

CrowdReaction::CrowdReaction(const BankSound& shot, const BankSound& cheer)
    : shotSound(shot), cheerVoice(crowdPriority, AmbienceBus) {
    cheerVoice.setSound(&cheer, true);
}

void CrowdReaction::resetTimers(u64 now) {
    const Dice dice;
    cheerActive = false;
    cheerTime = now + (16 + dice.below(32)) * crowdSecond;
    channels[0] = {.nextShot = now + (6 + dice.below(8)) * crowdSecond};
    channels[1] = {.nextShot = now + (9 + dice.below(8)) * crowdSecond};
}

void CrowdReaction::update(u64 now, CrowdKind kind, OutputMode mode) {
    const Dice dice{mode};
    updateCheer(now, dice);
    for (Channel& channel : channels)
        if (now > channel.nextShot)
            shoot(channel, now, kind, dice);
}

void CrowdReaction::updateCheer(u64 now, const Dice& dice) {
    if (cheerActive && now > cheerTime + 10 * crowdSecond) {
        cheerActive = false;
        cheerTime = now + (10 + dice.below(16)) * crowdSecond;
    } else if (!cheerActive && now > cheerTime) {
        cheerVoice.setVolume(dice.phased(24576 + dice.below(8192)));
        cheerVoice.setPan(dice.pan());
        cheerVoice.play();
        cheerActive = true;
        cheerTime = now;
    }
}

void CrowdReaction::shoot(Channel& channel, u64 now, CrowdKind kind, const Dice& dice) {
    const BurstForm& form = burstForms[int(kind)];
    if (channel.shotsLeft > 0) {
        channel.shotsLeft--;
    } else {
        channel.shotsLeft = 1 + dice.below(form.mostExtraShots);
        channel.volume = dice.phased(form.leastVolume + dice.below(form.volumeSpread));
        channel.pan = dice.pan();
    }
    SoundClient::playOneShot(&shotSound, channel.volume, int(i64(shotSound.basePitch) * 3 / 4), channel.pan,
                             AmbienceBus, crowdPriority);
    const int ticks =
        channel.shotsLeft > 0 ? 7 + dice.below(32) : form.leastRest + dice.below(form.restSpread);
    channel.nextShot = now + ticks * crowdTick;
}

AmbientSounds::AmbientSounds(BankSound& loop, const BankSound& shot, const BankSound& cheer)
    : loopSound(loop), crowd(shot, cheer) {
    for (Swell& swell : swells)
        swell.voice.setSound(&loop, true);
}

void AmbientSounds::start() {
    if (std::exchange(started, true))
        return;
    for (Swell& swell : swells)
        swell.phase = Swell::Phase::Idle;
    crowd.resetTimers(Now());
}

void AmbientSounds::stop() {
    for (Swell& swell : swells)
        swell.voice.stop();
    crowd.stop();
    started = paused = false;
    pauseStart.reset();
    kindChanged |= std::exchange(kind, CrowdKind::Calm) != CrowdKind::Calm;
    watchedCar = nullptr;  // a car of the next race may have the same address
}

void AmbientSounds::setPaused(bool on) {
    for (Swell& swell : swells)
        swell.voice.setPaused(on);
    crowd.setPaused(on);
    paused = on;
}

void AmbientSounds::update(const CarModel* focusCar, OutputMode mode, f32 nearness) {
    if (!started)
        return;
    const u64 now = Now();
    if (paused) {
        pauseStart = pauseStart.value_or(now);
        return;
    }

    const CrowdKind newKind = judge(focusCar);
    kindChanged |= std::exchange(kind, newKind) != newKind;
    if (pauseStart) {
        for (Swell& swell : swells)
            swell.phaseStart += now - *pauseStart;
        pauseStart.reset();
        crowd.resetTimers(now);
    }
    updateSwell(swells[0], swells[1], now, nearness);
    updateSwell(swells[1], swells[0], now, nearness);
    crowd.update(now, kind, mode);
}

CrowdKind AmbientSounds::judge(const CarModel* car) {
    constexpr int excitedFor = 121, wildFor = 51;  // units of progress since the place was gained
    constexpr int beforeLine = 15, roundLine = 20;
    const bool sameCar = std::exchange(watchedCar, car) == car;
    if (!car)
        return CrowdKind::Calm;

    const int position = car->logic->runningPosition, progress = lapProgress(*car->logic);
    const bool ahead = sameCar && position < watchedPosition;
    if (ahead && kind == CrowdKind::Calm) {
        watchedProgress = progress;
        return position == 0 ? CrowdKind::Wild : CrowdKind::Excited;
    }
    if (ahead && progress - watchedProgress < excitedFor) {
        if (((progress + beforeLine) & 127) < roundLine)
            return CrowdKind::Wild;
        return progress - watchedProgress >= wildFor ? CrowdKind::Excited : kind;
    }
    watchedPosition = position;
    return CrowdKind::Calm;
}

// A voice begins to rise when the other begins to fall.
void AmbientSounds::updateSwell(Swell& swell, const Swell& other, u64 now, f32 nearness) {
    using Phase = Swell::Phase;
    constexpr f32 phaseLength = 3800;  // ms
    constexpr int calmPeak = 16000, peakPerKind = 8384;

    f32 done = f32(now - swell.phaseStart) / phaseLength;
    const auto enter = [&](Phase phase) {
        swell.phase = phase;
        swell.phaseStart = now;
        done = 0;
    };
    if (swell.phase != Phase::Idle) {
        if (done > 1)
            enter(swell.phase == Phase::Rising ? Phase::Falling : Phase::Idle);
    } else if (other.phase != Phase::Rising) {
        enter(Phase::Rising);
        swell.peak = std::min(f32(calmPeak + int(kind) * peakPerKind) * nearness, f32(snd::fullLevel));
        if (std::exchange(kindChanged, false))
            loopSound.setGroupValue(int(kind));
        // The pitch changes each time, so that the loop isn't recognised as one recording.
        constexpr int pitches[] = {100, 90, 95, 85, 98, 88, 93};  // %
        swell.voice.setPitch(int(i64(loopSound.basePitch) * pitches[nextPitch++ % std::size(pitches)] / 100));
        swell.voice.play();
    }
    const f32 share = swell.phase == Phase::Rising ? done : swell.phase == Phase::Falling ? 1 - done : 0;
    swell.voice.setVolume(platform::truncToInt(swell.peak * share));
}

}  // namespace corvanta
