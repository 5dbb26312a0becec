#include "frontend/movies/mpeg_movie_player.h"

#include <algorithm>
#include <utility>

#include "core/time.h"
#include "render/display.h"
#include "ui/draw/font.h"

namespace corvanta {
namespace {

constexpr size_t filmChunkBytes = 32768, videoQueueBytes = 0x30000, feedBytes = 4096;
constexpr int mostPicturesInStep = 3;

// One for the first picture. Without the quarter, steps at 50 Hz fall on the very moment when a picture
// becomes due.
constexpr f32 picturesDueAtStart = 1.25f;

// The sound runs dry after about this many pictures. After a longer delay, picture and sound go on from
// there.
constexpr f32 mostPicturesDue = 4.25f;

}  // namespace

MpegMoviePlayer::MpegMoviePlayer(StringRef fileName, bool loops, bool withSound)
    : loop(loops), name(fileName), hasSound(withSound), input(Input::open(fileName)), chunk(filmChunkBytes) {
    video.reserve(videoQueueBytes);
    if (input)
        reset();
    else
        fail("it is missing");
}

void MpegMoviePlayer::reset() {
    input->seek(0, Seek::Absolute);
    soundtrack.restart();
    pending = {};
    video.clear();
    lastStep.reset();
    picturesDue = picturesDueAtStart;
    isReadThrough = false;

    decoder.emplace();
    decoder->onVideo = [this](const u8* data, u32 bytes) { return storeVideo({data, bytes}); };
    decoder->onAudio = [this](const u8* data, u32 bytes) {
        return !hasSound || soundtrack.take({data, bytes});
    };
    decoder->onNoData = [this] { return feedDecoder(); };
    if (decoder->fault())
        fail(decoder->fault());
}

void MpegMoviePlayer::fail(const char* reason) {
    if (!std::exchange(hasFailed, true))
        reportFilmFault(name, reason);
    soundtrack.restart();
}

void MpegMoviePlayer::setPaused(bool paused) {
    if (std::exchange(isPaused, paused) == paused)
        return;
    soundtrack.setPaused(paused);
    if (!paused)
        lastStep.reset();
}

void MpegMoviePlayer::step() {
    if (hasFailed || (hasEnded() && !loop))
        return;
    if (!isPaused) {
        if (hasEnded())
            reset();
        decodeDuePictures();
    }
    if (!hasFailed && decoder->frame >= 0)
        frameBuffer.display(WidthOnDisplay(decoder->width), decoder->height, fadeColour);
}

f32 MpegMoviePlayer::secondsSinceLastStep() {
    const f32 now = Seconds();
    return now - std::exchange(lastStep, now).value_or(now);
}

void MpegMoviePlayer::decodeDuePictures() {
    const f32 seconds = secondsSinceLastStep();
    picturesDue = std::min(picturesDue + seconds * filmPicturesPerSecond, mostPicturesDue);
    soundtrack.pass(seconds);
    readAhead();
    for (int i = 0; i < mostPicturesInStep && picturesDue >= 1; i++, picturesDue--) {
        if (!decoder->nextPicture(frameBuffer.macroblocks(), frameBuffer.macroblockCount()))
            break;
        if (IsDisplayWide())
            frameBuffer.narrow(decoder->width, decoder->height);
    }

    if (decoder->fault())
        fail(decoder->fault());
    else if (decoder->width > Display::width || decoder->height > Display::height)
        fail("it is larger than the screen");
}

// Reads until the sound or the queue of video is full.
void MpegMoviePlayer::readAhead() {
    while (!decoder->ended() && (!pending.empty() || readChunk())) {
        pending = pending.subspan(decoder->demultiplex(pending.data(), u32(pending.size())));
        if (!pending.empty())
            return;
    }
}

bool MpegMoviePlayer::readChunk() {
    if (isReadThrough)
        return false;
    const int wanted = std::min(input->remaining(), int(chunk.size()));
    if (wanted > 0 && input->read(chunk.data(), wanted) == wanted) {
        pending = std::span(chunk).first(size_t(wanted));
        return true;
    }
    if (wanted > 0)
        fail("it can't be read");
    soundtrack.finish();
    isReadThrough = true;
    return false;
}

bool MpegMoviePlayer::storeVideo(std::span<const u8> packet) {
    if (video.size() + packet.size() > videoQueueBytes)
        return false;
    video.insert(video.end(), packet.begin(), packet.end());
    return true;
}

// Feeds nothing while all video that is left is behind sound for which there is no room.
bool MpegMoviePlayer::feedDecoder() {
    if (video.empty())
        readAhead();
    const size_t bytes = std::min(video.size(), feedBytes);
    decoder->feed(video.data(), u32(bytes));
    video.erase(video.begin(), video.begin() + ptrdiff_t(bytes));
    return bytes > 0 || !isReadThrough;
}

}  // namespace corvanta
