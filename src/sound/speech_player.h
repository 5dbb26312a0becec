#pragma once

#include "sound/sound_client.h"

namespace corvanta {

// Stands for a speech player of the driver, which turns a message into a phrase. A message is a row of 32-bit
// words: the event, then the numbers by which the phrase may choose its clips.
class SpeechPlayer {
public:
    SpeechPlayer(int messageSize, int parameter);  // in bytes
    ~SpeechPlayer();
    SpeechPlayer(const SpeechPlayer&) = delete;
    SpeechPlayer& operator=(const SpeechPlayer&) = delete;

    // The directory ends with a slash and holds the ".bin", ".idx" and ".wad" files. Waits until they have
    // been read.
    void setBanks(StringRef directory, StringRef phrases, StringRef events, StringRef clips, int value);
    void play(const void* message);
    void stop();
    void setFlag(bool paused);
    void setParam(int value);
    bool isPlaying() const;

    const int handle;

private:
    const int messageBytes;
    const i32 id;
};

}  // namespace corvanta
