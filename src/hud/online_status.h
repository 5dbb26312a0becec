#pragma once

#include <optional>

#include "core/text/string_ref.h"

namespace corvanta {

// What the HUD shows of an online game. While there is none, this base class is used, which has no players
// and no times.
class OnlineStatus {
public:
    struct Client {
        StringRef name;  // as his machine sent it
        f32 ping = 0;    // s
    };
    static constexpr int clientSlots = 21;

    static const OnlineStatus& get();
    static void set(const OnlineStatus* status);  // null when the online game ends

    virtual ~OnlineStatus() = default;

    virtual bool isMaster() const { return false; }
    virtual f32 sessionTime() const { return 0; }  // s
    virtual std::optional<Client> client(int /*slot*/) const { return {}; }
    virtual i32 clientCount() const { return 0; }

    // News of another player: his name, and the key of a text that says what has happened to him.
    struct News {
        StringRef name, key;
    };
    virtual std::optional<News> news() const { return {}; }
    virtual f32 routerLatency() const { return 0; }  // s

    // For a time attack; times are in seconds.
    virtual std::optional<i32> standing() const { return {}; }  // the player's, from 1
    virtual std::optional<f32> timeRemaining() const { return {}; }
    virtual std::optional<f32> worldBest() const { return {}; }
    virtual std::optional<f32> topTime(int /*place*/) const { return {}; }  // 0 to 4
};

}  // namespace corvanta
