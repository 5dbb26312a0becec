#include "game/online/online_starters.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "core/streams/memory_streams.h"
#include "database/game_config.h"
#include "game/current_game.h"
#include "game/frontend_options.h"
#include "game/game_factory.h"
#include "modes/network/network_race.h"
#include "modes/time_attack/online/online_time_attack.h"
#include "modes/time_attack/time_attack_net.h"
#include "online/community_thread.h"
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

// Copies the host's options into g_ServerOptions, checked like those of a saved game.
bool takeHostsOptions(const ServerOptions& received) {
    InputMem bytes(&received, sizeof received);
    return g_ServerOptions.ReadFromStream(bytes);
}

// Keeps the connection up: the scene may take longer to load than the server would wait. False when the mode
// refuses.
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

// When the grid is too short, the race finds drivers for the other cars.
void giveEachMemberACar(ServerOptions& options) {
    options.BringIntoRange();
    std::ranges::fill(std::span(options.drivers).subspan(options.carCount), ServerOptions::Entry{});
    if (options.playerCount > 0)
        std::swap(options.drivers[0], options.drivers[options.playerControlled[0]]);
    options.carCount = u8(NetworkSystem::GetNumberOfClients());
    options.playerCount = 1;
    options.playerControlled[0] = 0;
}

// All cars drive alike, and the only ghosts of others are the session's best and the world's.
void setOnlineTimeAttackRules(f32 minutes, bool rulesOn) {
    g_TAOptions = {.replayEnabled = 0,
                   .carSetupEnabled = 0,
                   .referenceGhosts = 0,
                   .ghostSelection = TAOptions::AllGhosts,
                   .trackRule = rulesOn ? TAOptions::StrictTrackRule : TAOptions::NoTrackRule,
                   .timeLimit = minutes,
                   .careerTest = 1,
                   .network = 1,
                   .remoteGhosts = OnlineTimeAttack::rivalSlots};
    NetworkSystem::NetGameRulesOnOff(rulesOn);
}

// What the menus have chosen, for one player. Sets g_ClientOptions too.
ServerOptions ownTimeAttackOptions() {
    GameConfig& game = *GameConfig::current;
    game.gameMode = i32(GameKind::NetTimeAttack);
    game.playerCount = 1;
    SetClientOptionsFromFrontend(g_ClientOptions);
    ServerOptions options;
    SetServerOptionsFromFrontend(options);
    return options;
}

void shareTimeAttackOptions(bool hosts) {
    const u32 players = NetworkSystem::ClientGroup2GlobalClientId(NetworkSystem::AllPlayers);
    g_ServerOptionsBOW = std::make_unique<BasicObjectWrapper>(serverOptionsName, players, hosts,
                                                              sizeof g_ServerOptions, &g_ServerOptions);
    g_TAOptionsBOW =
        std::make_unique<BasicObjectWrapper>("TAOptions", players, hosts, sizeof g_TAOptions, &g_TAOptions);
}

bool haveTimeAttackOptionsCome() {
    return g_ServerOptionsBOW && g_ServerOptionsBOW->IsReady() && g_TAOptionsBOW && g_TAOptionsBOW->IsReady();
}

// Of the host's rules only the time limit and the track rule count, and the car is this player's own.
bool takeHostsTimeAttack() {
    constexpr f32 shortest = 1, longest = 60;  // minutes
    ServerOptions received;
    TAOptions rules;
    g_ServerOptionsBOW->GetLatest(&received);
    g_TAOptionsBOW->GetLatest(&rules);
    if (!(rules.timeLimit >= shortest && rules.timeLimit <= longest) || !takeHostsOptions(received))
        return false;
    setOnlineTimeAttackRules(rules.timeLimit, rules.trackRule != TAOptions::NoTrackRule);

    const ServerOptions own = ownTimeAttackOptions();
    std::ranges::copy(own.drivers, g_ServerOptions.drivers);
    std::ranges::copy(own.playerControlled, g_ServerOptions.playerControlled);
    std::ranges::copy(own.gearbox, g_ServerOptions.gearbox);
    g_ServerOptions.carCount = own.carCount;
    g_ServerOptions.playerCount = own.playerCount;
    g_ServerOptions.gameByte = own.gameByte;
    return true;
}

bool startOnlineTimeAttack() {
    if (!startOnlineGame(GameKind::NetTimeAttack, [] {
            return std::make_unique<TimeAttackNET>(g_ServerOptions, g_TAOptions, LapRecordTable());
        })) {
        NetworkSystem::ResetClientState();
        return false;
    }
    NetworkSystem::LobbySendStatusMessage(AllPlayersId(), NetworkSystem::InGame, OwnGlobalId());
    return true;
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

void HostTimeAttackNet() {
    constexpr u16 laps = 99;
    if (!prepareOnlineGame())
        return;
    setOnlineTimeAttackRules(f32(g_pCommunity->TimeLimit()), g_pCommunityThread->rulesOn);
    const u32 forceAIControl = g_ServerOptions.forceAIControl;
    g_ServerOptions = ownTimeAttackOptions();
    g_ServerOptions.forceAIControl = forceAIControl & 1;
    g_ServerOptions.climate = Sunny;
    g_ServerOptions.laps = laps;
    g_ServerOptions.hosts = 1;

    shareTimeAttackOptions(true);
    if (!NetworkSystem::WaitUntil(haveTimeAttackOptionsCome))
        return giveUpOnlineGame("the options could not be shared");
    if (startOnlineTimeAttack())
        g_pCommunityThread->SetRacingState();
}

void JoinTimeAttackNet() {
    if (!prepareOnlineGame())
        return;
    shareTimeAttackOptions(false);
    if (!NetworkSystem::WaitUntil(haveTimeAttackOptionsCome, NetworkSystem::optionsWaitLimit))
        return giveUpOnlineGame("the host's options have not come");
    if (!takeHostsTimeAttack())
        return giveUpOnlineGame("the host's options are refused");
    startOnlineTimeAttack();
}

}  // namespace corvanta
