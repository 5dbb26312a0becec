#include "game/session_status.h"

#include "online/network_system.h"

namespace corvanta {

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

}  // namespace corvanta
