#pragma once

#include "hud/online_status.h"

namespace corvanta {

// Tells the HUD about the online module's session.
class SessionStatus final : public OnlineStatus {
public:
    bool isMaster() const override;
    f32 sessionTime() const override;
    std::optional<Client> client(int slot) const override;
    i32 clientCount() const override;
    std::optional<News> news() const override;
    f32 routerLatency() const override;

    std::optional<i32> standing() const override;
    std::optional<f32> timeRemaining() const override;
    std::optional<f32> worldBest() const override;
    std::optional<f32> topTime(int place) const override;
};

}  // namespace corvanta
