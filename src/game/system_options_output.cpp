#include "game/system_options_output.h"

#include "audio/audio_manager.h"
#include "render/display.h"
#include "sound/sound_client.h"
#include "ui/lua_localised.h"

namespace corvanta {

void SystemOptionsOutput::setMasterVolume(f32 level) {
    SoundClient::lock();
    g_AudioManager->setMasterVolume(0, level);
    SoundClient::unlock();
}

void SystemOptionsOutput::setGroupVolumes(const GroupVolumes& levels) {
    SoundClient::lock();
    g_AudioManager->setGroupVolume(0, levels.sfx);
    g_AudioManager->setGroupVolume(1, levels.commentaryTv);
    g_AudioManager->setGroupVolume(2, levels.commentaryPit);
    g_AudioManager->setGroupVolume(3, levels.music);
    g_AudioManager->setGroupVolume(4, levels.frontendMusic);
    SoundClient::unlock();
}

void SystemOptionsOutput::setLanguage(i32 language) { LuaLocalised::get()->setActiveLanguage(language); }

OptionsOutput::Position SystemOptionsOutput::picturePosition() {
    Position position;
    Display::GetPosition(&position.x, &position.y);
    return position;
}

void SystemOptionsOutput::setPicturePosition(Position position) {
    Display::SetPosition(position.x, position.y);
}

}  // namespace corvanta
