#include "core/disc_region.h"

namespace corvanta {

int g_region = EuropeanDisc;

void DetectDiscRegion(StringRef bootPath) {
    constexpr struct {
        const char* code;
        DiscRegion region;
    } discs[] = {{"PLMQ", JapaneseDisc}, {"TQVB", AmericanDisc}, {"KRTA", EuropeanDisc}};

    for (const auto& disc : discs) {
        if (bootPath.find(disc.code) >= 0) {
            g_region = disc.region;
            return;
        }
    }
}

}  // namespace corvanta
