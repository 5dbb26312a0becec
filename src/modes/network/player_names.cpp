#include "modes/network/player_names.h"

#include <algorithm>

#include "database/driver.h"

namespace corvanta {

// After "Guest", "Guest2" becomes GU2.
String PlayerNames::Abbreviate(StringRef player) const {
    constexpr int letters = 3;
    String shortest = toUpperLatin1(player.slice(0, std::min(player.length, letters)));
    const auto isTaken = [&](const OwnNames& one) { return one.driver->abbrev == shortest; };
    for (int last = player.length; last > letters && std::ranges::any_of(own, isTaken); --last)
        shortest = toUpperLatin1(String(player.slice(0, letters - 1), player.slice(last - 1, last)));
    return shortest;
}

void PlayerNames::Give(Driver& driver, StringRef player) {
    if (std::ranges::count(own, &driver, &OwnNames::driver) == 0)
        own.push_back({&driver, driver.initname, driver.abbrev, driver.name_tv, driver.abbrev_tv});
    else if (driver.initname == player)
        return;
    driver.abbrev = "";
    const String abbreviation = Abbreviate(player);
    driver.initname = player;
    driver.name_tv = toUpperLatin1(player);
    driver.abbrev = driver.abbrev_tv = abbreviation;
}

PlayerNames::~PlayerNames() {
    for (const OwnNames& names : own) {
        names.driver->initname = names.initname;
        names.driver->abbrev = names.abbrev;
        names.driver->name_tv = names.name_tv;
        names.driver->abbrev_tv = names.abbrev_tv;
    }
}

}  // namespace corvanta
