#pragma once

#include <memory>
#include <span>

#include "core/streams/input.h"

struct OggVorbis_File;

namespace corvanta {

// Decodes an Ogg Vorbis file to interleaved 16-bit samples.
class OggDecoder {
public:
    static constexpr int endOfFile = 0, failed = -1;

    explicit OggDecoder(std::unique_ptr<Input> source);
    ~OggDecoder();

    bool isOpen() const { return file != nullptr; }  // if not, nothing else may be called
    int channels() const;
    int sampleRate() const;

    int read(std::span<char> buffer);  // the bytes delivered, endOfFile or failed; holes are skipped
    void rewind();

private:
    const std::unique_ptr<Input> input;
    std::unique_ptr<OggVorbis_File> file;
};

}  // namespace corvanta
