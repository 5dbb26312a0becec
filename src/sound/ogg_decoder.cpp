#include "sound/ogg_decoder.h"

#include <tremor/ivorbisfile.h>

#include <algorithm>

namespace corvanta {
namespace {

size_t readOggSource(void* buffer, size_t size, size_t count, void* source) {
    Input& input = *static_cast<Input*>(source);
    const int bytes = int(std::min<size_t>(size * count, input.remaining()));
    return bytes > 0 ? input.read(buffer, bytes) / size : 0;
}

int seekOggSource(void* source, ogg_int64_t offset, int whence) {
    Input& input = *static_cast<Input*>(source);
    if (whence == SEEK_END)
        input.seek(int(-offset), Seek::FromEnd);
    else
        input.seek(int(offset), whence == SEEK_CUR ? Seek::Relative : Seek::Absolute);
    return 0;
}

long tellOggSource(void* source) { return static_cast<Input*>(source)->seek(0, Seek::Relative); }

}  // namespace

OggDecoder::OggDecoder(std::unique_ptr<Input> source)
    : input(std::move(source)), file(std::make_unique<OggVorbis_File>()) {
    const ov_callbacks callbacks{readOggSource, seekOggSource, nullptr, tellOggSource};
    if (!input || ov_open_callbacks(input.get(), file.get(), nullptr, 0, callbacks) != 0)
        file.reset();
}

OggDecoder::~OggDecoder() {
    if (file)
        ov_clear(file.get());
}

int OggDecoder::channels() const { return ov_info(file.get(), -1)->channels; }

int OggDecoder::sampleRate() const { return int(ov_info(file.get(), -1)->rate); }

int OggDecoder::read(std::span<char> buffer) {
    int link;
    long bytes;
    do
        bytes = ov_read(file.get(), buffer.data(), int(buffer.size()), &link);
    while (bytes == OV_HOLE);
    return bytes < 0 ? failed : int(bytes);
}

void OggDecoder::rewind() { ov_time_seek(file.get(), 0); }

}  // namespace corvanta
