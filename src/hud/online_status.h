#pragma once

#include <optional>

#include "platform/types.h"

namespace corvanta {

// What the HUD shows of an online game. While there is none, this class itself answers: nobody, and no times.
class OnlineStatus {
public:
    static const OnlineStatus& get();
    static void set(const OnlineStatus* status);  // null at its end

    virtual ~OnlineStatus() = default;

    virtual i32 clientCount() const { return 0; }
    virtual f32 routerLatency() const { return 0; }  // s

    // Of a time attack, in seconds.
    virtual std::optional<i32> standing() const { return {}; }  // the player's, from 1
    virtual std::optional<f32> timeRemaining() const { return {}; }
    virtual std::optional<f32> worldBest() const { return {}; }
    virtual std::optional<f32> topTime(int /*place*/) const { return {}; }  // 0 to 4
};

}  // namespace corvanta
