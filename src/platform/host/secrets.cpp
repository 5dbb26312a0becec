#include "platform/secrets.h"

#include <fcntl.h>
#include <sodium.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "platform/iop/host_paths.h"
#include "platform/settings.h"

namespace platform::secrets {
namespace {

static_assert(sizeof(Seal::nonce) == crypto_secretbox_NONCEBYTES &&
              sizeof(Seal::tag) == crypto_secretbox_MACBYTES);

constexpr size_t longestKept = 2000;

HostString keptPath(const char* name) { return HostString(settings::text(settings::Key::Data)) + "/" + name; }

HostString keyPath() { return settings::configurationDirectory() + "/secret.key"; }

void makeKeyFile() {
    u8 key[crypto_secretbox_KEYBYTES];
    crypto_secretbox_keygen(key);
    paths::makePrivateFile(keyPath(), key);
    sodium_memzero(key, sizeof key);
}

struct UserKey {
    ~UserKey() { sodium_memzero(bytes, sizeof bytes); }

    bool load() {
        const i32 file = ::open(keyPath().c_str(), O_RDONLY | O_CLOEXEC);
        if (file < 0)
            return false;
        const bool whole = ::read(file, bytes, sizeof bytes) == sizeof bytes;
        ::close(file);
        return whole;
    }

    u8 bytes[crypto_secretbox_KEYBYTES];
};

}  // namespace

bool seal(std::span<char> text, Seal& made) {
    u8* const bytes = reinterpret_cast<u8*>(text.data());
    UserKey key;
    if (sodium_init() < 0 || !(key.load() || (makeKeyFile(), key.load()))) {
        std::printf("%s can't be made or read: the password isn't saved\n", keyPath().c_str());
        sodium_memzero(bytes, text.size());
        return false;
    }
    randombytes_buf(made.nonce, sizeof made.nonce);
    crypto_secretbox_detached(bytes, made.tag, bytes, text.size(), made.nonce, key.bytes);
    return true;
}

bool unseal(std::span<char> text, const Seal& seal) {
    u8* const bytes = reinterpret_cast<u8*>(text.data());
    UserKey key;
    if (sodium_init() >= 0 && key.load() &&
        crypto_secretbox_open_detached(bytes, bytes, seal.tag, text.size(), seal.nonce, key.bytes) == 0)
        return true;
    sodium_memzero(bytes, text.size());
    return false;
}

void keep(const char* name, std::string_view text) {
    u8 file[sizeof(Seal) + longestKept];
    const std::span sealed(reinterpret_cast<char*>(file) + sizeof(Seal), std::min(text.size(), longestKept));
    std::ranges::copy(text.substr(0, longestKept), sealed.begin());
    Seal made;
    if (!seal(sealed, made))
        return;
    std::memcpy(file, &made, sizeof made);
    paths::makePrivateFile(keptPath(name), {file, sizeof made + sealed.size()}, paths::Existing::IsReplaced);
}

HostString kept(const char* name) {
    char file[sizeof(Seal) + longestKept];
    const i32 descriptor = ::open(keptPath(name).c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0)
        return {};
    const ssize_t size = ::read(descriptor, file, sizeof file);
    ::close(descriptor);
    Seal made;
    if (size < ssize_t(sizeof made))
        return {};
    std::memcpy(&made, file, sizeof made);
    const std::span text(file + sizeof made, size_t(size) - sizeof made);
    return unseal(text, made) ? HostString(text.data(), text.size()) : HostString();
}

}  // namespace platform::secrets
