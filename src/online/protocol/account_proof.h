#pragma once

#include <string_view>

#include "online/protocol/fields.h"

// How a game logs on to an account without telling its password. The password, the account's name and the
// server's lasting key make a key pair. The server knows the public half, which is of no use at another.
namespace corvanta::protocol {

using AccountKey = std::array<u8, 32>;

struct AccountProof {
    AccountKey key = {};
    std::array<u8, 64> signature = {};  // of the link's identity
    void fields(auto& io) { io(key, signature); }
};

bool isAccountPassword(std::string_view password);  // of 6 to 31 bytes

// `identity` is what the link's Connected event has. Takes a tenth of a second, so that guessing takes long.
AccountProof proveAccount(std::string_view name, std::string_view password, std::span<const u8> identity);
bool isProved(const AccountProof& proof, std::span<const u8> identity);

}  // namespace corvanta::protocol
