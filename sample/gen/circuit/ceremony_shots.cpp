#include "sample/gen/circuit/ceremony_shots.h"

#include <algorithm>
#include <sstream>

#include "core/streams/stored_values.h"
#include "models/skin/skeleton.h"
#include "sample/gen/circuit/television.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {
namespace {

constexpr i32 shotVersion = 101;

std::vector<std::string> betweenCommas(const std::string& text) {
    std::vector<std::string> parts;
    std::istringstream stream(text);
    for (std::string part; std::getline(stream >> std::ws, part, ',');)
        parts.push_back(part);
    return parts;
}

HString hashOfText(const std::string& text) { return StringRef(text.c_str()).hash(); }

// The rows of one ceremony.
class CeremonyPlan {
public:
    explicit CeremonyPlan(const std::string& scene) {
        const auto tables = readTables("tables/shots.txt");
        const auto isOurs = [&](const Row& row) { return row["scene"] == scene; };
        std::ranges::copy_if(tables.at("paths"), std::back_inserter(paths), isOurs);
        std::ranges::copy_if(tables.at("shots"), std::back_inserter(shots), isOurs);
    }

    std::string pathFile(const std::string& kept) const {
        std::vector<NamedPath> set;
        for (const Row& row : paths)
            if (row["kept"] == kept)
                set.push_back({row["name"], pointsOf(row), true});
        return pathSetBytes(kept, set);
    }

    std::string scriptFile() const {
        std::string bytes = bytesOf(i32(0), i32(shots.size()));
        for (const Row& row : shots)
            bytes += shotBytes(row);
        return bytes;
    }

private:
    static std::vector<v4f> pointsOf(const Row& row) {
        std::vector<v4f> points;
        for (const std::string& text : betweenCommas(row["points"])) {
            v4f& point = points.emplace_back(v4f{0, 0, 0, 1});
            if (!(std::istringstream(text) >> point.x >> point.y >> point.z))
                row.fail("a point needs three numbers");
        }
        return points;
    }

    std::string keyBytes(const Row& shot, const std::string& name) const {
        if (name == "car")
            return bytesOf(hashOfText("Car"), shotVersion);
        if (name.find_first_not_of("0123456789") == std::string::npos)
            return bytesOf(hashOfText("Model"), shotVersion, i32(std::stoi(name)), BoneHash("head"));
        if (std::ranges::none_of(paths, [&](const Row& path) { return path["name"] == name; }))
            shot.fail("there is no path called " + name);
        return bytesOf(hashOfText("Spline"), shotVersion, hashOfText(name));
    }

    std::string shotBytes(const Row& row) const {
        const std::vector<std::string> targets = betweenCommas(row["looks at"]);
        std::string bytes =
            bytesOf(shotVersion) + row["eye"] + '\0' + bytesOf(i32(1)) + keyBytes(row, row["eye"]);
        bytes += bytesOf(i32(targets.size()));
        for (const std::string& target : targets)
            bytes += keyBytes(row, target);

        const i32 absolute = row.has("from"), atTrueDistance = 1;
        const f32 start = absolute ? f32(row.number("from")) : 0, end = start + f32(row.number("seconds"));
        const std::vector<f64> widths = row.numbers("widths");
        return bytes + bytesOf(i32(1), hashOfText("Time"), shotVersion, start, end, absolute) +
               bytesOf(atTrueDistance, f32(widths.front()), f32(widths.back()));
    }

    Table paths, shots;
};

}  // namespace

void writeCeremonyShots(const std::string& made) {
    const CeremonyPlan grid("grid"), podium("podium");
    writeFile(made + "/skins/gridwalk/splinesglobal", grid.pathFile("all"));
    writeFile(made + "/skins/gridwalk/cameras.cam", grid.scriptFile());
    writeFile(made + "/skins/podium/splinesglobal", podium.pathFile("all"));
    for (const char* const variant : {"1", "2"})
        writeFile(made + "/skins/podium/cameras" + variant + ".cam", podium.scriptFile());
}

void writeCeremonyPaths(const std::string& trackStem) {
    writeFile(trackStem + ".GridSplines", CeremonyPlan("grid").pathFile("track"));
    for (const char* const variant : {"1", "2"})
        writeFile(trackStem + ".PodiumSplines" + variant, CeremonyPlan("podium").pathFile("track"));
}

}  // namespace corvanta::samplegen
