#include "saves/save_layouts.h"

#include <algorithm>

#include "core/disc_region.h"
#include "core/text/text_field.h"
#include "platform/cards.h"
#include "saves/card/icon_sys.h"

namespace corvanta {
namespace {

struct SlotArea {
    SaveKind kind;
    int recordSize;
    int slots;
    int namesAt, nameSize;  // in the ProfileInfo
};

// In the file's order. Each area is one record short: the last slots stand together behind the in-game save.
constexpr SlotArea slotAreas[] = {
    {SaveKind::ArcadeSeason, sizeof(ArcadeSeasonRecord), 8, offsetof(ProfileInfo, arcadeSeasons), 32},
    {SaveKind::RaceWeekend, sizeof(RaceWeekendRecord), 8, offsetof(ProfileInfo, raceWeekends), 32},
    {SaveKind::SimulationSeason, sizeof(SimulationSeasonRecord), 8, offsetof(ProfileInfo, simulationSeasons),
     32},
    {SaveKind::Challenge, 24, 8, offsetof(ProfileInfo, challenges), 32},
    {SaveKind::Career, sizeof(CareerRecord), 8, offsetof(ProfileInfo, careers), 101},
    {SaveKind::CarSetup, sizeof(CarSetupRecord), 40, offsetof(ProfileInfo, carSetups), 32},
    {SaveKind::InGame, sizeof(InGameRecord), 1, offsetof(ProfileInfo, inGame), 32},
};

const SlotArea* findArea(SaveKind kind) {
    const auto area = std::ranges::find(slotAreas, kind, &SlotArea::kind);
    return area != std::end(slotAreas) ? area : nullptr;
}

}  // namespace

bool ProfileInfo::textsEnd() const {
    const auto allEnd = [](const auto& names) {
        return std::ranges::all_of(names, [](const auto& name) { return textFieldEnds(name); });
    };
    return textFieldEnds(header.name) && allEnd(arcadeSeasons) && allEnd(simulationSeasons) &&
           allEnd(raceWeekends) && allEnd(challenges) && allEnd(carSetups) && allEnd(careers) &&
           allEnd(inGame);
}

int ProfileInfo::slotCount(SaveKind kind) {
    const SlotArea* const area = findArea(kind);
    return area ? area->slots : 0;
}

std::span<char> ProfileInfo::slotName(SaveKind kind, int index) {
    const SlotArea& area = *findArea(kind);
    return {reinterpret_cast<char*>(this) + area.namesAt + index * area.nameSize, size_t(area.nameSize)};
}

int DirectoryKind::directorySize() const {
    constexpr int cluster = platform::cards::clusterBytes;
    const int files[] = {fileSize, sizeof(IconSys), cardIconSize};
    int clusters = (int(std::size(files)) + 1) / 2 + 2;  // for the directory's entries
    for (const int size : files)
        clusters += (size + cluster - 1) / cluster;
    return clusters * cluster;
}

const DirectoryKind* findDirectoryKind(SaveKind kind) {
    const auto found = std::ranges::find(directoryKinds, kind, &DirectoryKind::kind);
    return found != std::end(directoryKinds) ? found : nullptr;
}

StringRef saveDirectoryPrefix() {
    constexpr const char* prefixes[] = {"BEKRTA-61873", "DONTKNOW-YET", "BIPLMQ-27460"};
    return prefixes[g_region];
}

std::optional<SlotPlace> findSlot(SaveKind kind, int slot) {
    const SlotArea* const wanted = findArea(kind);
    if (!wanted || slot < 1 || slot > wanted->slots)
        return {};
    int offset = sizeof(ProfileInfo) + sizeof(ProfileRecord);
    for (const SlotArea& area : slotAreas) {
        const int records = std::max(area.slots - 1, 1);
        if (&area == wanted && slot <= records)
            return SlotPlace{offset + (slot - 1) * area.recordSize, area.recordSize};
        offset += records * area.recordSize;
    }
    for (const SlotArea& area : std::span(slotAreas, wanted))
        offset += area.recordSize;
    return SlotPlace{offset, wanted->recordSize};
}

}  // namespace corvanta
