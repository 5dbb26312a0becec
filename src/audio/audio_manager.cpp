#include "audio/audio_manager.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "audio/commentary/commentator.h"
#include "audio/sound_emitter.h"
#include "audio/sound_task.h"
#include "cars/car_model.h"

namespace corvanta {
namespace {

constexpr int voiceHandles = 256, driverParameter = 32;

struct RaceMix {
    int effectDepth;
    f32 focusCar, otherCars, ambience;
};
constexpr RaceMix raceMixes[] = {
    {0, 0.0f, 0.0f, 0.25f},       // no camera
    {0, 1.0f, 0.5f, 0.65f},       // cockpit
    {2048, 1.0f, 0.65f, 0.75f},   // on board
    {6144, 1.0f, 0.7f, 0.8f},     // close
    {8192, 0.85f, 0.75f, 0.85f},  // outside
    {12288, 0.75f, 0.75f, 1.0f},  // trackside
};

// An excited crowd drowns the other cars.
struct CrowdFactors {
    f32 otherCars, ambience;
};
constexpr CrowdFactors crowdFactors[] = {{1, 1}, {0.8f, 1.2f}, {0.7f, 1.4f}};

// Trackside cameras are far from the cars most of the time: a crowd as loud as on the grid would drown them.
constexpr f32 tracksideCrowdInARace = 0.4f;

// As in a broadcast, the race gets quieter for the commentator, and returns more slowly.
f32 easeRoomForVoice(f32 level, bool isSpeaking) {
    constexpr f32 underTheVoice = 0.6f, fall = 0.08f, rise = 0.01f;  // in one update
    return std::clamp(isSpeaking ? underTheVoice : 1, level - fall, level + rise);
}

f32 easeBusLevel(f32 level, f32 target) {
    constexpr f32 step = 0.005f;  // in one update
    return level == 0 ? target : std::clamp(target, level - step, level + step);
}

}  // namespace

AudioManager::AudioManager()
    : regions(setUpMixer()),
      bank(effectsBankFiles.table, effectsBankFiles.waves, regions.effects),
      carBank(carBankFiles.table, carBankFiles.waves, regions.cars),
      ambience(*getSound(SE_CrowdLoop), *getSound(SE_CrowdShout), *getSound(SE_CrowdCheer)),
      swoosh(*getSound(SE_SwooshA), *getSound(SE_SwooshB)) {
    emitters.reserve(maxEmitters);
}

AudioManager::~AudioManager() = default;

AudioManager::Regions AudioManager::setUpMixer() {
    SoundClient::init(false, voiceHandles, driverParameter);
    const Regions made{SoundClient::allocSoundMemory(effectsBankFiles.regionBytes),
                       SoundClient::allocSoundMemory(carBankFiles.regionBytes)};
    for (int bus = 0; bus < soundBuses; bus++)
        SoundClient::setBusGroup(bus, bus < volumeGroups ? bus : effectsGroup);
    for (int bus = 0; bus < soundBuses; bus++)
        setBusVolume(bus, 1);
    for (int group = 0; group < volumeGroups; group++)
        setGroupVolume(group, 1);
    return made;
}

void AudioManager::startRace(std::vector<v4f> swooshPoints) {
    armed = true;
    SoundClient::setEffectMode(firstBusWithReverb);
    swoosh.points = std::move(swooshPoints);
}

void AudioManager::startCommentary(const SceneContext& scene) {
    commentator = Commentator::attends(scene) ? std::make_unique<Commentator>(scene) : nullptr;
}

void AudioManager::resetCommentary() {
    if (commentator)
        commentator->reset();
}

void AudioManager::stopRace() {
    commentator = nullptr;
    const SoundLock held;
    for (SoundEmitter* emitter : emitters)
        emitter->stop();
    swoosh.stop();
    ambience.stop();
}

void AudioManager::update() {
    const SoundLock held;
    const bool starting = std::exchange(armed, false);
    for (SoundEmitter* emitter : emitters) {
        if (starting)
            emitter->start();
        emitter->update();
    }
    swoosh.update(findSwoosh());
    if (starting) {
        ambience.start();
        swoosh.start();
    }
    ambience.update(focusCar, outputMode, crowdNearness());
    if (commentator)
        commentator->update();
    mixRaceBuses();
    SoundClient::flush();
}

void AudioManager::setPaused(bool paused) {
    const SoundLock held;
    for (SoundEmitter* emitter : emitters)
        emitter->setPaused(paused);
    ambience.setPaused(paused);
    swoosh.setPaused(paused);
    if (commentator)
        commentator->setPaused(paused);
}

void AudioManager::setMasterVolume(int index, f32 level) {
    SoundClient::setMasterVolume(index, soundLevel(level));
}

void AudioManager::setBusVolume(int bus, f32 level) { SoundClient::setBusVolume(bus, soundLevel(level)); }

void AudioManager::setGroupVolume(int group, f32 level) {
    if (group >= 0 && group < volumeGroups)
        groupLevels[size_t(group)] = level;
    SoundClient::setGroupVolume(group, soundLevel(level));
}

void AudioManager::registerEmitter(SoundEmitter* emitter) {
    if (emitters.size() < maxEmitters)
        emitters.push_back(emitter);
    else
        std::printf("Sound: more than %zu cars, one stays silent\n", maxEmitters);
}

void AudioManager::unregisterEmitter(SoundEmitter* emitter) {
    std::erase(emitters, emitter);
    if (emitter == focusEmitter) {
        focusEmitter = nullptr;
        focusCar = nullptr;
    }
}

void AudioManager::setFocusEmitter(SoundEmitter* emitter) {
    if (std::ranges::find(emitters, emitter) == emitters.end())
        return;
    focusEmitter = emitter;
    focusCar = emitter->car;
}

// The two emitters swap cars: the one that played the new car takes over the old one.
void AudioManager::setFocusCar(CarModel* car) {
    if (!focusEmitter)
        return;
    focusCar = car;
    if (!car || car == focusEmitter->car)
        return;
    const SoundLock held;
    if (const auto other = std::ranges::find(emitters, car, &SoundEmitter::car); other != emitters.end())
        (*other)->setCar(focusEmitter->car);
    focusEmitter->setCar(car);
}

void AudioManager::setCameraMode(CameraMode mode) {
    const AcousticClass newClass = mode == CM_None ? AcousticClass::None : cameraAcoustics[mode];
    if (newClass == acousticClass || newClass == AcousticClass::Unchanged)
        return;
    if (newClass != AcousticClass::None)
        ambienceLevel = carsLevel = 0;
    acousticClass = newClass;
}

// At the trackside any car may rush past the listener; elsewhere the watched car rushes past the track's
// swoosh points.
std::optional<Swoosh::Pass> AudioManager::findSwoosh() const {
    Swoosh::Search search;
    if (acousticClass == AcousticClass::Trackside && soundTask && !emitters.empty()) {
        for (const SoundEmitter* emitter : emitters)
            search.consider({emitter->carPosition() - soundTask->listenerPosition(), emitter->carVelocity()});
    } else if (focusEmitter) {
        for (const v4f point : swoosh.points)
            search.consider({focusEmitter->carPosition() - point, focusEmitter->carVelocity()});
    }
    return search.nearest;
}

// The crowd is loud on the grid and at ceremonies, and low while it would cover the cars. The podium has no
// sound task.
f32 AudioManager::crowdNearness() const {
    constexpr f32 behindTheCars = 0.5f, atACar = 1, amongThePeople = 2;
    if (soundTask && soundTask->isAnybodyDriving())
        return behindTheCars;
    return soundTask && acousticClass != AcousticClass::Trackside ? atACar : amongThePeople;
}

void AudioManager::mixRaceBuses() {
    constexpr f32 inTwoViews = 0.45f;  // every car is heard by two listeners
    const RaceMix& mix = raceMixes[int(acousticClass) + 1];
    const CrowdFactors& crowd = crowdFactors[int(ambience.crowdKind())];
    const bool racesPast =
        acousticClass == AcousticClass::Trackside && soundTask && soundTask->isRaceUnderWay();
    ambienceLevel = easeBusLevel(ambienceLevel, std::min(mix.ambience * crowd.ambience, 1.0f) *
                                                    (racesPast ? tracksideCrowdInARace : 1));
    carsLevel = easeBusLevel(carsLevel, mix.otherCars * crowd.otherCars);

    roomForVoice = easeRoomForVoice(
        roomForVoice, commentator && commentator->isSpeaking() && groupLevel(TvCommentaryBus) > 0);

    SoundClient::setEffectDepth(mix.effectDepth);
    setBusVolume(FocusCarBus, mix.focusCar * roomForVoice);
    setBusVolume(AmbienceBus, ambienceLevel * roomForVoice);
    setBusVolume(OtherCarsBus,
                 carsLevel * roomForVoice * (soundTask && soundTask->hearsTwoViews() ? inTwoViews : 1));
}

}  // namespace corvanta
