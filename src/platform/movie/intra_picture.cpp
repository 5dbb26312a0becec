#include "platform/movie.h"
#include "platform/movie/codec_library.h"
#include "platform/movie/macroblocks.h"

namespace platform::movie {

bool decodeIntraPicture(const u8* data, u32 bytes, i32 width, i32 height, bool sixteenBit, u8* macroblocks) {
    const auto isSide = [](i32 side) { return side > 0 && side <= largestSide; };
    const CodecLibrary* const av = CodecLibrary::get();
    if (!av || bytes == 0 || !isSide(width) || !isSide(height))
        return false;

    Codec decoder(*av, av->avcodec_find_decoder(AV_CODEC_ID_IPU));
    decoder.context->width = width;
    decoder.context->height = height;
    decoder.packet->data = const_cast<u8*>(data);  // the decoder copies it
    decoder.packet->size = int(bytes);
    if (!decoder.open() || av->avcodec_send_packet(decoder.context, decoder.packet) != 0 ||
        av->avcodec_receive_frame(decoder.context, decoder.picture) != 0)
        return false;
    writeMacroblocks(*decoder.picture, BlockOrder::ByRows,
                     sixteenBit ? PixelDepth::Bits16 : PixelDepth::Bits32, macroblocks);
    return true;
}

}  // namespace platform::movie
