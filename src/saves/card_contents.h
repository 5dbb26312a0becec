#pragma once

#include <vector>

#include "saves/save_layouts.h"

namespace corvanta {

struct CatalogueEntry {
    String directory;
    String name;  // as the player sees it
    Stamp stamp = 0;
};
using Catalogue = std::vector<CatalogueEntry>;

// The saves that the last listing found on the card, the newest first.
struct CardCatalogues {
    Catalogue& of(const DirectoryKind& kind) { return saves[&kind - directoryKinds]; }

    int& damagedOf(const DirectoryKind& kind) { return damaged[&kind - directoryKinds]; }

    Catalogue saves[std::size(directoryKinds)];
    int damaged[std::size(directoryKinds)] = {};  // how many were passed over
    bool hasNetworkConfiguration = false;
};
constexpr StringRef networkConfigurationDirectory = "BWNETCNF";

// What is known between jobs. A job works on a copy, which counts only when it has succeeded.
struct CardContents {
    CardCatalogues catalogues;
    ProfileInfo profile;      // of the loaded profile
    String profileDirectory;  // of the profile that was last loaded or saved
    Stamp newestStamp = 0;    // of all saves that were listed or written
};

}  // namespace corvanta
