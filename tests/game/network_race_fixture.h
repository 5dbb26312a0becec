#pragma once

#include <cstring>

#include "game/frame_loop.h"
#include "game/j4_frontend.h"
#include "modes/network/network_race.h"
#include "tests/game/mode_fixture.h"
#include "tests/support/online_fixture.h"

namespace corvanta {

// Another member of the session. He has no race, and does only what he is told.
class Rival : private NetworkSystem::NetworkEventHandler {
public:
    Rival(OnlineFixture& network, StringRef name) : net(network), client(net.AddPeer(name)) {}
    ~Rival() override { client.handler = nullptr; }

    i32 Id() const { return i32(client.roster[0].globalId); }
    void Do(const std::function<void()>& action) { net.As(client, action); }

    void Enter(bool asHost) {
        asHost ? net.Host(client, protocol::raceKind) : net.Join(client);
        Do([&] {
            NetworkSystem::SetNetHandler(this);
            const CarStateRecord none;
            stream = PublishGASStream(&none, sizeof none);
        });
    }
    void Say(const auto& message) {
        Do([&] { NetworkSystem::SendMessage(NetworkSystem::AllPlayers, &message, sizeof message); });
    }
    void Stream(const CarStateRecord& record) {
        Do([&] { GASObjectSendWithPayload(stream, &record, sizeof record); });
    }
    void Sit(u32 slot) {
        Say(JoinMessage{.slot = slot, .stream = stream});
        Say(ReadyMessage{.slot = slot});
    }

    // Makes this member the host of a race whose lobby is open. His stream is the one that the master sends
    // for the second car.
    void OpenRace(ServerOptions options) {
        options.hosts = 1;
        Do([&] {
            const CRNetOptions raceOptions{.seed = 7};
            const MasterState state = MasterState::Lobby;
            PublishGASObject(&options, sizeof options, "ServerOptions");
            PublishGASObject(&raceOptions, sizeof raceOptions, CRNetOptions::name);
            PublishGASObject(&state, sizeof state, "masterstate");
            grid.emplace("gridconfig", GridConfig(options.carCount)).SetUp(true);
            streams.emplace("masterstreams", MasterStreams{object_id_t(), stream}).SetUp(true);
            grid->RequestLock();
        });
        net.Settle();
    }
    // What the host says of a car, as the others get it.
    void Watch(size_t car, CarStateRecord& record) {
        Do([&] {
            streams.emplace("masterstreams", MasterStreams()).SetUp(false);
            SubscribeGASStream(streams->body()[car], &record, sizeof record);
        });
    }
    void SendGrid(const GridConfig& table) {
        Do([&] { grid->Send(table); });
    }

    OnlineFixture& net;
    OnlineClient& client;
    object_id_t stream;
    std::vector<RaceMessage> heard;

private:
    void OnMessage(u32, const void* data, u32) override { std::memcpy(&heard.emplace_back(), data, 4); }

    std::optional<LockedObject<GridConfig>> grid;
    std::optional<LockedObject<MasterStreams>> streams;
};

// The real game, Anna, in a session with Bert and Cora.
class NetworkRaceFixture : public ModeFixture {
protected:
    NetworkRaceFixture() {
        net.ConnectGame("Anna");
        sample_game::Script("game.gamemode(game.mode_net_simulation) j4exec.set_options_from_fe()");
    }
    ~NetworkRaceFixture() override { DestroyCurrentGame(); }

    static const GridConfig& Grid() { return dynamic_cast<NetworkRace&>(Mode()).Grid(); }
    static NetState Progress() { return published<NetState>(NetState::name); }
    i32 OwnId() const { return i32(net.Game().roster[0].globalId); }

    static void Play(
        f32 seconds, const std::function<void()>& eachStep = [] {}) {
        for (long steps = std::lround(seconds * 50); steps > 0; --steps) {
            J4Frontend::self()->endFrame();
            eachStep();
            UpdateNetworkGame(1);
        }
    }
    static void Pad(const std::string& action) {
        sample_game::Act("pad0 " + action);
        for (int frame = 0; frame < 4; ++frame) {
            MainLoopStart();
            UpdateNetworkGame(1);
            MainLoopEnd();
        }
    }

    void Host() {
        net.Host(net.Game(), protocol::raceKind);
        bert.Enter(false);
        cora.Enter(false);
        sample_game::Script("j4exec.create_simulationnet()");
        ASSERT_TRUE(HasCurrentGame());
        Play(0.2f);
    }
    void StartAsHost() {
        bert.Sit(1);
        cora.Sit(2);
        Pad("press cross");
        Pad("release cross");
    }

    // Bert is the host.
    void Join(const std::function<void(ServerOptions&)>& change = [](ServerOptions&) {}) {
        bert.Enter(true);
        net.Join(net.Game());
        cora.Enter(false);
        ServerOptions options = g_ServerOptions;
        options.carCount = 3;
        options.playerControlled[0] = 0;
        change(options);
        bert.OpenRace(options);
        sample_game::Script("j4exec.join_simulationnet()");
    }
    GridConfig FullGrid() const {
        GridConfig grid(3);
        int slot = 0;
        for (const i32 member : {bert.Id(), OwnId(), cora.Id()}) {
            grid.Claim(member, slot++, {});
            grid.SetPlayerFlag(member, true);
        }
        return grid;
    }
    void JoinAndSit() {
        Join();
        ASSERT_TRUE(HasCurrentGame());
        bert.SendGrid(FullGrid());
        Play(0.2f);
    }
    static StartMessage StartIn(f32 seconds) { return {.time = NetworkSystem::GetSessionTime() + seconds}; }

    OnlineFixture net;
    Rival bert{net, "Bert"}, cora{net, "Cora"};
};

}  // namespace corvanta
