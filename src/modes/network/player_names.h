#pragma once

#include <vector>

#include "core/text/string.h"

namespace corvanta {

struct Driver;

// Gives drivers the names of their players for as long as an online race lasts, wherever names are shown.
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
