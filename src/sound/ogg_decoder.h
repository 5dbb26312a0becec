#pragma once

#include <memory>
#include <span>

#include "core/streams/input.h"

struct OggVorbis_File;

namespace corvanta {

// Turns an Ogg Vorbis file into 16-bit samples, the channels in turn.
class OggDecoder {
public:
    static constexpr int endOfFile = 0, failed = -1;

    explicit OggDecoder(std::unique_ptr<Input> source);
    ~OggDecoder();

    bool isOpen() const { return file != nullptr; }  // nothing else may be called otherwise
    int channels() const;
    int sampleRate() const;

    int read(std::span<char> buffer);  // the bytes delivered, endOfFile or failed; holes are skipped
    void rewind();

private:
    const std::unique_ptr<Input> input;
    std::unique_ptr<OggVorbis_File> file;
};

}  // namespace corvanta
