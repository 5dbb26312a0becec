#pragma once

#include <string>

namespace corvanta::samplegen {

// Teams count from 0 and their drivers from 1. No car has number 13.
inline std::string carNumber(int team, int driver) {
    const int number = team * 2 + driver;
    return std::to_string(number < 13 ? number : number + 1);
}

}  // namespace corvanta::samplegen
