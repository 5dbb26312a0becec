#include "modes/time_attack/online/time_attack_net_handler.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "core/streams/memory_streams.h"
#include "core/text/text_field.h"
#include "online/community_thread.h"

namespace corvanta {
namespace {

template <class Record>
Record recordAt(std::string_view bytes) {
    Record record{};
    std::memcpy(static_cast<void*>(&record), bytes.data(), sizeof record);
    return record;
}

}  // namespace

TimeAttackNetHandler::TimeAttackNetHandler(GhostSlots& ghostSlots, u32 firstRemote, bool keepRemoteGhosts)
    : ghosts(ghostSlots), keepsRemoteGhosts(keepRemoteGhosts) {
    for (u32 slot = firstRemote; slot < ghosts.Count(); ++slot)
        remote.emplace_back().ghost = ghosts.GetGhostSlot(slot);
    NetworkSystem::SetNetHandler(this);
}

TimeAttackNetHandler::~TimeAttackNetHandler() { NetworkSystem::SetNetHandler(nullptr); }

void TimeAttackNetHandler::AnnouncePlayer(u32 player, StringRef name) const {
    TAPlayerMessage message{.player = player};
    setTextField(message.name, name);
    SendPeerMessage(AllPlayersId(), message);
}

void TimeAttackNetHandler::BeginRanking() {
    ranking.Reset();
    isRanking = true;
    NetworkSystem::SendTinyMessage(AllPlayersId(), u32(TAMessage::TellBestTime));
}

void TimeAttackNetHandler::OfferOwnTime(f32 time) {
    if (time >= ranking.TimeOf(OwnGlobalId()))
        return;
    ranking.Insert(OwnGlobalId(), time);
    SendPeerMessage(AllPlayersId(), TABestTimeMessage{.time = time});
}

// Only players who are still there are ranked.
void TimeAttackNetHandler::OnClientLeft(u32 client) {
    ranking.Remove(NetworkSystem::ClientId2GlobalClientId(client));
}

void TimeAttackNetHandler::OnMessage(u32 sender, const void* data, u32 size) {
    const std::string_view message(static_cast<const char*>(data), size);
    if (size >= sizeof(TAMessage))
        OnNetMessage(NetworkSystem::ClientId2GlobalClientId(sender), recordAt<TAMessage>(message), message);
}

void TimeAttackNetHandler::OnNetMessage(u32 sender, TAMessage type, std::string_view message) {
    using Self = TimeAttackNetHandler;
    const auto pass = [&]<class Message>(void (Self::*handle)(u32, const Message&)) {
        if (message.size() == sizeof(Message))
            (this->*handle)(sender, recordAt<Message>(message));
    };
    const bool isTiny = message.size() == sizeof type;
    switch (type) {
        case TAMessage::DropGhost:
        case TAMessage::GhostCalledOff:
            return pass(&Self::OnGhostWithdrawn);
        case TAMessage::GhostComing:
            return pass(&Self::OnGhostComing);
        case TAMessage::WantGhost:
            return pass(&Self::OnGhostWanted);
        case TAMessage::StreamOffer:
            return pass(&Self::OnStreamOffer);
        case TAMessage::StreamDecision:
            return pass(&Self::OnStreamDecision);
        case TAMessage::PacketTaken:
            return pass(&Self::OnPacketTaken);
        case TAMessage::BestTime:
            return pass(&Self::OnBestTime);
        case TAMessage::ListGhosts:
            if (isTiny)
                ListGhosts(sender);
            return;
        case TAMessage::DropRequests:
            if (isTiny)
                for (GhostRequestEntry& entry : requests)
                    entry.requesters.clear();
            return;
        case TAMessage::TellBestTime:
            if (isTiny && isRanking)
                SendPeerMessage(sender, TABestTimeMessage{.time = ranking.TimeOf(OwnGlobalId())});
            return;
        default:
            return;
    }
}

void TimeAttackNetHandler::OnBestTime(u32 sender, const TABestTimeMessage& message) {
    if (std::isfinite(message.time))
        ranking.Insert(sender, message.time);
}

// ---- Ghosts

void TimeAttackNetHandler::ListGhosts(u32 asker) const {
    for (u32 slot = 0; slot < requests.size() && slot + remote.size() < ghosts.Count(); ++slot)
        if (ghosts.GhostSlotHasData(slot))
            SendPeerMessage(asker, TAGhostMessage{TAMessage::HaveGhost, requests[slot].announcement});
}

// A client that asks for a stream names the stream's publisher in place of the run time.
void TimeAttackNetHandler::OnGhostWanted(u32 sender, const TAGhostMessage& message) {
    const GhostInfo& info = message.info;
    if (!info.IsSound())
        return;
    for (const auto& stream : streams) {
        auto* const sending = dynamic_cast<GhostStreamSender*>(stream.get());
        if (sending && f32(stream->id.owner) == std::floor(info.runTime))
            return sending->OfferAgainTo(sender);
    }
    if (info.index >= requests.size())
        return;
    auto& [announcement, requesters] = requests[info.index];
    announcement = info;
    if (requesters.size() < GhostRequestEntry::maxRequesters && std::ranges::count(requesters, sender) == 0)
        requesters.push_back(sender);
}

void TimeAttackNetHandler::OnGhostWithdrawn(u32 sender, const TAWordMessage& message) {
    const bool drops = message.type == TAMessage::DropGhost;
    for (RemoteGhostSlot& slot : remote) {
        if (slot.client != sender || slot.info.index != message.word || (drops && keepsRemoteGhosts))
            continue;
        slot.receiving = false;
        if (drops) {
            slot.ghost->Reset();
            slot.client = noClient;
        }
    }
}

void TimeAttackNetHandler::OnGhostComing(u32 sender, const TAGhostComingMessage& message) {
    if (!message.info.IsSound() || !message.times.IsFinite())
        return;
    if (RemoteGhostSlot* const slot = FindOrAllocRemoteSlot(sender, message.info))
        *slot = {slot->ghost, sender, message.info, true, message.times};
}

void TimeAttackNetHandler::OnGhostData(u32 sender, const void* data, u32 size) {
    const std::string_view bytes(static_cast<const char*>(data), size);
    if (size < sizeof(GhostInfo) || size - sizeof(GhostInfo) > CommunityThread::maxGhostBytes)
        return;
    if (const auto info = recordAt<GhostInfo>(bytes); info.IsSound())
        LoadRemoteGhost(NetworkSystem::ClientId2GlobalClientId(sender), info, bytes.substr(sizeof info));
}

// The client's slot, or the first free one if that comes before it.
RemoteGhostSlot* TimeAttackNetHandler::FindOrAllocRemoteSlot(u32 client, const GhostInfo& info) {
    for (RemoteGhostSlot& slot : remote) {
        if (slot.client == noClient) {
            slot.client = client;
            slot.info = info;
        }
        if (slot.client == client)
            return &slot;
    }
    return nullptr;
}

void TimeAttackNetHandler::LoadRemoteGhost(u32 client, const GhostInfo& info, std::string_view data) {
    RemoteGhostSlot* const slot = FindOrAllocRemoteSlot(client, info);
    if (!slot)
        return;
    InputMem stream(data.data(), int(data.size()));
    slot->ghost->ReadFromStream(stream);
    slot->receiving = false;
}

bool TimeAttackNetHandler::IsNewRemoteGhost(const LapTimes& times) const {
    return std::ranges::none_of(remote, [&](const RemoteGhostSlot& slot) {
        return slot.client != noClient && slot.ghost->Kept().times == times;
    });
}

// ---- Streams

GhostStream* TimeAttackNetHandler::FindStream(object_id_t id) const {
    const auto found = std::ranges::find(streams, id, &GhostStream::id);
    return found == streams.end() ? nullptr : found->get();
}

// The receiver has subscribed before the answer leaves, so it misses no packet.
void TimeAttackNetHandler::OnStreamOffer(u32 sender, const TAStreamOffer& offer) {
    using Answer = TACM_SR_NewGhostAck;
    constexpr size_t mostBeforeBusy = 5;
    if (offer.stream.owner != sender || FindStream(offer.stream) || offer.size == 0 ||
        offer.size > CommunityThread::maxGhostBytes || !offer.times.IsFinite())
        return;
    const Answer::Decision decision = !IsNewRemoteGhost(offer.times)    ? Answer::NO_DONTWANT
                                      : streams.size() > mostBeforeBusy ? Answer::NO_BUSY
                                                                        : Answer::YES;
    if (decision == Answer::YES)
        AddStream(std::make_unique<GhostStreamReceiver>(offer));
    SendPeerMessage(sender, Answer{.stream = offer.stream, .decision = decision, .offerer = sender});
}

void TimeAttackNetHandler::OnStreamDecision(u32 sender, const TACM_SR_NewGhostAck& answer) {
    if (auto* const stream = dynamic_cast<GhostStreamSender*>(FindStream(answer.stream)))
        stream->OnDecision(sender, answer.decision);
}

void TimeAttackNetHandler::OnPacketTaken(u32 sender, const TAPacketTaken& answer) {
    auto* const stream = dynamic_cast<GhostStreamSender*>(FindStream(answer.stream));
    if (stream && !stream->OnPacketTaken(sender, answer.packets))
        SendPeerMessage(sender, TAWordMessage{TAMessage::PacketLate});
}

// A complete ghost is loaded only if its sender has announced it.
void TimeAttackNetHandler::PumpGhostStreams() {
    const f32 now = NetworkSystem::GetSessionTime(), dt = now - std::exchange(lastPump, now);
    std::erase_if(streams, [](const auto& stream) { return stream->IsDone(); });
    for (const auto& stream : streams) {
        stream->Update(dt);
        auto* const receiver = dynamic_cast<GhostStreamReceiver*>(stream.get());
        if (!receiver || !receiver->IsComplete())
            continue;
        const auto slot = std::ranges::find_if(remote, [&](const RemoteGhostSlot& one) {
            return one.receiving && one.client == stream->id.owner;
        });
        if (slot != remote.end())
            LoadRemoteGhost(slot->client, slot->info, receiver->TakeData());
    }
}

}  // namespace corvanta
