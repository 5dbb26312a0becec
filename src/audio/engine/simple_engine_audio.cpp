#include "audio/engine/simple_engine_audio.h"

#include "audio/audio_manager.h"
#include "cars/car_model.h"

namespace corvanta {

SimpleEngineAudio::SimpleEngineAudio(CarModel* forCar)
    : CarAudio(7, OtherCarsBus), model(g_AudioManager->acousticClass) {
    setCar(forCar);
}

SoundProxy& SimpleEngineAudio::addVoice() { return voices.add<EmitterVoiceB>(100); }

void SimpleEngineAudio::takeVariant() {
    const SimpleEngine row = simpleEngineOf(variant);
    model.setUp(row, maxRpmOf(*car->dynamics));
    low.setSound(g_AudioManager->getCarSound(row.lowSample), true);
    high.setSound(g_AudioManager->getCarSound(row.highSample), true);
    base.setSound(g_AudioManager->getCarSound(row.baseSample), true);
}

void SimpleEngineAudio::follow(const EngineInput& input) {
    const bool heardFromAfar = g_AudioManager->acousticClass == AcousticClass::Trackside;
    voices.place.setDistances(heardFromAfar ? CarVoices::tracksideNearDistance : CarVoices::nearDistance,
                              CarVoices::farDistance / (heardFromAfar ? 1 : 2));

    model.update(input);
    const auto setLayer = [&](SoundProxy& voice, f32 level) {
        setNote(voice, {.level = level * model.engine.level / snd::fullLevel, .pitch = model.engine.pitch});
    };
    setLayer(low, model.lowLevel);
    setLayer(high, model.highLevel);
    setLayer(base, model.baseLevel);
    if (model.audibleShift() == EngineNoteModel::Shift::Up)
        playNote(clunk, model.clunk);
    else if (model.audibleShift() == EngineNoteModel::Shift::Down)
        playNote(pop, model.pop);
    setNote(loadLayer, model.loadLayer);
}

void SimpleEngineAudio::setEngineRunning(bool running) {
    for (SoundProxy* voice : {&low, &high, &base, &loadLayer})
        running ? voice->play() : voice->stop();
}

}  // namespace corvanta
