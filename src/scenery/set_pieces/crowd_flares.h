#pragma once

namespace corvanta {

struct CrowdFlareSpot;

// Flares and flags in the stands. Nothing burns or flies yet: it only keeps the spot that it is given.
class CrowdFlares {
public:
    void SetSource(const CrowdFlareSpot* spot) {
        source = spot;
    }  // from the landscape, in each view; or null

    static inline CrowdFlares* current = nullptr;

    const CrowdFlareSpot* source = nullptr;
};

}  // namespace corvanta
