#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
}

namespace platform::movie {

// The functions of libavcodec that we call. It brings some ninety libraries with it, so it isn't linked: the
// first film loads it.
class CodecLibrary {
    void* const handle;
    bool complete = handle != nullptr;

    CodecLibrary();
    void* find(const char* name);

public:
    static const CodecLibrary* get();  // null when the host doesn't have it

#define FUNCTION(name) decltype(::name)* const name = reinterpret_cast<decltype(::name)*>(find(#name))
    FUNCTION(av_log_set_level);
    FUNCTION(av_frame_alloc);
    FUNCTION(av_frame_free);
    FUNCTION(av_packet_alloc);
    FUNCTION(av_packet_free);
    FUNCTION(av_parser_init);
    FUNCTION(av_parser_parse2);
    FUNCTION(av_parser_close);
    FUNCTION(avcodec_alloc_context3);
    FUNCTION(avcodec_open2);
    FUNCTION(avcodec_free_context);
    FUNCTION(avcodec_find_decoder);
    FUNCTION(avcodec_send_packet);
    FUNCTION(avcodec_receive_frame);
    FUNCTION(avcodec_find_encoder);
    FUNCTION(avcodec_send_frame);
    FUNCTION(avcodec_receive_packet);
#undef FUNCTION
};

// A decoder or an encoder with a picture and a packet. It uses one thread and exact arithmetic, so its
// results repeat.
class Codec {
public:
    Codec(const CodecLibrary& library, const AVCodec* kind);
    ~Codec();
    Codec(const Codec&) = delete;
    Codec& operator=(const Codec&) = delete;

    bool open();  // once the context is set up

    const CodecLibrary& av;
    AVCodecContext* context;
    AVFrame* picture;
    AVPacket* packet;
};

}  // namespace platform::movie
