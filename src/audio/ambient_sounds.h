#pragma once

#include <optional>

#include "audio/sound_ids.h"
#include "sound/sound_proxy.h"

namespace corvanta {

class CarModel;

// The crowd's mood: excited when the watched car gains a place, wild when that is the lead or the car nears
// the line soon after. Its number selects the variant of the crowd's loop.
enum class CrowdKind { Calm, Excited, Wild };

// Bursts of shouts on two channels, and a big cheer now and then. Times are milliseconds of `Now`.
class CrowdReaction {
public:
    CrowdReaction(const BankSound& shot, const BankSound& cheer);

    void resetTimers(u64 now);
    void update(u64 now, CrowdKind kind, OutputMode mode);
    void stop() { cheerVoice.stop(); }
    void setPaused(bool paused) { cheerVoice.setPaused(paused); }  // shouts play on

private:
    struct Channel {
        u64 nextShot = 0;
        int shotsLeft = 0;
        int volume = 0, pan = 0;  // of the burst
    };
    struct Dice;

    void updateCheer(u64 now, const Dice& dice);
    void shoot(Channel& channel, u64 now, CrowdKind kind, const Dice& dice);

    const BankSound& shotSound;
    SoundVoice cheerVoice;
    Channel channels[2];
    u64 cheerTime = 0;  // when the next cheer begins, or when the active one began
    bool cheerActive = false;
};

// The circuit's background: the crowd's loop on two voices that swell and fade in turn, and its reactions.
class AmbientSounds {
public:
    AmbientSounds(BankSound& loop, const BankSound& shot, const BankSound& cheer);

    void start();
    void stop();
    void setPaused(bool on);
    void update(const CarModel* focusCar, OutputMode mode, f32 nearness);  // nearness scales the loop

    CrowdKind crowdKind() const { return kind; }

private:
    struct Swell {
        enum class Phase { Idle, Rising, Falling };

        SoundVoice voice{-1, AmbienceBus};
        Phase phase = Phase::Idle;
        u64 phaseStart = 0;
        f32 peak = 0;
    };

    CrowdKind judge(const CarModel* car);
    void updateSwell(Swell& swell, const Swell& other, u64 now, f32 nearness);

    BankSound& loopSound;
    Swell swells[2];
    CrowdReaction crowd;
    u32 nextPitch = 0;
    bool started = false, paused = false;
    std::optional<u64> pauseStart;

    CrowdKind kind = CrowdKind::Calm;
    bool kindChanged = false;  // the loop hasn't been told yet
    const CarModel* watchedCar = nullptr;
    int watchedPosition = 21;  // before the gain that excites the crowd
    int watchedProgress = 0;   // lap progress of the car when it gained the place
};

}  // namespace corvanta
