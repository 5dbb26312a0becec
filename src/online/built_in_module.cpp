#include "online/built_in_module.h"

#include <algorithm>

#include "core/disc_region.h"
#include "database/game_config.h"
#include "online/basic_object_wrapper.h"
#include "online/network_config.h"
#include "online/server/child_server.h"
#include "platform/modules.h"
#include "platform/settings.h"

namespace corvanta {
namespace {

// Brings the game into line with the session that it enters.
class GamesSession final : public OnlineClient::SessionObserver {
public:
    void OnEntered(const protocol::SessionSetup& setup, bool creator) override {
        if (GameConfig* const game = GameConfig::current) {
            game->gameMode = setup.kind;
            game->setTrackIndex(i32(setup.track));
        }
        isTimeAttack = setup.kind == protocol::timeAttackKind;
        if (isTimeAttack && hooks.setupNetworkResource)
            hooks.setupNetworkResource(creator);
    }
    void OnLeft() override {
        if (isTimeAttack && hooks.doLeaveRace)
            hooks.doLeaveRace();
        g_ServerOptionsBOW.reset();
        g_TAOptionsBOW.reset();
    }

    NetworkSystem::TimeAttackHooks hooks;

private:
    bool isTimeAttack = false;
};

constinit GamesSession gamesSession;
constinit std::unique_ptr<OnlineClient> gamesClient;
constinit String guestName;

bool linkOnlineModule(bool load) {
    if (load)
        online_module::Open(MakeLinkTransport());
    else
        online_module::Close();
    return true;
}

[[maybe_unused]] const bool isRegistered =
    (platform::modules::registerBuiltIn("online", linkOnlineModule), true);

StringRef setting(platform::settings::Key key) { return platform::settings::text(key); }

}  // namespace

void NetworkSystem::SetTimeAttackHooks(TimeAttackHooks hooks) { gamesSession.hooks = hooks; }

void NetworkSystem::SetClientName(StringRef name) { guestName = name; }

StringRef NetworkSystem::GetClientName() {
    return g_Clients[Roster::self].name.empty() ? guestName : g_Clients[Roster::self].name;
}

void online_module::Open(std::unique_ptr<Transport> transport) {
    Close();
    gamesClient = std::make_unique<OnlineClient>(std::move(transport), &gamesSession);
    OnlineClient::SetCurrent(gamesClient.get());
    GAS_password = setting(platform::settings::Key::ServerPassword);
}

void online_module::Close() {
    if (gamesClient)
        gamesClient->Disconnect();
    gamesClient.reset();
    GAS_password = "";
}

void online_module::BeginConnecting(const ConnectOptions& options) {
    using platform::settings::Key;
    OnlineClient* const client = OnlineClient::Current();
    if (!client)
        return;
    client->Disconnect();
    const bool isCreator =
        NetworkConfig::current && NetworkConfig::current->initMode == NetworkConfig::creator;
    if (isCreator && options.address.empty() && setting(Key::Server).empty())
        startChildServer(options.openToNetwork, options.serverPassword);

    OnlineClient::Credentials credentials{.serverPassword = options.serverPassword, .guestName = guestName};
    if (!options.asGuest) {
        const NetworkGameConfig* const profile =
            GameConfig::current ? &GameConfig::current->profile.networkConfig : nullptr;
        const bool hasAccount = profile && profile->logonName[0];
        credentials.account = hasAccount ? profile->logonName : setting(Key::LogonName);
        credentials.password = hasAccount ? profile->logonPassword : setting(Key::LogonPassword);
    }
    client->Connect(options.address, options.port, credentials);
}

void online_module::BeginCreating(StringRef sessionName) {
    OnlineClient* const client = OnlineClient::Current();
    if (!client)
        return;
    protocol::SessionSetup setup{.name = std::string_view(sessionName), .frameRate = FrameRate()};
    if (const GameConfig* const game = GameConfig::current) {
        setup.kind =
            game->gameMode == protocol::timeAttackKind ? protocol::timeAttackKind : protocol::raceKind;
        setup.track = u32(game->getTrackIndex());
        setup.welcome = game->profile.networkConfig.welcomeMessage;
    }
    if (NetworkConfig::current && NetworkConfig::current->maxPlayers > 0)
        setup.places = u8(std::min(size_t(NetworkConfig::current->maxPlayers), protocol::maxMembers));
    client->Create(setup);
}

void online_module::BeginJoining(StringRef sessionName) {
    if (OnlineClient* const client = OnlineClient::Current())
        client->Join(sessionName, FrameRate());
}

u8 online_module::FrameRate() { return u8(RegionFrameRate()); }

}  // namespace corvanta
