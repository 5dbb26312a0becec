#include "frontend/movies/ipu_movie_reader.h"

#include <algorithm>
#include <cstring>

#include "platform/movie.h"

namespace corvanta {

const char* IpuMovieReader::readHeaders() {
    using namespace platform::movie;
    if (!hasFile())
        return "it is missing";
    queueRead(&header, sizeof header);
    awaitIdle();
    if (header.hasSound()) {
        queueRead(&sound, sizeof sound);
        awaitIdle();
    }

    const auto isSide = [](i32 side) {
        return side > 0 && side <= largestSide && side % macroblockSide == 0;
    };
    if (!isSide(header.width) || !isSide(header.height))
        return "its sides are no multiples of 16 up to 1024";
    if (header.frameCount == 0 || header.alignment == 0 || header.recordBytes < sizeof(TiledFilmRecordHead))
        return "it has no records";
    const u64 headers = sizeof header + (header.hasSound() ? sizeof sound : 0);
    const u64 first = (headers + header.alignment - 1) / header.alignment * header.alignment;
    if (first + u64(header.frameCount) * header.recordBytes > u64(fileSize()))
        return "it is cut short";

    firstRecord = u32(first);
    inHand.resize(header.recordBytes);
    loading.resize(header.recordBytes);
    return nullptr;
}

void IpuMovieReader::seek(u32 frame) {
    queueRecord(std::min(frame, header.frameCount - 1));
    advance();
}

void IpuMovieReader::advance() {
    awaitIdle();
    inHand.swap(loading);
    frameInHand = frameLoading;
    queueRecord((frameInHand + 1) % header.frameCount);
}

void IpuMovieReader::queueRecord(u32 frame) {
    frameLoading = frame;
    queueSeek(int(firstRecord + frame * header.recordBytes));
    queueRead(loading.data(), int(loading.size()));
}

void IpuMovieReader::awaitIdle() const {
    while (!isIdle())
        Sleep(1);
}

std::optional<IpuMovieReader::Record> IpuMovieReader::currentRecord() const {
    TiledFilmRecordHead head;
    std::memcpy(&head, inHand.data(), sizeof head);
    const std::span<const u8> body = std::span(inHand).subspan(sizeof head);
    if (u64(head.videoBytes) + head.audioBytes > body.size())
        return std::nullopt;
    return Record{body.first(head.videoBytes), body.subspan(head.videoBytes, head.audioBytes)};
}

}  // namespace corvanta
