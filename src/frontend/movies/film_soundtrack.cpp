#include "frontend/movies/film_soundtrack.h"

#include <algorithm>
#include <bit>

namespace corvanta {

bool FilmSoundtrack::take(std::span<const u8> packet) {
    if (packet.size() < soundPacketHeadBytes)
        return true;
    const std::span<const u8> samples = gatherHeader(packet.subspan(soundPacketHeadBytes));
    if (!sound)
        return true;
    if (bytesAhead >= IOPAudioStream::bufferSize() / 2)
        return false;
    bytesAhead += f32(samples.size());
    sound->stream.write(samples.data(), int(samples.size()));
    return true;
}

std::span<const u8> FilmSoundtrack::gatherHeader(std::span<const u8> data) {
    const size_t count = std::min(data.size(), header.size() - headerBytes);
    std::copy_n(data.begin(), count, header.begin() + headerBytes);
    headerBytes += count;
    if (count > 0 && headerBytes == header.size())
        start();
    return data.subspan(count);
}

void FilmSoundtrack::start() {
    const auto format = std::bit_cast<FilmSoundHeader>(header);
    if (!FilmSound::canPlay(format.channels, format.sampleRate))
        return;
    sound.emplace(format.channels, format.sampleRate, format.interleaveBytes / 2);
    sound->setVolume(volume);
    sound->stream.play();
    bytesPerSecond = f32(format.channels * format.sampleRate * int(sizeof(i16)));
    bytesAhead = 0;
}

void FilmSoundtrack::pass(f32 seconds) { bytesAhead = std::max(bytesAhead - seconds * bytesPerSecond, 0.0f); }

void FilmSoundtrack::finish() {
    if (sound)
        sound->finish();
}

void FilmSoundtrack::restart() {
    sound.reset();
    headerBytes = 0;
}

void FilmSoundtrack::setVolume(f32 newVolume) {
    volume = newVolume;
    if (sound)
        sound->setVolume(volume);
}

void FilmSoundtrack::setPaused(bool paused) {
    if (sound)
        sound->stream.setPaused(paused);
}

}  // namespace corvanta
