#include "online/network_system.h"

#include <cinttypes>
#include <cstdio>
#include <cstring>

#include "core/text/text_field.h"
#include "online/built_in_module.h"

namespace corvanta {
namespace {

constinit bool iopNetworkSupport = false;

OnlineClient* anyClient() { return OnlineClient::Current(); }

// Null outside a session.
OnlineClient* sessionClient() { return anyClient() && anyClient()->InSession() ? anyClient() : nullptr; }

const Roster& currentRoster() {
    static const Roster offline;
    return anyClient() ? anyClient()->roster : offline;
}

std::span<const u8> bytesAt(const void* data, u32 size) { return {static_cast<const u8*>(data), size}; }

void sendMail(u32 receiver, protocol::MailKind kind, const void* data, u32 size) {
    if (OnlineClient* const client = sessionClient())
        client->SendMail(receiver, kind, bytesAt(data, size));
}

// The client has deadlines of its own for connecting and entering, in real time.
void waitWhileBusy() {
    constexpr f32 noLimit = 3600;
    NetworkSystem::WaitUntil([] { return !anyClient()->IsBusy(); }, noLimit);
}

i32 awaitSession() {
    waitWhileBusy();
    return sessionClient() ? sessionClient()->GetSession().setup.kind : 0;
}

}  // namespace

const ClientRecord& ClientTable::operator[](u32 client) const { return currentRoster()[client]; }

// ---- Going online

void NetworkSystem::EnableIOPNetworkSupport() { iopNetworkSupport = true; }
void NetworkSystem::DisableIOPNetworkSupport() { iopNetworkSupport = false; }
i32 NetworkSystem::InitialiseGASInterface() { return anyClient() ? 1 : 0; }
void NetworkSystem::ShutdownGASInterface() { DisconnectGAS(); }

bool NetworkSystem::ConnectGAS(StringRef address, u16 port, StringRef password) {
    online_module::BeginConnecting({address, port, password});
    waitWhileBusy();
    return GetConnectionStatus() == C_Connected;
}

void NetworkSystem::DisconnectGAS() {
    if (OnlineClient* const client = anyClient())
        client->Disconnect();
}

i32 NetworkSystem::CreateSession(i32, StringRef name) {
    online_module::BeginCreating(name);
    return awaitSession();
}

i32 NetworkSystem::ExpandSession(i32, StringRef name) {
    online_module::BeginJoining(name);
    return awaitSession();
}

void NetworkSystem::ResetClientState() {
    if (OnlineClient* const client = anyClient())
        client->Reset();
}

// ---- Pumping and waiting

void NetworkSystem::UpdateNetworkData() {
    if (OnlineClient* const client = anyClient())
        client->Update();
}

bool NetworkSystem::WaitUntil(const std::function<bool()>& done, f32 limit) {
    return anyClient() && anyClient()->WaitUntil(done, limit);
}

bool NetworkSystem::WaitForObjectCreation(bool wait) {
    OnlineClient* const client = sessionClient();
    if (client && wait)
        WaitUntil([&] { return client->objects.AllAnswered(); });
    return InSession() && client->objects.Outcome() == ClientObjects::Progress::Done;
}

bool NetworkSystem::WaitForObjectDelivery(bool wait) { return WaitForObjectCreation(wait); }

bool NetworkSystem::WaitForInitClientGroups() {
    UpdateNetworkData();
    return InSession();
}

// ---- The connection

NetworkSystem::ConnectionStatus NetworkSystem::GetConnectionStatus() {
    return anyClient() ? anyClient()->ConnectionStatus() : C_Offline;
}

i32 NetworkSystem::CheckForNetErrors() { return InSession(); }

void NetworkSystem::SignalConnectionProblem(bool problem) {
    if (problem && anyClient())
        anyClient()->Leave();
}

i32 NetworkSystem::GetNetResourceStatus() { return anyClient() && anyClient()->GetSession().resourcesUsable; }

void NetworkSystem::SetNetResourceStatus(bool usable) {
    if (OnlineClient* const client = anyClient())
        client->SetResourcesUsable(usable);
}

f32 NetworkSystem::GetRouterLatency() { return g_Clients[Roster::self].ping; }
f32 NetworkSystem::GetSessionTime() { return anyClient() ? anyClient()->SessionSeconds() : 0; }

void NetworkSystem::NetGameRulesOnOff(bool on) {
    if (OnlineClient* const client = anyClient())
        client->gameRulesOn = on;
}

bool NetworkSystem::GetNetGameRulesOnOff() { return anyClient() && anyClient()->gameRulesOn; }

void NetworkSystem::CollectStats(f32) {
    if (OnlineClient* const client = anyClient())
        client->channel.StartCounting();
}

void GASInterface::StatsEnd() const {
    if (OnlineClient* const client = anyClient())
        client->channel.StopCounting();
}

void OutputStats() {
    if (!anyClient())
        return;
    const ServerChannel& channel = anyClient()->channel;
    std::printf("online: sent %" PRIu64 " packets, %" PRIu64 " bytes; received %" PRIu64 " packets, %" PRIu64
                " bytes\n",
                channel.sent.packets, channel.sent.bytes, channel.received.packets, channel.received.bytes);
}

// ---- Members

bool NetworkSystem::InSession() { return sessionClient() != nullptr; }
i32 NetworkSystem::GetNumberOfClients() { return InSession() ? currentRoster().Count() : 0; }
bool NetworkSystem::IsCreator() { return anyClient() && anyClient()->GetSession().created; }
bool NetworkSystem::IsMaster() { return anyClient() && anyClient()->IsMaster(); }

u32 NetworkSystem::GetMasterClientId() {
    return anyClient() ? currentRoster().LocalId(anyClient()->GetSession().master) : noClient;
}

void NetworkSystem::SetAsMaster() {
    if (OnlineClient* const client = anyClient())
        client->ClaimMaster();
}

bool NetworkSystem::SetMasterClientId(u32 client) {
    return ClientIsValid(client) && currentRoster().LocalId(client) == GetMasterClientId();
}

u32 NetworkSystem::ClientId2GlobalClientId(u32 client) { return currentRoster().GlobalId(client); }
u32 NetworkSystem::GlobalClientId2ClientId(u32 client) { return currentRoster().LocalId(client); }
bool NetworkSystem::ClientIsValid(u32 client) { return InSession() && currentRoster().Has(client); }
u32 NetworkSystem::ClientGroup2ClientId(u32 group) { return group == AllPlayers ? Roster::group : noClient; }

u32 NetworkSystem::ClientGroup2GlobalClientId(u32 group) {
    return ClientId2GlobalClientId(ClientGroup2ClientId(group));
}

const GASInterface* GAS() {
    static constexpr GASInterface gas;
    return &gas;
}

ClientIdentity GASInterface::OwnIdentity() const {
    ClientIdentity identity{.globalId = g_Clients[Roster::self].globalId};
    setTextField(identity.name, g_Clients[Roster::self].name);
    return identity;
}

// The name is the one that the server has given, whatever the block says.
bool GASInterface::ClientReadId(const void* block, ClientIdentity& identity) const {
    std::memcpy(&identity.globalId, block, sizeof identity.globalId);
    const bool isMember =
        protocol::isClientId(identity.globalId) && NetworkSystem::ClientIsValid(identity.globalId);
    setTextField(identity.name, g_Clients[isMember ? identity.globalId : noClient].name);
    return isMember;
}

// ---- Messages

void NetworkSystem::SetNetHandler(NetworkEventHandler* handler) {
    if (OnlineClient* const client = anyClient())
        client->handler = handler;
}

void NetworkSystem::SendMessage(u32 receiver, const void* data, u32 size) {
    sendMail(receiver, protocol::MailKind::Message, data, size);
}

void NetworkSystem::SendTinyMessage(u32 receiver, u32 type) { SendMessage(receiver, &type, sizeof type); }

void NetworkSystem::SendGhostData(u32 receiver, const void* data, u32 size) {
    sendMail(receiver, protocol::MailKind::Headed, data, size);
}

// Nobody can speak for another: the status is always this game's.
void NetworkSystem::LobbySendStatusMessage(u32 receiver, i32 status, u32) {
    if (OnlineClient* const client = sessionClient())
        client->roster.Find(Roster::self)->status = status;
    sendMail(receiver, protocol::MailKind::LobbyStatus, &status, sizeof status);
}

// ---- Objects and streams

object_id_t GASObjectId(HString name) { return {object_id_t::session, name.value}; }

object_id_t PublishGASObject(const void* data, u32 size, StringRef name) {
    if (!sessionClient())
        return {};
    sessionClient()->objects.Publish(name, bytesAt(data, size));
    return GASObjectId(name.hash());
}

object_id_t PublishGASObjectForGroup(const void* data, u32 size, StringRef name, u32) {
    return PublishGASObject(data, size, name);  // all players are the only group
}

void RequestGASObject(void* buffer, u32 size, HString name) {
    if (OnlineClient* const client = sessionClient())
        client->objects.Request(buffer, name, size);
}

void SubscribeGASObject(void* buffer, u32 size, HString name) {
    if (OnlineClient* const client = sessionClient())
        client->objects.Subscribe(buffer, name, size);
}

void ForgetGASBuffer(const void* buffer) {
    if (OnlineClient* const client = sessionClient()) {
        client->objects.Forget(const_cast<void*>(buffer));
        client->streams.Forget(buffer);
    }
}

object_id_t PublishGASStream(const void*, u32 size, StreamKind kind) {
    if (!sessionClient())
        return {};
    return sessionClient()->streams.Publish(g_Clients[Roster::self].globalId, size, kind);
}

void SubscribeGASStream(object_id_t stream, void* buffer, u32 size, u32* bytesReceived) {
    if (OnlineClient* const client = sessionClient())
        client->streams.Subscribe(stream, {static_cast<u8*>(buffer), size}, bytesReceived);
}

void UnsubscribeGASStream(object_id_t stream) {
    if (OnlineClient* const client = sessionClient())
        client->streams.Unsubscribe(stream);
}

void RemovePublishedStream(object_id_t stream) {
    if (OnlineClient* const client = sessionClient())
        client->streams.Remove(stream);
}

void GASObjectSendWithPayload(object_id_t objectOrStream, const void* data, u32 size) {
    OnlineClient* const client = sessionClient();
    if (client && objectOrStream.owner == object_id_t::session)
        client->objects.Write(HString{objectOrStream.number}, bytesAt(data, size));
    else if (client)
        client->streams.Write(objectOrStream, bytesAt(data, size));
}

void GASBufferFlush() {
    if (OnlineClient* const client = anyClient())
        client->channel.Flush();
}

}  // namespace corvanta
