#include "platform/net/cipher.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>

#include "platform/iop/host_paths.h"

namespace platform::net {
namespace {

constexpr std::array<u8, 4> helloMagic = {'C', 'V', 'N', 'T'};

std::array<u8, 2> versionBytes(u16 version) { return {u8(version), u8(version >> 8)}; }

template <class Layout>
bool readWhole(std::span<const u8> packet, Layout& layout) {
    if (packet.size() != sizeof layout)
        return false;
    std::memcpy(&layout, packet.data(), sizeof layout);
    return true;
}

auto signedBytes(const Hello& hello, const Welcome& welcome) {
    std::array<u8, sizeof hello + sizeof welcome.exchangeKey> bytes;
    std::memcpy(bytes.data(), &hello, sizeof hello);
    std::memcpy(bytes.data() + sizeof hello, welcome.exchangeKey, sizeof welcome.exchangeKey);
    return bytes;
}

auto nonceOf(Channel channel, u64 counter) {
    std::array<u8, crypto_aead_xchacha20poly1305_ietf_NPUBBYTES> nonce = {u8(channel)};
    std::memcpy(&nonce[1], &counter, sizeof counter);
    return nonce;
}

}  // namespace

bool SigningKey::loadOrMake(const HostString& path) {
    ServerKey known;
    if (access(path.c_str(), F_OK) != 0) {
        crypto_sign_keypair(known.data(), secret);
        paths::makePrivateFile(path, secret);
    }
    const i32 file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return false;
    u8 stored[sizeof secret + 1] = {};
    const bool whole = ::read(file, stored, sizeof stored) == sizeof secret;
    ::close(file);

    // The file has a seed and the public key that follows from it, so damage to either shows.
    crypto_sign_seed_keypair(known.data(), secret, stored);
    const bool sound = whole && sodium_memcmp(secret, stored, sizeof secret) == 0;
    sodium_memzero(stored, sizeof stored);
    return sound;
}

void SigningKey::sign(const Hello& hello, Welcome& welcome) const {
    const auto bytes = signedBytes(hello, welcome);
    crypto_sign_ed25519_sk_to_pk(welcome.serverKey.data(), secret);
    crypto_sign_detached(welcome.signature, nullptr, bytes.data(), bytes.size(), secret);
}

Hello Cipher::greet(const Terms& terms) {
    hello = {helloMagic, versionBytes(terms.version), terms.stepped, {}};
    crypto_kx_keypair(hello.exchangeKey, exchangeSecret);
    return hello;
}

std::optional<ServerKey> Cipher::acceptWelcome(std::span<const u8> packet) {
    Welcome welcome;
    if (!readWhole(packet, welcome))
        return {};
    const auto bytes = signedBytes(hello, welcome);
    agreed = crypto_sign_verify_detached(welcome.signature, bytes.data(), bytes.size(),
                                         welcome.serverKey.data()) == 0 &&
             crypto_kx_client_session_keys(receiveKey, sendKey, hello.exchangeKey, exchangeSecret,
                                           welcome.exchangeKey) == 0;
    sodium_memzero(exchangeSecret, sizeof exchangeSecret);
    identify(welcome);
    return agreed ? std::optional(welcome.serverKey) : std::nullopt;
}

std::optional<Ending> Cipher::answer(std::span<const u8> packet, const Terms& terms, const SigningKey& key,
                                     Welcome& welcome) {
    if (!readWhole(packet, hello) || hello.magic != helloMagic)
        return Ending::NoServer;
    if (hello.version != versionBytes(terms.version))
        return Ending::Version;
    if (hello.stepped != terms.stepped)
        return Ending::Clock;
    crypto_kx_keypair(welcome.exchangeKey, exchangeSecret);
    agreed = crypto_kx_server_session_keys(receiveKey, sendKey, welcome.exchangeKey, exchangeSecret,
                                           hello.exchangeKey) == 0;
    sodium_memzero(exchangeSecret, sizeof exchangeSecret);
    if (!agreed)
        return Ending::NoServer;
    key.sign(hello, welcome);
    identify(welcome);
    return {};
}

// Both ends have put a fresh key into the bytes that were signed, so a hash of these identifies the
// connection.
void Cipher::identify(const Welcome& welcome) {
    const auto bytes = signedBytes(hello, welcome);
    std::ranges::copy(welcome.serverKey, agreedIdentity.begin());
    crypto_generichash(&agreedIdentity[serverKeyBytes], identityBytes - serverKeyBytes, bytes.data(),
                       bytes.size(), nullptr, 0);
}

void Cipher::seal(Channel channel, std::span<const u8> plain, u8* sealed) {
    const u64 counter = ++sent[int(channel)];
    std::memcpy(sealed, &counter, sizeof counter);
    crypto_aead_xchacha20poly1305_ietf_encrypt(sealed + sizeof counter, nullptr, plain.data(), plain.size(),
                                               nullptr, 0, nullptr, nonceOf(channel, counter).data(),
                                               sendKey);
}

std::optional<std::span<const u8>> Cipher::open(Channel channel, std::span<u8> sealed) {
    if (!agreed || sealed.size() < overhead)
        return {};
    u64 counter;
    std::memcpy(&counter, sealed.data(), sizeof counter);
    const std::span<u8> text = sealed.subspan(sizeof counter);
    if (counter <= received[int(channel)] ||
        crypto_aead_xchacha20poly1305_ietf_decrypt(text.data(), nullptr, nullptr, text.data(), text.size(),
                                                   nullptr, 0, nonceOf(channel, counter).data(),
                                                   receiveKey) != 0)
        return {};
    received[int(channel)] = counter;
    return text.first(sealed.size() - overhead);
}

}  // namespace platform::net
