#pragma once

#include <string_view>

#include "online/protocol/fields.h"

// How a game logs on to an account without sending its password. The password, the account's name and the
// server's permanent key make a key pair. The server knows the public half, which is of no use on another
// server.
namespace corvanta::protocol {

using AccountKey = std::array<u8, 32>;

struct AccountProof {
    AccountKey key = {};
    std::array<u8, 64> signature = {};  // of the link's identity
    void fields(auto& io) { io(key, signature); }
};

bool isAccountPassword(std::string_view password);  // of 6 to 31 bytes

// `identity` comes with the link's Connected event. Takes a tenth of a second, so that guessing is slow.
AccountProof proveAccount(std::string_view name, std::string_view password, std::span<const u8> identity);
bool isProved(const AccountProof& proof, std::span<const u8> identity);

}  // namespace corvanta::protocol
