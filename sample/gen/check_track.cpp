#include "check_track.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "circuit.h"
#include "database/sod_mesh.h"
#include "made_files.h"

namespace corvanta::samplegen {
namespace {

// Between two places of the line that are more than 220 m apart along it.
f64 leastDistance(const CentreLine& line) {
    constexpr f64 step = 4;
    constexpr size_t apart = 220 / step;
    std::vector<Place> places;
    for (f64 station = 0; station < line.length(); station += step)
        places.push_back(line.at(station));

    f64 least = line.length();
    for (size_t i = 0; i < places.size(); i++)
        for (size_t j = i + apart + 1; j < places.size() && j + apart < places.size() + i; j++)
            least = std::min(least, std::hypot(places[i].x - places[j].x, places[i].z - places[j].z));
    return least;
}

// Neighbour links that the triangle on the other side doesn't return.
i64 oneSidedLinks(const SodMesh& mesh) {
    i64 count = 0;
    for (size_t i = 0; i < mesh.Triangles().size(); i++)
        for (const u16 neighbour : mesh.Triangles()[i].neighbour)
            count += neighbour != SodTriangle::border &&
                     std::ranges::count(mesh.Triangles()[neighbour].neighbour, i) != 1;
    return count;
}

}  // namespace

int checkTrack(const std::string& made) {
    const MadeFiles files(made);
    if (!Input::open("tracks/ashdene/ash.sod"))
        return 0;
    SodMesh mesh;
    mesh.Load("tracks/ashdene/ash");
    const Circuit circuit("tables/circuit.txt");
    const CentreLine& line = circuit.line();
    const Place gap = line.gap();

    const struct {
        const char* what;
        f64 value, least, most;
    } figures[] = {
        {"metres between the centre line's ends", std::hypot(gap.x, gap.z), 0, 0.001},
        {"radians between the directions of its ends", std::abs(gap.heading), 0, 1e-6},
        {"metres of the centre line", line.length(), 4791.45, 4791.55},
        {"metres between two stretches of it", leastDistance(line), 88, line.length()},
        {"triangles of the ground", f64(mesh.Triangles().size()), 30000, 0xFFFF},
        {"triangles that their neighbours don't know", f64(oneSidedLinks(mesh)), 0, 0},
    };
    int faults = 0;
    for (const auto& [what, value, least, most] : figures) {
        if (value >= least && value <= most)
            continue;
        std::fprintf(stderr, "tracks/ashdene/ash: %g %s, not %g to %g\n", value, what, least, most);
        faults++;
    }
    return faults;
}

}  // namespace corvanta::samplegen
