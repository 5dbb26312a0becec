#include "sample/gen/circuit/track_files.h"

#include <algorithm>

#include "core/streams/stored_values.h"
#include "sample/gen/common/elements.h"
#include "sample/gen/common/files.h"

namespace corvanta::samplegen {
namespace {

std::string curves(const TrackPlan& plan) {
    std::string records;
    u32 count = 0;
    const auto add = [&](const TrackCurve& curve) {
        constexpr i32 flag = 0;
        records += curve.name + '\0' + bytesOf(flag) + bytesOfList(curve.points);
        count++;
    };
    for (const DrivenLine& line : plan.lines) {
        add(line.line);
        add(line.inner);
        add(line.outer);
    }
    std::ranges::for_each(plan.timingVolumes, add);

    constexpr u32 version = 2;
    return bytesOf(version, count) + records;
}

std::string events(const TrackPlan& plan) {
    std::string lines;
    for (const auto& [line, points] : plan.events) {
        std::vector<Element> elements = {{"totalevents", points.size()}};
        for (const auto& [point, names] : points) {
            elements.push_back({"pointno", point});
            elements.push_back({"noevents", names.size()});
            for (const std::string& name : names)
                elements.push_back({"event", name});
        }
        lines += enclose(line, elementLines(elements));
    }
    return enclose("events", lines);
}

// Speeds on the line and towards both edges, in the order in which the game asks for them.
std::string sectors(const TrackPlan& plan) {
    constexpr f64 arcade = 1.05;
    constexpr f64 towardsCentre = 0.95, awayFromIt = 0.97;  // of the speed on the line
    constexpr f64 besidePitLine = -0.1, pitExitSpeed = 80, leastEntrySpeed = 45;
    // Cars come into the pits as fast as they left the last bend: they swerve there, on worn tyres.
    const f64 entrySpeed = plan.speedAt(plan.pointAt(plan.racingLine(), plan.pitLine().stations.front()));
    const f64 pitSpeeds[] = {std::max(entrySpeed, leastEntrySpeed), 21.5, 70};

    std::vector<Element> elements;
    for (int i = 0; i < int(plan.sections.size()); i++) {
        const auto& [start, speed, turn] = plan.sections[i];
        const f64 inner = speed * (turn == 0 ? 1 : turn > 0 ? towardsCentre : awayFromIt);
        const f64 outer = speed * (turn == 0 ? 1 : turn < 0 ? towardsCentre : awayFromIt);
        const std::string number = std::to_string(i);
        elements.push_back({"SectorSector" + number, std::min(speed * arcade, plan.topSpeed)});
        elements.push_back({"SectorInner" + number, std::min(inner * arcade, plan.topSpeed)});
        elements.push_back({"SectorOuter" + number, std::min(outer * arcade, plan.topSpeed)});
        elements.push_back({"SectorSectorSim" + number, speed});
        elements.push_back({"SectorInnerSim" + number, inner});
        elements.push_back({"SectorOuterSim" + number, outer});
    }
    elements.push_back({"SectorPitExit0", pitExitSpeed});
    for (int i = 0; i < int(std::size(pitSpeeds)); i++) {
        const std::string number = std::to_string(i);
        elements.push_back({"SectorPit" + number, pitSpeeds[i]});
        elements.push_back({"SectorPitInner" + number, pitSpeeds[i] + besidePitLine});
        elements.push_back({"SectorPitOuter" + number, pitSpeeds[i] + besidePitLine});
    }
    return enclose("sectors", elementLines(elements));
}

std::string visibleBends(const TrackPlan& plan) {
    std::string text = elementLines({{"totalevents", plan.visibleBends.size()}});
    for (int i = 0; i < int(plan.visibleBends.size()); i++) {
        const auto& [start, end, picture] = plan.visibleBends[i];
        text += enclose(
            "bend" + std::to_string(i),
            elementLines({{"eventtype", picture}, {"startpoint", start}, {"endpoint", end}, {"visible", 1}}));
    }
    return enclose("vaids", enclose("actualracingline", text));
}

// The file's angles grow to the left, unlike headings.
std::string positions(const TrackPlan& plan) {
    std::string sections;
    for (const auto& [name, things] : plan.things) {
        std::vector<Element> elements;
        for (const Thing& thing : things) {
            const v4f at = thing.spot.on(plan.circuit, thing.height);
            elements.push_back({"pos", "(" + numberText(at.x) + ", " + numberText(at.y) + ", " +
                                           numberText(at.z) + ") " + numberText(f32(-thing.heading))});
        }
        sections += enclose(name, elementLines(elements));
    }
    return enclose("positions", sections);
}

// Five files for each line: the edges beside it, and four tables of how many points to look ahead from each
// point: on the line, one that nobody reads, and at both edges.
void writeVectors(const DrivenLine& line, const std::string& stem) {
    std::string edges, counts, zeros;
    for (size_t i = 0; i < line.edges.size(); i++) {
        edges += bytesOf(line.edges[i]);
        counts += bytesOf(u64(line.lookAhead[i]));
        zeros += bytesOf(u64(0));
    }
    writeFile(stem + ".iol", edges);
    writeFile(stem + ".pov", counts);
    writeFile(stem + ".vop", zeros);
    writeFile(stem + ".oov", counts);
    writeFile(stem + ".iov", counts);
}

}  // namespace

void writeTrackFiles(const TrackPlan& plan, const std::string& stem) {
    writeFile(stem + ".crv", curves(plan));
    writeFile(stem + ".tce", events(plan));
    writeFile(stem + ".seg", sectors(plan));
    writeFile(stem + ".aid", visibleBends(plan));
    writeFile(stem + ".pos", positions(plan));
    for (const DrivenLine& line : plan.lines)
        writeVectors(line, stem + line.files);
}

}  // namespace corvanta::samplegen
