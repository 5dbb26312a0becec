#pragma once

#include "core/iop/iop_memory.h"
#include "core/streams/input.h"
#include "core/streams/output.h"

namespace corvanta {

// Reads a block of the I/O processor's memory, which must outlive the stream.
class InputMemIOP : public Input {
public:
    explicit InputMemIOP(IOPMemory& source);

    int read(void* buffer, int count) override;
    int seek(int offset, Seek mode) override;
    int remaining() override { return memory.Size() - position; }
    String describe() const override;

private:
    IOPMemory& memory;
    IOPBlockCache cache;
    int position = 0;
};

// Writes into a block of the I/O processor's memory from its start. All bytes have arrived once the stream is
// destroyed.
class OutputMemIOP : public Output {
public:
    explicit OutputMemIOP(IOPMemory& target);

    int write(const void* data, int count) override;
    String describe() const override;

private:
    IOPMemory& memory;
    IOPBlockCache cache;
};

}  // namespace corvanta
