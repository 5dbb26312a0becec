#include "audio/sound_emitter.h"

#include "audio/audio_manager.h"
#include "cars/car_model.h"

namespace corvanta {

SoundEmitter::SoundEmitter() { g_AudioManager->registerEmitter(this); }

SoundEmitter::~SoundEmitter() { g_AudioManager->unregisterEmitter(this); }

v4f SoundEmitter::carPosition() const { return car->bodyMatrix.r3; }

v4f SoundEmitter::carVelocity() const { return car->bodyVelocity; }

}  // namespace corvanta
