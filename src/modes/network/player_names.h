#pragma once

#include <vector>

#include "core/text/string.h"

namespace corvanta {

struct Driver;

// Drivers who bear their players' names for as long as an online race lasts, wherever it shows them.
class PlayerNames {
public:
    PlayerNames() = default;
    ~PlayerNames();
    PlayerNames(const PlayerNames&) = delete;
    PlayerNames& operator=(const PlayerNames&) = delete;

    void Give(Driver& driver, StringRef player);

private:
    struct OwnNames {
        Driver* driver;
        String initname, abbrev, name_tv, abbrev_tv;
    };

    String Abbreviate(StringRef player) const;

    std::vector<OwnNames> own;
};

}  // namespace corvanta
