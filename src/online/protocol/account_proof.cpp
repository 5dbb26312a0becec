#include "online/protocol/account_proof.h"

#include <sodium.h>

#include <string>

#include "platform/link.h"

namespace corvanta::protocol {

bool isAccountPassword(std::string_view password) { return password.size() >= 6 && password.size() <= 31; }

AccountProof proveAccount(std::string_view name, std::string_view password, std::span<const u8> identity) {
    std::string salted(name);
    for (char& letter : salted)  // names are compared without case
        letter = letter >= 'A' && letter <= 'Z' ? char(letter - 'A' + 'a') : letter;
    const std::span serverKey = identity.first(std::min(identity.size(), platform::net::serverKeyBytes));
    salted.append(serverKey.begin(), serverKey.end());
    u8 salt[crypto_pwhash_SALTBYTES], seed[crypto_sign_SEEDBYTES], secret[crypto_sign_SECRETKEYBYTES];
    crypto_generichash(salt, sizeof salt, Bytes<0>(salted).data(), salted.size(), nullptr, 0);

    AccountProof proof;
    if (crypto_pwhash(seed, sizeof seed, password.data(), password.size(), salt,
                      crypto_pwhash_OPSLIMIT_INTERACTIVE, crypto_pwhash_MEMLIMIT_INTERACTIVE,
                      crypto_pwhash_ALG_ARGON2ID13) != 0)
        return proof;  // no memory; it proves nothing
    crypto_sign_seed_keypair(proof.key.data(), secret, seed);
    crypto_sign_detached(proof.signature.data(), nullptr, identity.data(), identity.size(), secret);
    sodium_memzero(seed, sizeof seed);
    sodium_memzero(secret, sizeof secret);
    return proof;
}

bool isProved(const AccountProof& proof, std::span<const u8> identity) {
    return crypto_sign_verify_detached(proof.signature.data(), identity.data(), identity.size(),
                                       proof.key.data()) == 0;
}

}  // namespace corvanta::protocol
