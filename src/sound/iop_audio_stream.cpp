#include "sound/iop_audio_stream.h"

#include <algorithm>

namespace corvanta {

IOPAudioStream::IOPAudioStream(int channels, int sampleRate, int parameter, int bus) {
    const i64 pitch = i64(sampleRate) * snd::unitPitch / snd::outputRate;
    create(snd::VoiceKind::Stream, bus, blockBytes, blockCount, channels - 1, pitch, parameter,
           ring.Address());
}

bool IOPAudioStream::write(const void* data, int bytes) {
    bool sent = false;
    for (const char* from = static_cast<const char*>(data); bytes > 0;) {
        const int chunk = std::min(bytes, blockBytes - fill);
        std::copy_n(from, chunk, block->bytes + fill);
        from += chunk;
        bytes -= chunk;
        fill += chunk;
        if (fill == blockBytes) {
            sendBlock();
            sent = true;
        }
    }
    return sent;
}

void IOPAudioStream::reset() {
    blockIndex = fill = 0;
    stop();
}

// The bytes are sent first, on the same channel as the notice.
void IOPAudioStream::sendBlock() {
    const SoundLock held;
    writer.write(block->bytes, blockIndex * blockBytes, blockBytes);
    SoundClient::queue<snd::SND_StreamBlockReady>(id, blockIndex);
    blockIndex = (blockIndex + 1) % blockCount;
    fill = 0;
}

IOPStreamVoice::IOPStreamVoice() : id(SoundClient::request<snd::SND_CreateStreamVoice>()) {}

IOPStreamVoice::~IOPStreamVoice() { SoundClient::queue<snd::SND_DeleteStreamVoice>(id); }

void IOPStreamVoice::attach(const SoundProxy& source) {
    SoundClient::queue<snd::SND_AttachStreamVoice>(id, source.id);
}

void IOPStreamVoice::detach(const SoundProxy& source) {
    SoundClient::queue<snd::SND_DetachStreamVoice>(id, source.id);
}

void IOPStreamVoice::setPlaying(bool playing) {
    if (playing)
        SoundClient::queue<snd::SND_StartStreamVoice>(id);
    else
        SoundClient::queue<snd::SND_StopStreamVoice>(id);
}

}  // namespace corvanta
