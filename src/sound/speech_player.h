#pragma once

#include "sound/sound_client.h"

namespace corvanta {

// Stands for a speech player of the driver, which turns a message into a phrase. A message is a row of 32-bit
// words: the event, then the numbers that its phrase may choose clips by.
class SpeechPlayer {
public:
    SpeechPlayer(int messageSize, int parameter);  // in bytes
    ~SpeechPlayer();
    SpeechPlayer(const SpeechPlayer&) = delete;
    SpeechPlayer& operator=(const SpeechPlayer&) = delete;

    // A directory with its last slash, and in it the ".bin", ".idx" and ".wad" files. Waits until they are
    // read.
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
