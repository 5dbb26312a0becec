#include "tests/support/online_fixture.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/thread.h"
#include "platform/clock.h"
#include "platform/testing.h"

namespace corvanta {

using platform::net::Channel;
using platform::net::Ending;
using platform::net::Event;
using platform::net::PeerId;

class OnlineFixture::Wire final : public Transport {
public:
    explicit Wire(OnlineFixture& owner) : net(owner) { net.wires.push_back(this); }
    ~Wire() override { std::erase(net.wires, this); }

    static Wire& Of(OnlineClient& client) { return static_cast<Wire&>(*client.channel.transport); }

    void Connect(std::string_view, u16) override {
        Close();
        if (!net.serving)
            return Post({.kind = Event::Kind::Ended, .ending = Ending::NoServer});
        peer = ++net.lastPeer;
        net.Serve();
        net.rules.connect(peer, peer);  // each peer from an address of its own
        Post({.kind = Event::Kind::Connected});
    }
    void Close() override {
        inbox.clear();
        if (peer != 0)
            net.rules.disconnect(std::exchange(peer, 0));
    }
    bool Poll(Event& event) override {
        net.Serve();
        if (IsQuiet()) {
            if (this == net.wires.front())
                net.PumpPeers();
            return false;
        }
        polled = std::move(inbox.front());
        inbox.pop_front();
        event = polled.event;
        event.bytes = polled.bytes;
        return true;
    }
    void Wait(u64) override {}
    void Send(Channel channel, std::span<const u8> bytes) override {
        if (peer == 0)
            return;
        if (isDown) {
            if (channel == Channel::Reliable)
                unsent.emplace_back(bytes.begin(), bytes.end());
            return;
        }
        net.Serve();
        net.rules.receive(peer, channel, bytes);
        net.Serve();
    }
    u64 Microseconds() const override { return platform::clock::microseconds(); }
    bool IsStepped() const override { return false; }  // all have one clock already

    void Post(Event event, std::vector<u8> bytes = {}) {
        if (isDown && event.kind == Event::Kind::Packet && event.channel == Channel::Unreliable)
            return;
        event.arrival = Microseconds();
        inbox.push_back({event, std::move(bytes)});
    }
    void End(Ending reason) {
        if (std::exchange(peer, 0) != 0)
            Post({.kind = Event::Kind::Ended, .ending = reason});
    }
    bool IsQuiet() const { return inbox.empty() || isDown; }
    void Mend() {
        isDown = false;
        for (const std::vector<u8>& packet : std::exchange(unsent, {}))
            Send(Channel::Reliable, packet);
    }

    PeerId peer = 0;  // while it is connected
    bool isDown = false;

private:
    struct Arrival {
        Event event;
        std::vector<u8> bytes;
    };

    OnlineFixture& net;
    std::deque<Arrival> inbox;
    std::vector<std::vector<u8>> unsent;
    Arrival polled;
};

OnlineFixture::OnlineFixture(ServerRules::Setup setup) : rules(*this, std::move(setup)) {
    // Setting the clock restarts it, and a display that is open would lose its rate.
    if (platform::settings::text(platform::settings::Key::Clock) != std::string_view("stepped"))
        platform::testing::set(platform::settings::Key::Clock, "stepped");
    store.open(":memory:");
    online_module::Open(std::make_unique<Wire>(*this));
    game = OnlineClient::Current();
}

OnlineFixture::~OnlineFixture() {
    whenGamePumps = nullptr;
    peers.clear();
    online_module::Close();
}

void OnlineFixture::Connect(OnlineClient& client, StringRef name, StringRef password) {
    client.Connect("", 0, {.account = password.empty() ? "" : name, .password = password, .guestName = name});
    Settle();
}

OnlineClient& OnlineFixture::AddPeer(StringRef name, StringRef password) {
    OnlineClient& peer = peers.emplace_back(std::make_unique<Wire>(*this));
    Connect(peer, name, password);
    return peer;
}

void OnlineFixture::Host(OnlineClient& client, u8 kind, u32 track) {
    client.Create({.name = "sample", .kind = kind, .track = track, .frameRate = online_module::FrameRate()});
    Settle();
}

void OnlineFixture::Join(OnlineClient& client) {
    client.Join("sample", online_module::FrameRate());
    Settle();
}

void OnlineFixture::As(OnlineClient& client, const std::function<void()>& action) {
    OnlineClient* const before = OnlineClient::Current();
    OnlineClient::SetCurrent(&client);
    action();
    client.channel.Flush();
    OnlineClient::SetCurrent(before);
}

void OnlineFixture::PumpPeers() {
    if (std::exchange(peersArePumping, true))
        return;
    for (OnlineClient& peer : peers)
        As(peer, NetworkSystem::UpdateNetworkData);
    if (whenGamePumps)
        whenGamePumps();
    peersArePumping = false;
}

void OnlineFixture::Settle() {
    constexpr int mostRounds = 100;  // handlers may answer each other for ever
    int rounds = 0;
    do
        As(*game, NetworkSystem::UpdateNetworkData);
    while (++rounds < mostRounds && !std::ranges::all_of(wires, &Wire::IsQuiet));
}

void OnlineFixture::Pass(f32 seconds) {
    constexpr int frameMs = 20;
    for (long frames = std::lround(seconds * 1000 / frameMs); frames > 0; frames--) {
        Thread::Sleep(frameMs);
        Settle();
    }
}

void OnlineFixture::Kill(OnlineClient& client) {
    Wire& wire = Wire::Of(client);
    const PeerId peer = wire.peer;
    wire.End(Ending::Silence);
    rules.disconnect(peer);
}

void OnlineFixture::CutLine(OnlineClient& client) { Wire::Of(client).isDown = true; }

void OnlineFixture::MendLine(OnlineClient& client) { Wire::Of(client).Mend(); }

void OnlineFixture::StopServer() {
    serving = false;
    for (Wire* const wire : wires)
        wire->End(Ending::Closed);
}

void OnlineFixture::Deliver(OnlineClient& client, std::span<const u8> packet) {
    Wire::Of(client).Post({}, {packet.begin(), packet.end()});
}

OnlineFixture::Wire* OnlineFixture::FindWire(PeerId peer) const {
    const auto wire = std::ranges::find(wires, peer, &Wire::peer);
    return wire == wires.end() ? nullptr : *wire;
}

void OnlineFixture::send(PeerId peer, Channel channel, std::span<const u8> packet) {
    Wire* const wire = FindWire(peer);
    if (!wire)
        return;
    std::vector<u8> bytes(packet.begin(), packet.end());
    if (wire == wires.front() && onPacketToGame)
        onPacketToGame(bytes);
    wire->Post({.channel = channel}, std::move(bytes));
}

void OnlineFixture::close(PeerId peer) {
    if (Wire* const wire = FindWire(peer))
        wire->End(Ending::Closed);
}

void OnlineFixture::Serve() {
    rules.advance(platform::clock::microseconds());
    while (!jobs.empty()) {
        store::Job job = std::move(jobs.front());
        jobs.pop_front();
        store.work(job);
        rules.answer(std::move(job));
    }
}

}  // namespace corvanta
