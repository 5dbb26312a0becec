#include "core/streams/input.h"

#include <algorithm>

#include "core/streams/source_registry.h"
#include "core/streams/stream_heap.h"

namespace corvanta {
namespace {

using InputSources = SourceRegistry<InputSource, Input>;

InputSources& inputSources() {
    static InputSources sources;
    return sources;
}

}  // namespace

std::unique_ptr<Input> Input::open(StringRef path) { return inputSources().open(path); }

std::unique_ptr<char[]> Input::load(StringRef path, int& size) {
    size = 0;
    const std::unique_ptr<Input> stream = open(path);
    if (!stream)
        return nullptr;
    const int expected = stream->remaining();
    auto data = std::make_unique_for_overwrite<char[]>(expected);
    size = stream->read(data.get(), expected);
    return data;
}

void* Input::operator new(size_t size) { return StreamHeap::Alloc(size); }
void Input::operator delete(void* stream) { StreamHeap::Free(stream); }

int Input::boundedSeek(int offset, Seek mode, int position, int size) {
    const i64 target = mode == Seek::Relative  ? i64(position) + offset
                       : mode == Seek::FromEnd ? i64(size) - offset
                                               : i64(offset);
    const i64 bounded = std::clamp<i64>(target, 0, size);
    if (bounded != target)
        failure = 1;
    return int(bounded);
}

void InputSource::mount(Order order) {
    if (order == Order::First)
        inputSources().addFirst(*this);
    else
        inputSources().addLast(*this);
}

void InputSource::unmount() { inputSources().remove(*this); }

}  // namespace corvanta
