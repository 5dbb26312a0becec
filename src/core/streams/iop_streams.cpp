#include "core/streams/iop_streams.h"

namespace corvanta {
namespace {

String range(IOPMemory& memory) {
    return String(hex(int(memory.Address()), 8), "-", hex(int(memory.Address()) + memory.Size(), 0));
}

}  // namespace

InputMemIOP::InputMemIOP(IOPMemory& source) : memory(source), cache(source) {
    failure = memory.Address() == 0;
}

int InputMemIOP::read(void* buffer, int count) {
    const int delivered = cache.read(buffer, position, count);
    if (delivered != count)
        failure = 1;
    position += delivered;
    return delivered;
}

int InputMemIOP::seek(int offset, Seek mode) {
    return position = boundedSeek(offset, mode, position, memory.Size());
}

String InputMemIOP::describe() const { return String("InputMemIOP(", range(memory)); }

OutputMemIOP::OutputMemIOP(IOPMemory& target) : memory(target), cache(target) {
    failure = memory.Address() == 0;
}

int OutputMemIOP::write(const void* data, int count) {
    const int stored = cache.write(data, total, count);
    if (stored != count)
        failure = 1;
    total += stored;
    return stored;
}

String OutputMemIOP::describe() const { return String("OutputMemIOP (", range(memory)); }

}  // namespace corvanta
