#include "ai/guide_line.h"

namespace corvanta {

GuideLine::GuideLine(const TrackLine& racingLine, const RacingLine& lines)
    : curve(racingLine), sections(lines.bends), closed(true) {
    LayPoints(lines.edgeTable, lines.samples.table);
}

GuideLine::GuideLine(const LineEntry& entry) : curve(*entry.line), sections(entry.bends), closed(false) {
    LayPoints(entry.pointTable, entry.records);
}

void GuideLine::LayPoints(std::span<const LineEdges> edges, std::span<const LookAhead> lookAhead) {
    constexpr f32 widest = 1000;
    const auto width = [=](f32 edge) { return std::clamp(platform::saturate(edge), -widest, widest); };
    const auto count = [&](i32 ahead) { return f32(std::clamp(ahead, 0, Count())); };
    const auto beside = [&](i32 index) { return closed ? curve.Wrap(index) : std::clamp(index, 0, 0x7FFF); };
    const auto direction = [&](int from, int to) {
        return MapVector::Of(curve.points[to] - curve.points[from]).WithLength(1);
    };

    points.reserve(Count());
    for (int i = 0; i < Count(); i++) {
        const int next = Advance(i, 1);
        points.push_back({
            .position = MapVector::Of(curve.points[i]),
            .direction = direction(Advance(next, -1), next),
            .chord = direction(Advance(i, -1), next),
            .edges = {width(edges[i].negative), width(edges[i].positive)},
            .lookAhead = {count(lookAhead[i].centre), count(lookAhead[i].positive),
                          count(lookAhead[i].negative)},
            .positiveIndex = beside(edges[i].counterparts[0]),
            .negativeIndex = beside(edges[i].counterparts[1]),
        });
    }
}

int GuideLine::WithNeighbours(int index) const {
    return closed ? curve.Wrap(index) : std::max(std::min(std::max(index, 1), Count() - 2), 0);
}

int GuideLine::SectionAt(int index) const {
    int found = 0;
    for (const BendRecord& section : sections)
        if (section.own.start < index)
            found = section.number;
    return found;
}

bool GuideLine::IsGateAhead(int index, MapVector from, MapVector direction) const {
    constexpr f32 range = 1000, parallel = 0.001f;
    const Point& gate = points[index];
    const MapVector start = gate.direction.ToFrame(from - gate.position);
    const MapVector ray = gate.direction.ToFrame(direction);
    if (std::abs(ray.z) <= parallel)
        return false;
    const f32 distance = -start.z / ray.z, across = start.x + ray.x * distance;
    return distance >= 0 && distance <= range && across >= std::min(gate.edges.negative, 0.0f) &&
           across <= std::max(gate.edges.positive, 0.0f);
}

GuideLines::GuideLines(const TrackLine& racingLine, const RacingLine& lines)
    : racing(racingLine, lines), entries(std::begin(lines.entries), std::end(lines.entries)) {
    const GuideLine& pitLine = entries[RacingLine::pitLine];
    for (int entry = RacingLine::firstPitStop; entry < RacingLine::entryCount; entry++) {
        const GuideLine& side = entries[entry];
        const int index = pitLine.curve.FindNearestPointAtHeight(side.curve.points[0]);
        const MapVector toEnd = side[side.Count() - 1].position - side[0].position;
        branches[entry] = {index, pitLine.SectionAt(index), std::max(side[0].direction.Dot(toEnd), 0.0f)};
    }
}

}  // namespace corvanta
