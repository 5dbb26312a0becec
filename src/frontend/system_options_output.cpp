#include "frontend/system_options_output.h"

#include "audio/audio_manager.h"
#include "audio/sound_client.h"
#include "frontend/fe_localised.h"
#include "render/display.h"

namespace corvanta {

void SystemOptionsOutput::setMasterVolume(f32 level) {
    SoundClient::lock();
    audioManager->setMasterVolume(0, level);
    SoundClient::unlock();
}

void SystemOptionsOutput::setGroupVolumes(const GroupVolumes& levels) {
    SoundClient::lock();
    audioManager->setGroupVolume(0, levels.sfx);
    audioManager->setGroupVolume(1, levels.commentaryTv);
    audioManager->setGroupVolume(2, levels.commentaryPit);
    audioManager->setGroupVolume(3, levels.music);
    audioManager->setGroupVolume(4, levels.frontendMusic);
    SoundClient::unlock();
}

void SystemOptionsOutput::setLanguage(i32 language) { FELocalised::setActiveLanguage(language); }

OptionsOutput::Position SystemOptionsOutput::picturePosition() {
    Position position;
    Display::GetPosition(&position.x, &position.y);
    return position;
}

void SystemOptionsOutput::setPicturePosition(Position position) {
    Display::SetPosition(position.x, position.y);
}

}  // namespace corvanta
