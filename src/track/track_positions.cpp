#include "track/track_positions.h"

#include <algorithm>

#include "physics/parameters/dynamics_database.h"

namespace corvanta {

void putAboveGround(v4f& point, f32 height, const SodMesh& ground, int& hint) {
    hint = ground.LocateTriangle(point, hint);
    v4f below = point;
    if (hint >= 0 && ground.SnapToGroundFrom(below, hint))
        point.y = below.y;
    point.y += height;
}

std::span<const PositionEntry> PositionList::Given() const {
    const bool isStandIn = entries.size() == 1 && entries[0].position == PositionEntry().position;
    return std::span(entries).first(isStandIn ? 0 : entries.size());
}

TrackPositions::TrackPositions(StringRef stem, const SodMesh& ground) {
    Strings file(String(stem, ".pos"), true);
    Strings positions = getElement(file, "positions");
    for (const StringRef key : {"grid", "pits", "garage"})
        ReadSection(positions, key, &ground);
    for (const StringRef key : {"podiummarker", "startlights", "boat", "pittent", "sunposition",
                                "fountainposition", "marshal", "audio_swoosh"})
        ReadSection(positions, key, nullptr);
    for (const StringRef kind : breakableKinds)
        ReadSection(positions, String(kind, "positions"), nullptr);

    for (const StringRef key : {"startlights", "marshal"}) {
        std::vector<PositionEntry>& entries = sections[key].entries;
        entries.resize(std::max(entries.size(), size_t(1)));
    }

    Strings settingLines = getElement(positions, "settings"), content, attributes;
    while (extractElement(settingLines, "setting", content, attributes)) {
        const v4f position = ParseVector(elementText(content, "pos"), {});
        settings.push_back({position, getElement(content, "vars")});
    }
}

void TrackPositions::ReadSection(Strings& positions, StringRef key, const SodMesh* ground) {
    PositionList& list = sections[key];
    list.key = key;
    Strings lines = getElement(positions, key);
    while (true) {
        Strings numbers = splitAny(elementText(lines, "pos"), ",() \t");
        numbers.removeEmpty();
        if (numbers.empty())
            return;
        const auto number = [&](int i) { return numbers[i].toFloat(0); };
        PositionEntry& entry = list.entries.emplace_back();
        entry.position = {number(0), number(1), number(2), 1};
        entry.heading = number(3);
        if (ground)
            putAboveGround(entry.position, 0.1f, *ground, entry.groundTriangle);
    }
}

const PositionList& TrackPositions::Section(StringRef key) const {
    const auto found = sections.find(key);
    return found == sections.end() ? none : found->second;
}

}  // namespace corvanta
