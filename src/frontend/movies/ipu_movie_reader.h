#pragma once

#include <optional>
#include <span>
#include <vector>

#include "core/streams/stream_reader_thread.h"
#include "frontend/movies/film_files.h"

namespace corvanta {

// Reads the records of a tiled film in the background, one ahead, in an endless loop.
class IpuMovieReader : private StreamReaderThread {
public:
    struct Record {
        std::span<const u8> video, audio;
    };

    explicit IpuMovieReader(StringRef fileName) : StreamReaderThread(fileName) {}
    ~IpuMovieReader() override { awaitIdle(); }

    const char* readHeaders();  // null, or what is wrong with the file; then nothing else may be called
    void seek(u32 frame);
    void advance();
    u32 currentFrame() const { return frameInHand; }
    std::optional<Record> currentRecord() const;  // none when it claims more bytes than it has

    TiledFilmHeader header;
    TiledFilmSound sound;

private:
    void awaitIdle() const;
    void queueRecord(u32 frame);

    u32 firstRecord = 0;  // its place in the file
    std::vector<u8> inHand, loading;
    u32 frameInHand = 0, frameLoading = 0;
};

}  // namespace corvanta
