#include <stdexcept>

#include "core/streams/stored_values.h"
#include "frontend/movies/film_files.h"
#include "platform/movie/codec_library.h"
#include "platform/movie/program_stream.h"
#include "sample/gen/movie/bit_writer.h"
#include "sample/gen/movie/film_writer.h"

namespace corvanta::samplegen {
namespace {

namespace mpeg = platform::movie;

class VideoEncoder {
public:
    explicit VideoEncoder(const Footage& film)
        : codec(library(), library().avcodec_find_encoder(AV_CODEC_ID_MPEG2VIDEO)) {
        AVCodecContext& settings = *codec.context;
        settings.width = film.width;
        settings.height = film.height;
        settings.pix_fmt = AV_PIX_FMT_YUV420P;
        settings.time_base = {1, filmPicturesPerSecond};
        settings.gop_size = 10;
        settings.mb_decision = FF_MB_DECISION_RD;
        settings.flags |= AV_CODEC_FLAG_QSCALE;
        settings.qmin = 1;
        settings.intra_dc_precision = 2;  // 10 bits: dark slopes show no steps
        if (!codec.open())
            throw std::runtime_error("libavcodec has no MPEG-2 encoder");
    }

    void add(VideoPlanes picture) {
        constexpr int quantiser = 3;
        AVFrame& frame = *codec.picture;
        frame.format = AV_PIX_FMT_YUV420P;
        frame.width = picture.width;
        frame.height = picture.height;
        frame.pts = sent++;
        frame.quality = quantiser * FF_QP2LAMBDA;
        for (int i = 0; i < 3; i++) {
            frame.data[i] = picture.planes[i].data();
            frame.linesize[i] = picture.widthOf(i);
        }
        send(&frame);
    }

    std::vector<std::string> finish() {
        send(nullptr);
        return std::move(pictures);
    }

private:
    static const mpeg::CodecLibrary& library() {
        if (!mpeg::CodecLibrary::get())
            throw std::runtime_error("libavcodec is not installed");
        return *mpeg::CodecLibrary::get();
    }

    void send(const AVFrame* frame) {
        if (codec.av.avcodec_send_frame(codec.context, frame) != 0)
            throw std::runtime_error("libavcodec refuses a picture");
        while (codec.av.avcodec_receive_packet(codec.context, codec.packet) == 0)
            pictures.emplace_back(reinterpret_cast<const char*>(codec.packet->data), codec.packet->size);
    }

    mpeg::Codec codec;
    i64 sent = 0;
    std::vector<std::string> pictures;
};

std::vector<std::string> encodeVideo(const Footage& film) {
    VideoEncoder encoder(film);
    for (int number = 0; number < film.pictureCount; number++)
        encoder.add(VideoPlanes(film.picture(number)));
    return encoder.finish();
}

BitWriter startCode(mpeg::StartCode code) { return BitWriter().put(1, 24).put(code, 8); }

std::string packHeaderOf(int picture) {
    constexpr u64 ticksPerSecond = 90'000, fiftyBytesPerSecond = 25'200;
    const u64 clock = u64(picture) * ticksPerSecond / filmPicturesPerSecond;
    BitWriter header = startCode(mpeg::packHeader);
    header.put("01").put(clock >> 30, 3).put("1").put(clock >> 15, 15).put("1").put(clock, 15).put("1");
    return header.put(0, 9).put("1").put(fiftyBytesPerSecond, 22).put("11").put("11111000").bytes;
}

// The packets have no time stamps: both streams run at their fixed rates.
std::string packetsOf(mpeg::StartCode stream, const std::string& head, const std::string& data) {
    constexpr size_t largestPart = 2000, flagBytes = 3;
    std::string packets;
    for (size_t at = 0; at < data.size(); at += largestPart) {
        const std::string payload = head + data.substr(at, largestPart);
        packets += startCode(stream).put(flagBytes + payload.size(), 16).put("10").put(0, 22).bytes + payload;
    }
    return packets;
}

}  // namespace

std::string programStreamFile(const Footage& film) {
    const std::string soundHead(soundPacketHeadBytes, '\0');
    const FilmSoundHeader soundHeader{.tag = {'S', 'N', 'D', 'H'},
                                      .sampleRate = film.sampleRate,
                                      .channels = film.channels,
                                      .dataTag = {'S', 'N', 'D', 'D'},
                                      .dataBytes = i32(film.samples.size() * sizeof(i16))};
    std::string file, sound = film.samples.empty() ? "" : bytesOf(soundHeader);
    int number = 0;
    for (const std::string& picture : encodeVideo(film)) {
        sound += soundOfPicture(film, number);
        file += packHeaderOf(number++) + packetsOf(mpeg::soundPacket, soundHead, sound) +
                packetsOf(mpeg::videoPacket, "", picture);
        sound.clear();
    }
    return file + startCode(mpeg::programEnd).bytes;
}

}  // namespace corvanta::samplegen
