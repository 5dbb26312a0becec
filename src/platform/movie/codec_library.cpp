#include "platform/movie/codec_library.h"

#include <dlfcn.h>

#include <cstdlib>

#include "platform/movie.h"

namespace platform::movie {

CodecLibrary::CodecLibrary()
    : handle(dlopen("libavcodec.so." AV_STRINGIFY(LIBAVCODEC_VERSION_MAJOR), RTLD_LAZY)) {
    if (complete)
        av_log_set_level(AV_LOG_QUIET);
}

void* CodecLibrary::find(const char* name) {
    void* const function = handle ? dlsym(handle, name) : nullptr;
    complete = complete && function;
    return function;
}

const CodecLibrary* CodecLibrary::get() {
    static const CodecLibrary library;
    return library.complete ? &library : nullptr;
}

Codec::Codec(const CodecLibrary& library, const AVCodec* kind)
    : av(library),
      context(av.avcodec_alloc_context3(kind)),
      picture(av.av_frame_alloc()),
      packet(av.av_packet_alloc()) {
    if (!context || !picture || !packet)
        std::abort();
    context->thread_count = 1;
    context->flags |= AV_CODEC_FLAG_BITEXACT;
    context->dct_algo = FF_DCT_INT;
    context->idct_algo = FF_IDCT_SIMPLE;
    context->max_pixels = 2 * largestSide * largestSide;  // including the margins that the library adds
}

Codec::~Codec() {
    av.av_packet_free(&packet);
    av.av_frame_free(&picture);
    av.avcodec_free_context(&context);
}

bool Codec::open() { return av.avcodec_open2(context, nullptr, nullptr) == 0; }

}  // namespace platform::movie
