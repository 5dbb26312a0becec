#include "sound/speech_player.h"

#include "sound/voice_handle_table.h"

namespace corvanta {

SpeechPlayer::SpeechPlayer(int messageSize, int parameter)
    : handle(VoiceHandleTable::allocate()),
      messageBytes(messageSize / 4 * 4),
      id(SoundClient::request<snd::SND_CreateSpeechPlayer>(handle, messageSize / 4, parameter)) {}

SpeechPlayer::~SpeechPlayer() {
    SoundClient::queue<snd::SND_DeleteSpeechPlayer>(id);
    VoiceHandleTable::release(handle);
}

void SpeechPlayer::setBanks(StringRef directory, StringRef phrases, StringRef events, StringRef clips,
                            int value) {
    const StringRef names[] = {directory, phrases, events, clips};
    int bytes = sizeof id + sizeof value;
    for (const StringRef name : names)
        bytes += snd::paddedNameBytes(name.length);

    const SoundLock held;
    SoundClient::beginCommand(snd::SND_SetSpeechBanks, bytes);
    SoundClient::append(&id, sizeof id);
    for (const StringRef name : names)
        SoundClient::appendString(name);
    SoundClient::append(&value, sizeof value);
    SoundClient::request<snd::SND_Sync>();
}

void SpeechPlayer::play(const void* message) {
    if (id == snd::noId)  // without a player the driver doesn't know a message's length
        return;
    const SoundLock held;
    VoiceHandleTable::markPlaying(handle);
    SoundClient::beginCommand(snd::SND_PlaySpeech, sizeof id + messageBytes);
    SoundClient::append(&id, sizeof id);
    SoundClient::append(message, messageBytes);
}

void SpeechPlayer::stop() {
    VoiceHandleTable::markIdle(handle);
    SoundClient::queue<snd::SND_StopSpeech>(id);
}

void SpeechPlayer::setFlag(bool paused) {
    if (paused)
        SoundClient::queue<snd::SND_SpeechFlagOn>(id);
    else
        SoundClient::queue<snd::SND_SpeechFlagOff>(id);
}

void SpeechPlayer::setParam(int value) { SoundClient::queue<snd::SND_SetSpeechParam>(id, value); }

bool SpeechPlayer::isPlaying() const { return VoiceHandleTable::isPlaying(handle); }

}  // namespace corvanta
