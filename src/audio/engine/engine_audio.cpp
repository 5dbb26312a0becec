#include "audio/engine/engine_audio.h"

#include <utility>

#include "audio/audio_manager.h"
#include "cars/car_model.h"
#include "platform/numbers.h"
#include "scenery/weather_effects.h"

namespace corvanta {

EngineAudio::EngineAudio(CarModel* forCar) : CarAudio(15, FocusCarBus), model(g_AudioManager->acousticClass) {
    output.attach(engine);
    output.setPlaying(true);
    setCar(forCar);
    g_AudioManager->setFocusEmitter(this);
}

EngineAudio::~EngineAudio() { output.setPlaying(false); }

void EngineAudio::takeVariant() {
    model.setUp(detailedEngineOf(variant), maxRpmOf(*car->dynamics));
    surfaces.restart();
    engineSample = -1;
    chooseSample();
}

void EngineAudio::follow(const EngineInput& input) {
    voices.place.setDistances(g_AudioManager->acousticClass == AcousticClass::Trackside
                                  ? CarVoices::watchedNearDistance
                                  : CarVoices::nearDistance,
                              CarVoices::farDistance);
    chooseSample();
    model.update(input, g_AudioManager->acousticClass);
    brakes.update(model.throttle, input.wheelKmh);
    setEngineVoice();
    setNote(speedLayer, model.speedLayer);
    playGearSounds();
    cueBackfire();
    setNote(loadLayer, model.loadLayer);
    surfaces.update(*car->dynamics, input);
    rain.update(*car->weather, WeatherEffects::current ? WeatherEffects::current->sprayLevel : 0,
                input.groundKmh);
    impacts.update(*car->dynamics);
}

void EngineAudio::setEngineRunning(bool running) {
    for (SoundProxy* voice : {static_cast<SoundProxy*>(&engine), &loadLayer})
        running ? voice->play() : voice->stop();
}

void EngineAudio::onSilenced() {
    brakes.onSilenced();
    surfaces.onSilenced();
    rain.onSilenced();
    impacts.onSilenced();
    car->backfireRequest = false;  // nobody else would put the flames out
}

void EngineAudio::chooseSample() {
    constexpr int grainsPerLayer = 16;
    const DetailedEngine& row = model.row;
    const int sample =
        g_AudioManager->acousticClass == AcousticClass::OnBoard ? row.onBoardSample : row.outsideSample;
    if (std::exchange(engineSample, sample) != sample)
        engine.configure({.sound = g_AudioManager->getSound(sample),
                          .layerCount = row.layerCount,
                          .grainSamples = row.grainSamples,
                          .grainCount = grainsPerLayer});
}

void EngineAudio::setEngineVoice() {
    using platform::truncToInt;
    constexpr int levelMode = 3;
    constexpr int tracksideLevel = 7000, nearLevel = 14000, cutByLoad = 6000, mostCut = 2800;

    const int level = g_AudioManager->acousticClass == AcousticClass::Trackside
                          ? tracksideLevel
                          : nearLevel - std::min(truncToInt(model.load * cutByLoad), mostCut);
    engine.setLevel(truncToInt(f32(level) * g_AudioManager->groupLevel(effectsGroup) + 0.5f), levelMode);
    engine.setLoad(truncToInt(model.load * model.row.tuning.wobbleDepth));
    setNote(engine, model.engine);

    const f32 fourLayers[] = {model.fullLoadLevel, model.coastingLevel, model.highLevel, model.lowLevel};
    const f32 threeLayers[] = {model.lowLevel, model.highLevel, model.coastingLevel};
    const f32* const levels = model.row.layerCount == 4 ? fourLayers : threeLayers;
    for (int layer = 0; layer < model.row.layerCount; layer++)
        engine.setLayerLevel(layer, truncToInt(levels[layer]));
}

void EngineAudio::playGearSounds() {
    if (model.audibleShift() == EngineNoteModel::Shift::Up) {
        playNote(clunk, model.clunk);
    } else if (model.audibleShift() == EngineNoteModel::Shift::Down) {
        playNote(*pops[nextPop], model.pop);
        nextPop = (nextPop + 1) % std::size(pops);
        lastPopLevel = platform::truncToInt(model.pop.level);
    }
}

// About one pop in a hundred has a level that lights the exhaust. The flames last while that level runs down.
void EngineAudio::cueBackfire() {
    constexpr int lowestCue = 25001, highestCue = 25069, burnPerUpdate = 800;
    if (car->backfireRequest) {
        lastPopLevel -= burnPerUpdate;
        car->backfireRequest = lastPopLevel > 0;
    } else {
        car->backfireRequest = lastPopLevel >= lowestCue && lastPopLevel <= highestCue;
    }
}

}  // namespace corvanta
