#include "sample/gen/scenery/landscape_writer.h"

#include <algorithm>
#include <map>
#include <stdexcept>
#include <string>
#include <tuple>
#include <utility>

#include "sample/gen/common/side_by_side.h"
#include "sample/gen/scenery/packets.h"
#include "scenery/landscape/landscape_chunk_pass.h"

namespace corvanta::samplegen::park {
namespace {

constexpr size_t facesOfPacket = 45;
constexpr f32 mapSide = 4096, smallestSquare = 128, largestSquare = 256;  // metres
constexpr v4f mapCorner{-1500, -1000, -1500};
constexpr f32 sightRange = 1200;      // metres beyond which nothing is drawn
constexpr size_t distantCluster = 0;  // the one that is always seen

// The box round some places.
struct Bounds {
    void Add(v4f place) {
        min = {std::min(min.x, place.x), std::min(min.y, place.y), std::min(min.z, place.z), 1};
        max = {std::max(max.x, place.x), std::max(max.y, place.y), std::max(max.z, place.z), 1};
    }
    void Add(std::span<const Face* const> faces) {
        for (const Face* face : faces)
            for (const Corner& corner : face->corners)
                Add(corner.place);
    }
    v4f Middle() const { return (min + max) * 0.5f; }
    f32 GapOnMap(const Bounds& other) const {
        return lengthXZ({std::max({min.x - other.max.x, other.min.x - max.x, 0.0f}), 0,
                         std::max({min.z - other.max.z, other.min.z - max.z, 0.0f})});
    }
    template <class Box>
    Box As() const {
        return Box{{{min.x, min.y, min.z}, 0, {max.x, max.y, max.z}, 0}};
    }

    v4f min{1e9f, 1e9f, 1e9f, 1}, max{-1e9f, -1e9f, -1e9f, 1};
};

class Writer {
public:
    Writer(const Scene& of, const std::function<f32(v4f)>& distanceFromRoad)
        : scene(of), distance(distanceFromRoad) {
        file.pvsOnlyClusters = distantCluster + 1;
        clusters.emplace_back();
        AddNode(mapCorner, mapSide);
        CutPackets();
        AddClusters();
        ExpectDrawable();
        AddHighlights(LL_RoadHighlights, LandscapeDrawRecord::roadHighlight);
        AddHighlights(LL_BarrierHighlights, LandscapeDrawRecord::barrierHighlight);
        for (const CrowdBlock::Rows& crowd : scene.crowds)
            AddCrowd(crowd);
    }

    std::string Bytes() const {
        std::vector<std::string> textures(texturedLooks.size());
        sideBySide(textures.size(), [&](size_t i) { textures[i] = textureOf(*texturedLooks[i]); });

        std::string bytes = bytesOf(LandscapeFile::versionWithOverlays, u32(packetData.size())) + packetData;
        bytes += bytesOfList(packetOffsets) + bytesOfList(file.nodes) + file.visibility.Bytes();
        bytes += bytesOfList(file.clusters) + bytesOf(file.pvsOnlyClusters) + bytesOfList(file.members);
        bytes += bytesOf(u32(textures.size()));
        for (const std::string& texture : textures)
            bytes += texture;
        bytes += bytesOfList(file.drawRecords);
        bytes += bytesOfList(file.crowdBoxes) + bytesOfList(file.crowdBlocks) + bytesOfList(file.flareSpots);
        return bytes += bytesOf(file.envMapSlope, file.lists);
    }

private:
    struct Cluster {
        Bounds square;    // for cameras
        Bounds contents;  // faces may reach beyond the square
        std::vector<ClusterMember> members;
    };

    // A quadtree. Returns the node's index.
    size_t AddNode(v4f corner, f32 side) {
        const size_t index = file.nodes.size();
        file.nodes.emplace_back();
        const f32 half = side / 2;
        for (size_t i = 0; i < 4; i++) {
            Bounds square;
            square.Add(corner + v4f{f32(i % 2) * half, 0, f32(i / 2) * half});
            square.Add(square.min + v4f{half, -2 * mapCorner.y, half});
            auto child = square.As<LandscapeNode::Child>();
            if (half > largestSquare || (half > smallestSquare && distance(square.Middle()) < half * 1.2f)) {
                child.SetNode(AddNode(square.min, half));
            } else {
                child.SetCluster(clusters.size());
                clusters.push_back({square, {}, {}});
            }
            file.nodes[index].children[i] = child;
        }
        return index;
    }

    // Packets are numbered so that those of one material and class follow each other.
    void CutPackets() {
        std::map<std::tuple<LandscapeList, Material, u16, size_t>, std::vector<const Face*>> groups;
        for (const Face& face : scene.faces) {
            const LandscapeList list = scene.look(face.material).list;
            groups[{list, face.material, face.detail,
                    list == LL_Distant ? distantCluster : file.FindCell(face.middle())}]
                .push_back(&face);
        }
        const Look* previous = nullptr;
        for (auto& [key, faces] : groups) {
            const auto [list, material, detail, cluster] = key;
            const Look& look = scene.look(material);
            if (std::exchange(previous, &look) != &look)
                AddRecord(list, WithTexture(look));
            if (look.isLeafy())
                SortFromRoad(faces);
            for (size_t first = 0; first < faces.size(); first += facesOfPacket)
                AddPacket(std::span(faces).subspan(first, std::min(facesOfPacket, faces.size() - first)),
                          look, detail, clusters[cluster]);
        }
    }

