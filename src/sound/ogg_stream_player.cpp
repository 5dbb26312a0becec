#include "sound/ogg_stream_player.h"

#include <algorithm>
#include <cstdio>

#include "core/time.h"
#include "platform/numbers.h"

namespace corvanta {
namespace {

constexpr int musicLeadBytes = 6 * IOPAudioStream::blockBytes;
constexpr int pumpInterval = 20;  // ms
constexpr int chunksPerSecond = 100;

bool isPlayable(const OggDecoder& decoder) {
    return decoder.isOpen() && decoder.channels() <= 2 && decoder.sampleRate() >= 1000 &&
           decoder.sampleRate() <= 192'000;
}

}  // namespace

OggDecoderThread::OggDecoderThread(OggStreamPlayer& toServe) : Thread(Priority::Level2), player(toServe) {
    name = "Ogg decoder";
    Start();
}

OggDecoderThread::~OggDecoderThread() {
    wanted = false;
    Wait();
}

void OggDecoderThread::Run() {
    player.start();
    while (wanted && !player.isFinished()) {
        player.pump();
        Sleep(pumpInterval);
    }
    player.stopPlayback();
}

OggStreamPlayer::OggStreamPlayer(std::unique_ptr<Input> source, bool threaded, int bus)
    : decoder(std::move(source)), hasThread(threaded) {
    if (!isPlayable(decoder)) {
        std::printf("Sound: the music is no Ogg Vorbis file of one or two channels\n");
        finished = true;
        return;
    }
    output.emplace();
    stream.emplace(decoder.channels(), decoder.sampleRate(), 1, bus);
    output->attach(*stream);
    output->setPlaying(true);
    setVolume(1);
    bytesPerSecond = decoder.channels() * decoder.sampleRate() * int(sizeof(i16));
    chunk.resize(bytesPerSecond / chunksPerSecond);
}

OggStreamPlayer::~OggStreamPlayer() {
    stop();
    if (stream)
        output->detach(*stream);
}

void OggStreamPlayer::play() {
    if (!stream || thread)
        return;
    finished = false;
    if (hasThread)
        thread = std::make_unique<OggDecoderThread>(*this);
    else
        start();
}

void OggStreamPlayer::stop() {
    if (hasThread)
        thread.reset();
    else if (stream)
        stopPlayback();
}

void OggStreamPlayer::setVolume(f32 gain) {
    volume = gain;
    if (stream)
        stream->setVolume(soundLevel(gain));
}

void OggStreamPlayer::pump() {
    if (!stream)
        return;
    const f32 elapsed = Seconds() - windowStart;
    const int due = platform::truncToInt(elapsed * f32(bytesPerSecond)) - bytesWritten;
    if (elapsed > 1) {
        windowStart += 1;
        bytesWritten -= bytesPerSecond;
    }
    bytesWritten += fill(due);
}

void OggStreamPlayer::start() {
    decoder.rewind();
    leftover = {};
    fill(musicLeadBytes);
    finished = false;
    windowStart = Seconds();
    bytesWritten = 0;
    stream->play();
    SoundClient::flush();
}

int OggStreamPlayer::fill(int wanted) {
    int written = int(leftover.size());
    bool blockSent = stream->write(leftover.data(), written);
    leftover = {};
    while (written < wanted && decodeChunk()) {
        const int bytes = std::min(int(leftover.size()), wanted - written);
        blockSent |= stream->write(leftover.data(), bytes);
        leftover = leftover.subspan(bytes);
        written += bytes;
    }
    if (blockSent)
        SoundClient::flush();  // no frame does it while the game loads
    return written;
}

// Decodes into `leftover`. False when the player has finished.
bool OggStreamPlayer::decodeChunk() {
    int bytes = decoder.read(chunk);
    if (bytes == OggDecoder::endOfFile && looping) {
        decoder.rewind();
        bytes = decoder.read(chunk);
    }
    if (bytes <= 0) {
        finished = true;
        return false;
    }
    leftover = std::span(chunk).first(bytes);
    return true;
}

void OggStreamPlayer::fillSilence() {
    std::ranges::fill(chunk, 0);
    for (int written = 0; written < IOPAudioStream::bufferSize(); written += int(chunk.size()))
        stream->write(chunk.data(), int(chunk.size()));
}

// The lock is held throughout: the driver fades out the samples that it already has before the silence can
// reach it.
void OggStreamPlayer::stopPlayback() {
    const SoundLock held;
    fillSilence();
    stream->reset();
    SoundClient::flush();
}

}  // namespace corvanta
