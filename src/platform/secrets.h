#pragma once

#include <span>
#include <string_view>

#include "platform/host_heap.h"
#include "platform/types.h"

// Keeps a password unreadable in a file. The key is the user's own: it is in his configuration directory,
// where only he can read it, and is made when it is first needed.
namespace platform::secrets {

struct Seal {
    u8 nonce[24];
    u8 tag[16];
};

// Both work in place. When they fail the text is all zeros.
bool seal(std::span<char> text, Seal& made);
bool unseal(std::span<char> text, const Seal& seal);  // fails without the key that sealed it

// Keeps a short text of the player's between runs of the program, sealed in a file of the data directory.
void keep(const char* name, std::string_view text);
HostString kept(const char* name);  // empty when there is none, or without the key that sealed it

}  // namespace platform::secrets
