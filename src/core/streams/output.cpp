#include "core/streams/output.h"

#include "core/streams/source_registry.h"
#include "core/streams/stream_heap.h"

namespace corvanta {
namespace {

using OutputSources = SourceRegistry<OutputSource, Output>;

OutputSources& outputSources() {
    static OutputSources sources;
    return sources;
}

}  // namespace

std::unique_ptr<Output> Output::open(StringRef path) { return outputSources().open(path); }

void* Output::operator new(size_t size) { return StreamHeap::Alloc(size); }
void Output::operator delete(void* stream) { StreamHeap::Free(stream); }

void OutputSource::mount() { outputSources().addLast(*this); }
void OutputSource::unmount() { outputSources().remove(*this); }

}  // namespace corvanta
