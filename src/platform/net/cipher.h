#pragma once

#include <sodium.h>

#include <array>
#include <optional>

#include "platform/link.h"

// The handshake of a link, and the sealing of its packets.
namespace platform::net {

using ServerKey = std::array<u8, serverKeyBytes>;
static_assert(serverKeyBytes == crypto_sign_PUBLICKEYBYTES);

// The game's first packet.
struct Hello {
    std::array<u8, 4> magic;
    std::array<u8, 2> version;
    u8 stepped;
    u8 exchangeKey[crypto_kx_PUBLICKEYBYTES];
};
static_assert(sizeof(Hello) == 39);

// The server's answer.
struct Welcome {
    ServerKey serverKey;
    u8 exchangeKey[crypto_kx_PUBLICKEYBYTES];
    u8 signature[crypto_sign_BYTES];  // of the whole hello and this exchange key
};
static_assert(sizeof(Welcome) == 128);

// The key that a server is known by.
class SigningKey {
public:
    ~SigningKey() { sodium_memzero(secret, sizeof secret); }

    bool loadOrMake(const HostString& path);  // a damaged file is left as it is
    void sign(const Hello& hello, Welcome& welcome) const;

private:
    u8 secret[crypto_sign_SECRETKEYBYTES];
};

// One end's keys and counters. A sealed packet is its counter, the cipher text and the tag.
class Cipher {
public:
    static constexpr size_t overhead = sizeof(u64) + crypto_aead_xchacha20poly1305_ietf_ABYTES;

    ~Cipher() { sodium_memzero(this, sizeof *this); }

    Hello greet(const Terms& terms);
    std::optional<ServerKey> acceptWelcome(std::span<const u8> packet);  // the key that has signed it

    // The server's side. Fills in the welcome and returns nothing, or returns why it refuses: NoServer for
    // bytes that are no hello.
    std::optional<Ending> answer(std::span<const u8> packet, const Terms& terms, const SigningKey& key,
                                 Welcome& welcome);

    bool isAgreed() const { return agreed; }
    std::span<const u8> identity() const { return agreedIdentity; }  // the same at both ends
    void seal(Channel channel, std::span<const u8> plain, u8* sealed);
    std::optional<std::span<const u8>> open(Channel channel, std::span<u8> sealed);  // in place

private:
    void identify(const Welcome& welcome);

    bool agreed = false;
    std::array<u8, identityBytes> agreedIdentity = {};
    Hello hello = {};
    u8 exchangeSecret[crypto_kx_SECRETKEYBYTES] = {};
    u8 receiveKey[crypto_kx_SESSIONKEYBYTES] = {};
    u8 sendKey[crypto_kx_SESSIONKEYBYTES] = {};
    u64 sent[2] = {}, received[2] = {};  // the last counter of each channel
};

}  // namespace platform::net
