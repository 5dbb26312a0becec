#include "frontend/movies/ipu_movie.h"

#include <algorithm>

#include "platform/movie.h"
#include "sound/iop_audio_stream.h"

namespace corvanta {

std::unique_ptr<IpuMovie> IpuMovie::open(StringRef fileName, i32 tileWidth, i32 tileHeight, Output output) {
    using platform::movie::macroblockSide;
    std::unique_ptr<IpuMovie> film(new IpuMovie(fileName, output));
    if (const char* const fault = film->reader.readHeaders()) {
        reportFilmFault(fileName, fault);
        return nullptr;
    }
    for (Picture& picture : film->pictures)
        film->makePicture(picture, tileWidth / macroblockSide, tileHeight / macroblockSide);
    film->reader.seek(0);
    if (!film->decode()) {
        reportFilmFault(fileName, "its first picture can't be decoded");
        return nullptr;
    }
    return film;
}

IpuMovie::~IpuMovie() {
    for (Picture& picture : pictures)
        picture.loan.Reclaim();
}

void IpuMovie::makePicture(Picture& picture, i32 tileColumns, i32 tileRows) const {
    using platform::movie::macroblockSide;
    const i32 columns = width() / macroblockSide, rows = height() / macroblockSide;
    const u8 bitsPerPixel = output == Output::Bits32 ? 32 : 16;
    picture.macroblocks = MakePacketBuffer(size_t(width() * height()) * bitsPerPixel / 128);
    for (i32 y = 0; y < rows; y += tileRows)
        for (i32 x = 0; x < columns; x += tileColumns) {
            const MovieTile::Area area{x, y, std::min(tileColumns, columns - x),
                                       std::min(tileRows, rows - y)};
            picture.tiles.push_back(
                std::make_unique<MovieTile>(area, picture.macroblocks.get(), columns, bitsPerPixel));
        }
}

void IpuMovie::step() {
    isDue = !isDue;
    if (isDue)
        return;
    if (const auto record = reader.currentRecord(); record && audioStream)
        audioStream->write(record->audio.data(), int(record->audio.size()));
    reader.advance();
    decode();
}

void IpuMovie::seek(i32 frame) {
    reader.seek(u32(std::max(frame, 0)));
    decode();
}

// After a damaged record the picture before it stays.
bool IpuMovie::decode() {
    const auto record = reader.currentRecord();
    Picture& next = pictures[shown ^ 1];
    next.loan.Reclaim();
    const bool isDecoded =
        record && platform::movie::decodeIntraPicture(record->video.data(), u32(record->video.size()),
                                                      width(), height(), output == Output::Bits16,
                                                      reinterpret_cast<u8*>(next.macroblocks.get()));
    shown ^= isDecoded;
    return isDecoded;
}

void IpuMovie::setAudioStream(IOPAudioStream* stream) {
    audioStream = stream;
    if (stream)
        stream->play();
}

IpuMovie::Tiles IpuMovie::tilesToDraw() {
    pictures[shown].loan.Lend();
    return pictures[shown].tiles;
}

}  // namespace corvanta
