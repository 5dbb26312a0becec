#include "game/online/session_status.h"

#include "modes/time_attack/online/online_time_attack.h"
#include "modes/time_attack/time_attack_net.h"
#include "online/network_system.h"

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
