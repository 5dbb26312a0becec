#pragma once

#include "platform/gfx/unpack.h"
#include "platform/gfx/vu1_programs.h"
#include "platform/graphics.h"
#include "platform/testing.h"

namespace platform::vif1 {

// Why a chain is broken off: a text and the number that belongs to it.
struct Fault {
    const char* text = nullptr;
    u32 number = 0;

    explicit operator bool() const { return text; }
};

// One run of a chain.
struct Run {
    graphics::MarkHandler handler = nullptr;
    void* argument = nullptr;
    bool frameEnded = false;
    testing::ChainStatistics statistics{};

    void report(u32 mark);
};

// The interface between a chain and the vector unit: it takes codes and the data after them.
class Interface {
public:
    // Codes and data may be cut anywhere; the next call continues there.
    Fault execute(const u32* words, u32 count, Run& run);
    void reset() { missing = collected = 0; }  // forgets a code whose data didn't come
    bool hasInput() const { return input; }    // for the program's next call

    ProgrammedVu1 unit;

private:
    void useBuffer(bool theSecond);
    void takeBuffer(Run& run);
    void perform(u32 code, const u32* data, Run& run);
    void complete(u32 code, const u32* data, Run& run);

    UnpackSetup setup;
    u32 base = 0, offset = 0;
    u32 tops = 0;         // the input buffer that is being filled
    bool input = false;   // the buffer has data
    bool second = false;  // the second of the two buffers is being filled
    u32 lastMark = 0;

    // The code whose data are still to come.
    u32 cutCode = 0;
    u32 missing = 0;    // words
    u32 collected = 0;  // words in `cutData`
    u32 cutData[1024] = {};
};

}  // namespace platform::vif1
