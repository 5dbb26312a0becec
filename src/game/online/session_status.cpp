#include "game/online/session_status.h"

#include "modes/network/network_race.h"
#include "modes/time_attack/online/online_time_attack.h"
#include "modes/time_attack/time_attack_net.h"
#include "online/client/online_client.h"

namespace corvanta {
namespace {

const OnlineTimeAttack* onlineTimeAttack() {
    const TimeAttackNET* const mode = TimeAttackNET::Current();
    return mode ? mode->Online() : nullptr;
}

}  // namespace

bool SessionStatus::isMaster() const { return NetworkSystem::IsMaster(); }
f32 SessionStatus::sessionTime() const { return NetworkSystem::GetSessionTime(); }
i32 SessionStatus::clientCount() const { return NetworkSystem::GetNumberOfClients(); }
f32 SessionStatus::routerLatency() const { return NetworkSystem::GetRouterLatency(); }

std::optional<OnlineStatus::Client> SessionStatus::client(int slot) const {
    if (!NetworkSystem::ClientIsValid(u32(slot)))
        return {};
    const ClientRecord& record = g_Clients[u32(slot)];
    return Client{record.name, record.ping};
}

std::optional<OnlineStatus::News> SessionStatus::news() const {
    constexpr f32 shownTime = 5;  // s
    const OnlineClient* const client = OnlineClient::Current();
    if (!client || !client->InSession())
        return {};
    if (const auto* const race = dynamic_cast<const NetworkRace*>(Server::current))
        if (const StringRef silent = race->SilentPlayer(); !silent.empty())
            return News{silent, "Does Not Answer"};
    const OnlineClient::Session& session = client->GetSession();
    if (session.lastLeaver.empty() || client->SessionSeconds() - session.leftAt > shownTime)
        return {};
    return News{session.lastLeaver, "Has Left"};
}

std::optional<i32> SessionStatus::standing() const {
    const OnlineTimeAttack* const online = onlineTimeAttack();
    return online ? online->GetOurRank() : std::nullopt;
}

std::optional<f32> SessionStatus::timeRemaining() const {
    const OnlineTimeAttack* const online = onlineTimeAttack();
    return online ? online->GetSessionTimeLeft() : std::nullopt;
}

std::optional<f32> SessionStatus::worldBest() const {
    const OnlineTimeAttack* const online = onlineTimeAttack();
    return online ? online->GetWorldsFastest() : std::nullopt;
}

std::optional<f32> SessionStatus::topTime(int place) const {
    const OnlineTimeAttack* const online = onlineTimeAttack();
    return online ? online->GetTopTime(place) : std::nullopt;
}

}  // namespace corvanta
