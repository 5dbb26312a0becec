#pragma once

#include "platform/graphics.h"
#include "platform/testing.h"

// The interface between the frame's chain and the vector unit: it takes codes and the data behind them.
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

// Codes and data may be cut anywhere; the next call goes on there.
Fault execute(const u32* words, u32 count, Run& run);
void reset();  // forgets a code whose data didn't come; the registers stay for the next frame

}  // namespace platform::vif1
