#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "frontend/movies/ipu_movie_reader.h"
#include "frontend/movies/movie_tile.h"
#include "render/chain_loan.h"
#include "render/packets/packet_buffer.h"

namespace corvanta {

class IOPAudioStream;

// A ".ipu" film, whose pictures are decoded one by one and drawn as textures. It always loops.
class IpuMovie {
public:
    enum class Output { Bits32, Bits16 };
    using Tiles = std::span<const std::unique_ptr<MovieTile>>;

    // Opens a film at its first picture. Null, with a line that says why, when it can't be played. The tiles'
    // sides are in pixels.
    static std::unique_ptr<IpuMovie> open(StringRef fileName, i32 tileWidth, i32 tileHeight, Output output);
    ~IpuMovie();

    void step();           // every second call brings the next picture
    void seek(i32 frame);  // held within the film
    i32 frame() const { return i32(reader.currentFrame()); }
    i32 frameCount() const { return i32(reader.header.frameCount); }
    bool atFirstFrame() const { return frame() == 0; }
    i32 width() const { return reader.header.width; }
    i32 height() const { return reader.header.height; }

    bool hasAudio() const { return reader.header.hasSound(); }
    u32 channels() const { return reader.sound.channels; }
    u32 rate() const { return reader.sound.sampleRate; }
    void setAudioStream(IOPAudioStream* stream);  // and starts it

    Tiles tilesToDraw();  // those of the newest picture, which stays as it is until this frame has been drawn

private:
    // Each picture has its own textures: one that is in drawing memory already would not be uploaded again.
    struct Picture {
        PacketBuffer macroblocks;
        std::vector<std::unique_ptr<MovieTile>> tiles;
        ChainLoan loan;
    };

    IpuMovie(StringRef fileName, Output pixels) : reader(fileName), output(pixels) {}
    void makePicture(Picture& picture, i32 tileColumns, i32 tileRows) const;
    bool decode();

    IpuMovieReader reader;
    const Output output;
    std::array<Picture, 2> pictures;
    size_t shown = 0;
    IOPAudioStream* audioStream = nullptr;
    bool isDue = true;  // the next step brings a picture
};

}  // namespace corvanta
