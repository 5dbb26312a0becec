#pragma once

#include <array>
#include <memory>
#include <vector>

#include "audio/ambient_sounds.h"
#include "audio/sound_ids.h"
#include "audio/swoosh.h"
#include "sound/sound_bank.h"
#include "view/camera_controller.h"

namespace corvanta {

class Commentator;
class SceneContext;
class SoundEmitter;
class SoundTask;

// The game's sound front end: the mixer's levels, the two banks and every sound of a race. For the main
// thread only.
class AudioManager {
public:
    static constexpr size_t maxEmitters = 20;

    AudioManager();  // starts the sound client and loads the banks
    ~AudioManager();

    void startRace(std::vector<v4f> swooshPoints);    // the race's sounds begin with the next update
    void startCommentary(const SceneContext& scene);  // does nothing if the race gets none
    void resetCommentary();
    void stopRace();
    void update();  // at the end of a race's frame; flushes the sound client
    void setPaused(bool paused);

    // Levels from 0 to 1.
    void setMasterVolume(int index, f32 level);
    void setBusVolume(int bus, f32 level);
    void setGroupVolume(int group, f32 level);
    f32 groupLevel(int group) const { return groupLevels[size_t(group)]; }

    BankSound* getSound(int index) { return bank.getSound(index); }  // never null
    BankSound* getCarSound(int index) { return carBank.getSound(index); }

    void registerEmitter(SoundEmitter* emitter);  // emitters beyond `maxEmitters` stay silent
    void unregisterEmitter(SoundEmitter* emitter);
    void setFocusEmitter(SoundEmitter* emitter);  // the detailed sound, which follows the watched car
    void setFocusCar(CarModel* car);
    void setCameraMode(CameraMode mode);

    AcousticClass acousticClass = AcousticClass::None;
    OutputMode outputMode = OutputMode::Mono;  // nothing sets it; only Surround would change anything
    const SoundTask* soundTask = nullptr;      // the race's task, which registers itself

private:
    struct Regions {
        int effects, cars;
    };

    Regions setUpMixer();
    std::optional<Swoosh::Pass> findSwoosh() const;
    f32 crowdNearness() const;
    void mixRaceBuses();

    std::array<f32, volumeGroups> groupLevels = {};
    const Regions regions;
    SoundBank bank, carBank;
    AmbientSounds ambience;
    Swoosh swoosh;
    std::unique_ptr<Commentator> commentator;  // may be null

    bool armed = true;  // the next update starts the race's sounds
    std::vector<SoundEmitter*> emitters;
    SoundEmitter* focusEmitter = nullptr;
    CarModel* focusCar = nullptr;
    f32 ambienceLevel = 0, carsLevel = 0;  // of their buses; from 0, the next target is taken at once
    f32 roomForVoice = 1;                  // scales the race's buses; lower while the commentator speaks
};

// Exists from the program's start to its end. Global, because every object with a sound registers itself
// here.
inline AudioManager* g_AudioManager = nullptr;

}  // namespace corvanta
