#include "database/user_profile.h"

#include <algorithm>

namespace corvanta {

void UserProfile::setPlayerName(StringRef name) {
    std::ranges::fill(playerName, '\0');
    std::copy_n(name.text, std::min(name.length, int(sizeof playerName) - 1), playerName);
}

}  // namespace corvanta
