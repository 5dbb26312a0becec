#include "core/disc_region.h"

namespace corvanta {

int g_region = 0;

void DetectDiscRegion(StringRef bootPath) {
    constexpr struct {
        const char* code;
        int region;
    } discs[] = {{"PLMQ", 2}, {"TQVB", 1}, {"KRTA", 0}};

    for (const auto& disc : discs) {
        if (bootPath.find(disc.code) >= 0) {
            g_region = disc.region;
            return;
        }
    }
}

}  // namespace corvanta