    // Nearest first: what the first trees hide of the others is then not painted at all.
    void SortFromRoad(std::vector<const Face*>& faces) const {
        std::map<const Face*, f32> distances;
        for (const Face* face : faces)
            distances[face] = distance(face->middle());
        std::ranges::stable_sort(faces, {}, [&](const Face* face) { return distances[face]; });
    }

    LandscapeDrawRecord WithTexture(const Look& look) {
        LandscapeDrawRecord record = look.record;
        if (record.HasFileTexture()) {
            record.texture = u32(texturedLooks.size());
            texturedLooks.push_back(&look);
        }
        return record;
    }

    // The lists must be added in their order.
    void AddRecord(LandscapeList list, LandscapeDrawRecord record) {
        file.drawRecords.push_back(record);
        const u32 end = file.lists[list].end = u32(file.drawRecords.size());
        std::fill(file.lists.begin() + list + 1, file.lists.end(), LandscapeFile::Range{end, end});
    }

    // Adds a packet to the last record.
    void AddPacket(std::span<const Face* const> faces, const Look& look, u16 detail, Cluster& cluster) {
        const u16 packet = u16(packetOffsets.size());
        LandscapeDrawRecord& record = file.drawRecords.back();
        if (record.end[detail] == 0)
            record.first[detail] = packet;
        record.end[detail] = packet + 1;
        packetOffsets.push_back(u32(packetData.size() / sizeof(Quadword)));
        packetData += packetOf(faces, look);

        Bounds bounds;
        bounds.Add(faces);
        const v4f middle = bounds.Middle();
        cluster.members.push_back({middle.x, middle.z, bounds.max.y, packet, detail});
        cluster.contents.Add(faces);
    }

    // The land is open: a cluster is seen from wherever it is near enough to be drawn.
    void AddClusters() {
        file.visibility = BitGrid(clusters.size());
        for (size_t i = 0; i < clusters.size(); i++) {
            const Cluster& cluster = clusters[i];
            const Bounds& box = cluster.members.empty() ? cluster.square : cluster.contents;
            const u32 first = u32(file.members.size());
            file.members.insert(file.members.end(), cluster.members.begin(), cluster.members.end());
            file.clusters.push_back({box.Middle(), box.max - box.Middle(), first, u32(file.members.size())});

            file.visibility.SelectRow(i);
            for (size_t other = 0; other < clusters.size(); other++)
                if (other == distantCluster || cluster.square.GapOnMap(clusters[other].contents) < sightRange)
                    file.visibility.Set(other);
        }
    }

    void ExpectDrawable() const {
        constexpr size_t most = LandscapePassState::maxChunks;
        if (const size_t count = std::max(packetOffsets.size(), file.members.size()); count > most)
            throw std::runtime_error("the landscape has " + std::to_string(count) +
                                     " packets, and the game draws " + std::to_string(most) +
                                     ": let fewer things stand round the circuit");
    }

    // The packets of the opaque list once more.
    void AddHighlights(LandscapeList list, u8 highlight) {
        for (u32 i = file.lists[LL_Opaque].first; i < file.lists[LL_Opaque].end; i++)
            if (const LandscapeDrawRecord record = file.drawRecords[i];
                record.kind == LandscapeDrawRecord::Glossy && record.highlight == highlight)
                AddRecord(list, record);
    }

    void AddCrowd(const CrowdBlock::Rows& crowd) {
        constexpr f32 fullBrightness = 127;
        const v4f width = crowd.figureStep * f32(crowd.figuresInRow);
        const v4f back = crowd.corner + crowd.rowStep * f32(crowd.rows - 1) + upwards * crowd.height;
        CrowdFlareSpot spot;
        spot.corners = {crowd.corner, crowd.corner + width, back + width, back};
        spot.brightness.fill(fullBrightness);
        Bounds bounds;
        for (const v4f corner : spot.corners)
            bounds.Add(corner);
        auto box = bounds.As<CrowdBox>();
        if (file.crowdBoxes.size() % 2 == 0)
            box.AllowFlare();
        file.crowdBoxes.push_back(box);
        file.crowdBlocks.push_back(CrowdBlock::Make(crowd));
        file.flareSpots.push_back(spot);
    }

    const Scene& scene;
    const std::function<f32(v4f)>& distance;
    LandscapeFile file;  // but for its packets and textures
    std::vector<Cluster> clusters;
    std::string packetData;
    std::vector<u32> packetOffsets;
    std::vector<const Look*> texturedLooks;
};

}  // namespace

std::string landscapeFile(const Scene& scene, const std::function<f32(v4f)>& distanceFromRoad) {
    return Writer(scene, distanceFromRoad).Bytes();
}

}  // namespace corvanta::samplegen::park
