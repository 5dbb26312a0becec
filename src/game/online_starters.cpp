#include "game/online_starters.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/memory_streams.h"
#include "game/current_game.h"
#include "game/game_factory.h"
#include "modes/network/network_race.h"
#include "online/net_connection_maintainer.h"

namespace corvanta {
namespace {

constexpr StringRef serverOptionsName = "ServerOptions";

// A game that still runs ends first; a network game takes its session with it.
bool prepareOnlineGame() {
    if (!NetworkSystem::InSession())
        return false;
    DestroyCurrentGame();
    return NetworkSystem::WaitForInitClientGroups();
}

void giveUpOnlineGame(const char* reason) {
    std::printf("online: no game: %s\n", reason);
    NetworkSystem::ResetClientState();
}

// Into g_ServerOptions, checked like those of a saved game.
bool takeHostsOptions(const ServerOptions& received) {
    InputMem bytes(&received, sizeof received);
    return g_ServerOptions.ReadFromStream(bytes);
}

// The scene may take longer to load than the server would wait. False when the mode refuses.
bool startOnlineGame(GameKind kind, const ModeMaker& makeMode) {
    const NetConnectionMaintainer maintainer;
    if (!BuildGame(kind, makeMode))
        return false;
    Server::current->Start();
    return true;
}

void startNetworkRace(const CRNetOptions& raceOptions) {
    startOnlineGame(GameKind::NetSimulation,
                    [&] { return std::make_unique<NetworkRace>(g_ServerOptions, raceOptions); });
}

// Where the grid is too short, the race finds drivers for the others.
void giveEachMemberACar(ServerOptions& options) {
    options.BringIntoRange();
    std::ranges::fill(std::span(options.drivers).subspan(options.carCount), ServerOptions::Entry{});
    if (options.playerCount > 0)
        std::swap(options.drivers[0], options.drivers[options.playerControlled[0]]);
    options.carCount = u8(NetworkSystem::GetNumberOfClients());
    options.playerCount = 1;
    options.playerControlled[0] = 0;
}

}  // namespace

void HostNetworkRace() {
    if (!prepareOnlineGame())
        return;
    giveEachMemberACar(g_ServerOptions);
    g_ServerOptions.hosts = 1;
    const CRNetOptions raceOptions{.seed = Now()};

    const u32 players = NetworkSystem::ClientGroup2GlobalClientId(NetworkSystem::AllPlayers);
    PublishGASObjectForGroup(&g_ServerOptions, sizeof g_ServerOptions, serverOptionsName, players);
    PublishGASObjectForGroup(&raceOptions, sizeof raceOptions, CRNetOptions::name, players);
    if (!NetworkSystem::WaitForObjectCreation(true))
        return giveUpOnlineGame("the options could not be shared");
    startNetworkRace(raceOptions);
}

void JoinNetworkRace() {
    if (!prepareOnlineGame())
        return;
    ServerOptions received;
    CRNetOptions raceOptions;
    RequestGASObject(&received, sizeof received, serverOptionsName.hash());
    RequestGASObject(&raceOptions, sizeof raceOptions, StringRef(CRNetOptions::name).hash());
    if (!NetworkSystem::WaitUntil([&] { return bool(received.hosts); }, NetworkSystem::optionsWaitLimit) ||
        !NetworkSystem::WaitForObjectDelivery(true))
        return giveUpOnlineGame("the host's options have not come");
    ForgetGASBuffer(&received);
    ForgetGASBuffer(&raceOptions);
    if (!takeHostsOptions(received))
        return giveUpOnlineGame("the host's options are refused");
    startNetworkRace(raceOptions);
}

}  // namespace corvanta
