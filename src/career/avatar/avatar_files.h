#pragma once

#include "core/text/string.h"
#include "core/text/strings.h"

// The files of the heads and helmets that a career's driver can have.
namespace corvanta {

inline String avatarHeadFile(i32 number) {
    return {"Drivers\\Playerdriver\\Head", dec(number), "\\Podium\\Head\\Head.dmk"};
}

inline String avatarHelmetFile(i32 number, StringRef picture) {
    return {"Drivers\\Playerdriver\\Helmet", dec(number), "\\Helmet\\", picture};
}

}  // namespace corvanta
