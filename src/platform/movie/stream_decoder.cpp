#include <optional>

#include "platform/host_heap.h"
#include "platform/movie.h"
#include "platform/movie/codec_library.h"
#include "platform/movie/macroblocks.h"
#include "platform/movie/program_stream.h"

namespace platform::movie {
namespace {

constexpr i32 mostPicturesLost = 25;  // in a row
constexpr i32 mostIdleFeeds = 3;

// Decodes MPEG-2 video from bytes that may be cut anywhere.
class VideoDecoder {
public:
    explicit VideoDecoder(const CodecLibrary& library)
        : av(library),
          codec(av, av.avcodec_find_decoder(AV_CODEC_ID_MPEG2VIDEO)),
          parser(av.av_parser_init(AV_CODEC_ID_MPEG2VIDEO)),
          isOpen(parser && codec.open()) {}
    ~VideoDecoder() { av.av_parser_close(parser); }

    void feed(const u8* data, u32 bytes) {
        input.resize(filled);
        input.erase(input.begin(), input.begin() + ptrdiff_t(parsed));
        input.insert(input.end(), data, data + bytes);
        parsed = 0;
        filled = input.size();
        input.resize(filled + AV_INPUT_BUFFER_PADDING_SIZE);
    }
    bool hasInput() const { return parsed < filled; }
    void endInput() { isDraining = true; }

    // Decodes until a picture is ready, as far as the input reaches.
    bool findPicture() {
        while (!hasPicture && !isEmpty && !isHopeless()) {
            const int result = av.avcodec_receive_frame(codec.context, codec.picture);
            hasPicture = result == 0 && codec.picture->format == AV_PIX_FMT_YUV420P;
            isEmpty = result == AVERROR_EOF;
            if (result != 0 && !isEmpty && !sendPacket())
                break;
        }
        return hasPicture;
    }
    const AVFrame& takePicture() {
        hasPicture = false;
        packetsSincePicture = 0;
        return *codec.picture;
    }
    bool isFinished() { return isDraining && !findPicture(); }
    bool isHopeless() const { return packetsSincePicture > mostPicturesLost; }

private:
    // False when it needs input first. When they are sent nothing, first the parser and then the decoder give
    // up what they hold.
    bool sendPacket() {
        if (!hasInput() && !isDraining)
            return false;
        const bool flushes = !hasInput();
        AVPacket& packet = *codec.packet;
        parsed += size_t(av.av_parser_parse2(parser, codec.context, &packet.data, &packet.size,
                                             input.data() + parsed, int(filled - parsed), AV_NOPTS_VALUE,
                                             AV_NOPTS_VALUE, 0));
        if (packet.size > 0 || flushes) {
            av.avcodec_send_packet(codec.context, packet.size > 0 ? &packet : nullptr);
            packetsSincePicture++;
        }
        return true;
    }

    const CodecLibrary& av;
    Codec codec;
    AVCodecParserContext* const parser;
    HostVector<u8> input;  // with zeros after it, which the parser may read
    size_t parsed = 0, filled = 0;
    i32 packetsSincePicture = 0;
    bool hasPicture = false, isDraining = false, isEmpty = false;

public:
    const bool isOpen;
};

}  // namespace

struct StreamDecoder::State {
    bool end(const char* reason) {
        ended = true;
        fault = reason;
        return false;
    }

    static void* operator new(size_t) { return HostAllocator<State>().allocate(1); }
    static void operator delete(void* place) {
        HostAllocator<State>().deallocate(static_cast<State*>(place), 1);
    }

    Demultiplexer packets;
    std::optional<VideoDecoder> video;
    bool ended = false;
    const char* fault = nullptr;
};

StreamDecoder::StreamDecoder() : state(new State) {
    const CodecLibrary* const library = CodecLibrary::get();
    if (!library || !state->video.emplace(*library).isOpen)
        state->end("libavcodec with its MPEG-2 decoder is not installed");
}

StreamDecoder::~StreamDecoder() = default;

bool StreamDecoder::ended() const { return state->ended; }

const char* StreamDecoder::fault() const { return state->fault; }

u32 StreamDecoder::demultiplex(const u8* data, u32 bytes) {
    const u32 taken = state->packets.take(data, bytes, onVideo, onAudio);
    if (state->packets.isLost() && !ended())
        state->end("it is no program stream");
    return taken;
}

void StreamDecoder::feed(const u8* data, u32 bytes) {
    if (!ended())
        state->video->feed(data, bytes);
}

bool StreamDecoder::nextPicture(u8* macroblocks, u32 count) {
    if (ended())
        return false;
    VideoDecoder& video = *state->video;
    for (i32 idleFeeds = 0; !video.findPicture();) {
        if (video.isHopeless() || video.isFinished())
            return state->end(video.isHopeless() || frame < 0 ? "its pictures can't be decoded" : nullptr);
        if (ended() || idleFeeds == mostIdleFeeds)
            return false;
        if (!onNoData || !onNoData())
            video.endInput();
        idleFeeds = video.hasInput() ? 0 : idleFeeds + 1;
        if (video.hasInput() && onBackground)
            onBackground();
    }

    const AVFrame& picture = video.takePicture();
    const i32 columns = macroblocksAlong(picture.width), rows = macroblocksAlong(picture.height);
    if (picture.width > largestSide || picture.height > largestSide || u32(columns * rows) > count)
        return state->end("it is larger than the screen");
    writeMacroblocks(picture, BlockOrder::ByColumns, PixelDepth::Bits32, macroblocks);
    width = columns * macroblockSide;
    height = rows * macroblockSide;
    frame++;
    if (video.isFinished())
        state->end(nullptr);
    return true;
}

}  // namespace platform::movie
