#pragma once

#include <atomic>
#include <optional>
#include <vector>

#include "core/thread.h"
#include "sound/iop_audio_stream.h"
#include "sound/ogg_decoder.h"

namespace corvanta {

class OggStreamPlayer;

// Starts a player, decodes for it as time passes, and stops it.
class OggDecoderThread final : public Thread {
public:
    explicit OggDecoderThread(OggStreamPlayer& toServe);
    ~OggDecoderThread() override;  // waits until the playback has stopped

    void Run() override;

private:
    OggStreamPlayer& player;
    std::atomic<bool> wanted = true;
};

// Plays an Ogg Vorbis file. Any other file is reported, and its player is finished from the start. `stop` and
// the destructor wait for the decoder's thread: their caller must not hold the client's lock.
class OggStreamPlayer {
public:
    // A player without a thread plays only its first quarter of a second, unless its owner calls `pump`.
    OggStreamPlayer(std::unique_ptr<Input> source, bool threaded, int bus);
    ~OggStreamPlayer();

    void play();  // from the beginning; a player with a thread ignores further calls until `stop`
    void stop();
    void setVolume(f32 gain);
    f32 getVolume() const { return volume; }
    void setLooping(bool on) { looping = on; }
    bool isLooping() const { return looping; }
    bool isFinished() const { return finished; }

    void pump();  // decodes what has been played since the last call

private:
    friend OggDecoderThread;

    void start();
    int fill(int wanted);  // the bytes written
    bool decodeChunk();
    void fillSilence();
    void stopPlayback();

    OggDecoder decoder;
    std::optional<IOPStreamVoice> output;
    std::optional<IOPAudioStream> stream;  // none for a file that can't be played
    const bool hasThread;
    std::unique_ptr<OggDecoderThread> thread;
    f32 volume = 1;
    std::atomic<bool> looping = false, finished = false;

    int bytesPerSecond = 0;
    f32 windowStart = 0;   // seconds; it slides on, so that the time since then stays small
    int bytesWritten = 0;  // bytes written since windowStart
    std::vector<char> chunk;
    std::span<const char> leftover;  // decoded, but not due yet
};

}  // namespace corvanta
