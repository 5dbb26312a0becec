#include "online/client/online_client.h"

#include <cstdio>
#include <utility>

#include "core/thread.h"
#include "core/time.h"
#include "platform/clock.h"

namespace corvanta {
namespace {

constexpr u64 logonMicroseconds = 9'500'000;  // so that a failure is reported within 10 s
constexpr u64 pingMicroseconds = 1'000'000;
constexpr u64 listMicroseconds = 1'000'000;
constexpr u64 longestPace = 100'000;  // of game time that is made up for in real time; loading may take more
constexpr int waitStepMs = 4;

protocol::Bytes<protocol::maxPasswordBytes> passwordField(std::string_view password) {
    return protocol::Bytes<protocol::maxPasswordBytes>(password.substr(0, protocol::maxPasswordBytes));
}

}  // namespace

OnlineClient::OnlineClient(std::unique_ptr<Transport> transport, SessionObserver* sessionObserver)
    : channel(std::move(transport)), observer(sessionObserver) {}

OnlineClient::~OnlineClient() {
    Disconnect();
    if (current == this)
        SetCurrent(nullptr);
}

void OnlineClient::SetCurrent(OnlineClient* client) {
    static Community community;
    current = client;
    g_pCommunity = client ? &community : nullptr;
    g_pCommunityThread = client ? &client->community : nullptr;
}

// ---- The connection

void OnlineClient::Connect(StringRef address, u16 port, const Credentials& credentials) {
    Disconnect();
    logon = credentials;
    stage = Stage::Connecting;
    channel.transport->Connect(address, port);
    deadline = channel.transport->Microseconds() + logonMicroseconds;
}

void OnlineClient::LogOn(std::span<const u8> identity) {
    const std::string_view account = logon.account, password = logon.password;
    protocol::AccountProof proof;
    if (!account.empty()) {
        if (!protocol::isAccountPassword(password)) {
            Close(Stage::Offline);
            return Refuse(protocol::Refusal::Logon);
        }
        proof = protocol::proveAccount(account, password, identity);
    }
    channel.Send(protocol::Logon{passwordField(logon.serverPassword), account, proof,
                                 std::string_view(logon.guestName)});
    logon = {};
}

bool OnlineClient::Take(const protocol::LoggedOn& message) {
    if (stage != Stage::Connecting || !protocol::isClientId(message.you.id))
        return false;
    stage = Stage::Online;
    roster.SetSelf(message.you);
    std::printf("online: connected as %s\n", message.you.name.c_str());
    return true;
}

void OnlineClient::Disconnect() {
    Reset();
    Close(Stage::Offline);
    refusal.reset();
    roster.SetSelf({});
}

void OnlineClient::Close(Stage next) {
    ForgetSession();
    channel.Flush();
    channel.transport->Close();
    stage = next;
    logon = {};
    entry.abandoned = 0;
    sessionList = {};
    bestTimes = {};
}

void OnlineClient::Refuse(protocol::Refusal reason) {
    refusal = reason;
    std::printf("online: refused: %s\n", protocol::refusalText(reason));
}

void OnlineClient::LoseConnection(NetworkSystem::ConnectionStatus status) {
    if (stage == Stage::Connecting) {
        Close(Stage::Offline);
        return Refuse(protocol::Refusal::NoServer);
    }
    Close(Stage::Lost);
    loss = status;
    std::printf("online: connection lost\n");
    if (handler)
        handler->OnConnectionLost();
}

NetworkSystem::ConnectionStatus OnlineClient::ConnectionStatus() const {
    if (stage == Stage::Lost)
        return loss;
    return IsConnected() ? NetworkSystem::C_Connected : NetworkSystem::C_Offline;
}

// ---- The pump

void OnlineClient::Update() {
    if (std::exchange(updating, true))
        return channel.Flush();
    if (IsConnected() && HasPassed(clocks.pingedAt, pingMicroseconds)) {
        const f32 milliseconds = std::min(roster[Roster::self].ping * 1000, f32(0xFFFF));
        channel.Send(protocol::Ping{Microseconds(), u16(milliseconds + 0.5f)});
    }
    channel.Flush();
    TakeEvents();
    CheckDeadlines();
    if (channel.transport->IsStepped())
        KeepInStep();
    streams.DeliverBacklogs();
    community.AnswerFetches();
    channel.Flush();
    updating = false;

    if (std::exchange(entry.unannounced, false) && observer) {
        entry.observed = true;
        observer->OnEntered(session.setup, session.created);
    }
}

void OnlineClient::TakeEvents() {
    using Kind = platform::net::Event::Kind;
    for (platform::net::Event event; channel.Poll(event);) {
        if (event.kind == Kind::Connected) {
            LogOn(event.bytes);
        } else if (event.kind == Kind::Packet) {
            TakePacket(event);
        } else if (stage == Stage::Connecting) {
            Close(Stage::Offline);
            Refuse(protocol::refusalFor(event.ending));
        } else {
            const bool wasSilent = event.ending == platform::net::Ending::Silence;
            LoseConnection(wasSilent ? NetworkSystem::C_Failed : NetworkSystem::C_Disconnected);
        }
    }
}

// A closed connection takes the packet's bytes with it.
void OnlineClient::TakePacket(const platform::net::Event& event) {
    const auto isOpen = [&] { return stage != Stage::Offline && stage != Stage::Lost; };
    clocks.arrival = channel.transport->IsStepped() ? Microseconds() : event.arrival;
    protocol::PacketReader reader(event.bytes);
    bool sound = true;
    for (protocol::ToGame message; sound && isOpen() && reader.next(message);) {
        const bool mayBeLost = std::holds_alternative<protocol::StreamRecord>(message);
        sound = (mayBeLost || event.channel == platform::net::Channel::Reliable) && Dispatch(message);
    }
    if (isOpen() && (!sound || reader.malformed()))
        LoseConnection(NetworkSystem::C_Disconnected);
}

bool OnlineClient::WaitUntil(const std::function<bool()>& done, f32 limit) {
    const bool beganInSession = InSession();
    for (const u32 start = Now(); !done(); Thread::Sleep(waitStepMs)) {
        Update();
        if (done())
            break;
        const bool goesOn = beganInSession ? InSession() : IsConnected() || IsBusy();
        if (!goesOn || f32(Now() - start) >= limit * 1000)
            return false;
    }
    return true;
}

// ---- Time

u64 OnlineClient::Microseconds() const {
    return channel.transport->IsStepped() ? platform::clock::microseconds()
                                          : channel.transport->Microseconds();
}

bool OnlineClient::HasPassed(std::optional<u64>& since, u64 interval) const {
    const u64 now = Microseconds();
    if (since && now - *since < interval)
        return false;
    since = now;
    return true;
}

bool OnlineClient::Take(const protocol::Pong& message) {
    if (!IsConnected() || message.sent > clocks.arrival)
        return false;
    roster.Find(Roster::self)->ping = f32(clocks.arrival - message.sent) / 1e6f;
    if (InSession() && message.inSession && !channel.transport->IsStepped())
        clocks.sessionTime.AddPing(message.sent, clocks.arrival, message.sessionMicroseconds);
    return true;
}

f32 OnlineClient::SessionSeconds() const {
    return InSession() ? f32(f64(clocks.sessionTime.At(Microseconds())) / 1e6) : 0;
}

// For the stepped clock. Until its session has started, a game goes no faster than real time, so that the
// other players can arrive. In a session it waits for games that are more than a field behind.
void OnlineClient::KeepInStep() {
    Transport& transport = *channel.transport;
    const auto waitFor = [&](u64 microseconds) {
        channel.Flush();
        transport.Wait(microseconds);
        TakeEvents();
    };

    const u64 now = Microseconds();
    const u64 due = clocks.pacedReal + std::min(now - clocks.pacedGame, longestPace);
    for (u64 real;
         (IsConnected() || IsBusy()) && !session.started && (real = transport.Microseconds()) < due;)
        waitFor(due - real);
    clocks.pacedGame = now;
    clocks.pacedReal = transport.Microseconds();

    if (!InSession())
        return;
    const u64 own = clocks.sessionTime.At(now);
    if (std::exchange(clocks.reported, own) != own)
        channel.Send(protocol::ClockReport{own});
    const u64 field = 1'000'000 / session.setup.frameRate + 1;
    while (InSession() && own > field && clocks.slowest < own - field)
        waitFor(longestPace);
}

// ---- Lists

const protocol::SessionList* OnlineClient::Sessions() {
    if (IsConnected() && HasPassed(sessionList.askedAt, listMicroseconds))
        channel.Send(protocol::ListSessions{});
    return sessionList.list ? &*sessionList.list : nullptr;
}

const protocol::BestTimes* OnlineClient::BestTimes(u32 track, u8 frameRate) {
    if (std::exchange(bestTimesTrack, track) != track)
        bestTimes = {};
    if (IsConnected() && HasPassed(bestTimes.askedAt, listMicroseconds))
        channel.Send(protocol::ListBestTimes{track, frameRate});
    return bestTimes.list ? &*bestTimes.list : nullptr;
}

bool OnlineClient::Take(const protocol::SessionList& message) {
    sessionList.list = message;
    return IsConnected();
}

bool OnlineClient::Take(const protocol::BestTimes& message) {
    if (message.track == bestTimesTrack)
        bestTimes.list = message;
    return IsConnected();
}

}  // namespace corvanta
