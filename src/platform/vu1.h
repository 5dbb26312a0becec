#pragma once

#include "platform/types.h"

namespace platform {

// The vector unit that turns vertices into drawing packets. Its programs are native.
struct Vu1 {
    alignas(64) Quadword memory[1024];
    u32 top = 0;  // start of the input buffer taken over by the last call

    Quadword& in(u32 n) { return memory[(top + n) & 1023]; }
    void kick(u32 address);                        // sends a GIF packet from `memory`, which wraps at 1024
    void kick(const Quadword* packet, u32 count);  // sends a GIF packet built elsewhere
};

struct Vu1Program {
    u32 id;                         // names the program in its upload packet
    void (*call)(Vu1&, u32 entry);  // entry in instruction units
    void (*resume)(Vu1&);           // goes on with the chunk in the input buffer
};

void registerVu1Program(const Vu1Program& program);

// Writes the packet that selects a program when it is sent; returns its size in quadwords.
u32 writeVu1Upload(Quadword* packet, u32 id, u32 instructions);

}  // namespace platform
