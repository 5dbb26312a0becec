#include <sodium.h>

#include <cctype>

#include "online/server/server_rules.h"

namespace corvanta {
namespace {

using namespace protocol;

bool isAccountName(std::string_view name) {
    return name.size() >= 2 && name.size() <= 15 &&
           std::ranges::all_of(name, [](u8 c) { return std::isalnum(c) || c == '-' || c == '_'; });
}

// Compares hashes, so that the time taken doesn't reveal the length either.
bool isSameSecret(std::span<const u8> one, std::span<const u8> other) {
    u8 hashes[2][crypto_generichash_BYTES];
    crypto_generichash(hashes[0], sizeof hashes[0], one.data(), one.size(), nullptr, 0);
    crypto_generichash(hashes[1], sizeof hashes[1], other.data(), other.size(), nullptr, 0);
    return sodium_memcmp(hashes[0], hashes[1], sizeof hashes[0]) == 0;
}

}  // namespace

void ServerRules::queueLogon(Client& client, const Logon& message) {
    client.stage = Client::Stage::Queued;
    client.credentials = {setup.password.empty() ||
                              isSameSecret(message.serverPassword, Bytes<maxPasswordBytes>(setup.password)),
                          std::string(message.account.view()), message.proof};
    const Name guest = message.guestName.trimmed();
    client.member.name = guest.empty() ? "Guest" : guest;
}

void ServerRules::checkLogon(Client& client) {
    const u64 now = realTime.value_or(0);
    const Client::Credentials given = std::move(client.credentials);
    if (!limits.mayTry(client.address, now))
        return refuseLogon(client, Refusal::Logon);
    if (!given.knowsServerPassword) {
        limits.noteWrongPassword(client.address, now);
        return refuseLogon(client, Refusal::ServerPassword);
    }

    std::vector<Name> online;
    for (const Client& other : clients)
        if (other.stage == Client::Stage::LoggedOn)
            online.push_back(other.member.name);
    const Name name = std::string_view(given.account);
    const bool isOnline =
        std::ranges::any_of(online, [&](const Name& other) { return store::isSameName(name, other); });
    if (!name.empty() &&
        (!isAccountName(given.account) || !isProved(given.proof, client.identity) || isOnline))
        return refuseLogon(client, Refusal::Logon);

    client.stage = Client::Stage::Checking;
    isCheckingLogon = true;
    if (name.empty())
        ask(client, store::NameGuest{client.member.name, std::move(online)});
    else
        ask(client,
            store::LogOn{name, given.proof.key, limits.mayMakeAccount(client.address, now), client.address});
}

void ServerRules::conclude(Client* client, const store::LogOn& logOn) {
    using Outcome = store::LogOn::Outcome;
    isCheckingLogon = false;
    if (logOn.outcome == Outcome::WrongPassword)
        limits.noteWrongPassword(logOn.address, realTime.value_or(0));
    if (logOn.outcome == Outcome::Made)
        limits.noteAccount(logOn.address, realTime.value_or(0));
    if (!client)
        return;
    if (logOn.outcome != Outcome::Known && logOn.outcome != Outcome::Made)
        return refuseLogon(*client, Refusal::Logon);
    client->account = logOn.account;
    welcome(*client, logOn.name);
}

void ServerRules::conclude(Client* client, const store::NameGuest& guest) {
    isCheckingLogon = false;
    if (client)
        welcome(*client, guest.name);
}

void ServerRules::refuseLogon(Client& client, Refusal reason) {
    client.connection.send(Refused{reason});
    drop(client, std::string("refused: ") + refusalText(reason));
}

void ServerRules::welcome(Client& client, const Name& name) {
    const bool isGuest = client.account == store::noAccount;
    client.member = {newClientId(), name};
    client.stage = Client::Stage::LoggedOn;
    client.connection.send(LoggedOn{client.member, isGuest});
    output.print(client.description() + (isGuest ? " arrived as a guest" : " arrived"));
}

// Ids are given out in turn, so that none is used again while a session may still remember it.
ClientId ServerRules::newClientId() {
    const auto hasIt = [this](const Client& client) { return client.member.id == lastClientId; };
    do
        lastClientId++;
    while (!isClientId(lastClientId) || std::ranges::any_of(clients, hasIt));
    return lastClientId;
}

}  // namespace corvanta
