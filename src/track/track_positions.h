#pragma once

#include <map>
#include <span>
#include <vector>

#include "core/maths/vector.h"
#include "core/text/strings.h"
#include "database/geometry/sod_mesh.h"

namespace corvanta {

struct PositionEntry {
    f32 heading = 0;  // radians
    v4f position{0, 0, 0, 1};
    i32 groundTriangle = -1;  // grid, pits and garage only: they stand on the ground
};

// Lifts a point to this height above the ground; off the mesh, above where it was. The hint becomes the
// triangle below it, or -1.
void putAboveGround(v4f& point, f32 height, const SodMesh& ground, int& hint);

struct PositionList {
    std::span<const PositionEntry> Given() const;  // without the entry that stands in for a missing section

    String key;
    std::vector<PositionEntry> entries;
};

struct SettingEntry {
    v4f position;
    Strings vars;
};

// Where things stand on and around the track, from its ".pos" file.
class TrackPositions {
public:
    TrackPositions(StringRef stem, const SodMesh& ground);

    const PositionList& Section(StringRef key) const;  // an empty one for any other name

    std::vector<SettingEntry> settings;

private:
    void ReadSection(Strings& positions, StringRef key, const SodMesh* ground);

    std::map<String, PositionList, std::less<>> sections;
    const PositionList none;
};

}  // namespace corvanta
