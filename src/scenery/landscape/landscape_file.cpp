#include "scenery/landscape/landscape_file.h"

#include <algorithm>

namespace corvanta {

f32 LandscapeBox::SquaredDistanceTo(v4f point) const {
    const auto outside = [this](f32 place, int axis) {
        return std::max({min[axis] - place, place - max[axis], 0.0f});
    };
    const v4f way{outside(point.x, 0), outside(point.y, 1), outside(point.z, 2)};
    return dot(way, way);
}

bool LandscapeFile::Read(Input& stream) {
    ValueReader file(stream);
    version = file.get<u32>();
    ReadPackets(file);
    nodes = file.list<LandscapeNode>();
    visibility.Read(file);
    clusters = file.list<LandscapeCluster>();
    pvsOnlyClusters = file.get<u32>();
    members = file.list<ClusterMember>();
    ReadTextures(file);
    drawRecords = file.list<LandscapeDrawRecord>();
    crowdBoxes = file.list<CrowdBox>();
    crowdBlocks = file.list<CrowdBlock>();
    flareSpots = file.list<CrowdFlareSpot>();
    envMapSlope = file.get<f32>();
    for (size_t list = 0; list < lists.size(); list++)
        if (version >= versionWithOverlays || (list != LL_Overlay && list != LL_SecondOverlay))
            lists[list] = file.get<Range>();

    const bool hasWholeCrowds =
        crowdBlocks.size() == crowdBoxes.size() && flareSpots.size() == crowdBoxes.size();
    if (file.damaged || !hasWholeCrowds || !HasSoundTree() || !HasSoundClusters() || !HasSoundRecords())
        return false;
    SplitOverlayLists();
    return true;
}

void LandscapeFile::ReadPackets(ValueReader& file) {
    const u32 bytes = file.count(1), quadwords = bytes / sizeof(Quadword);
    packetData = MakePacketBuffer(quadwords + 1);
    file.read(packetData.get(), bytes);
    for (const u32 offset : file.list<u32>()) {
        // The first tag counts the quadwords that follow it.
        file.damaged |= offset >= quadwords || u16(packetData[offset].word[0]) >= quadwords - offset;
        if (file.damaged)
            return;
        packets.push_back(&packetData[offset]);
    }
}

void LandscapeFile::ReadTextures(ValueReader& file) {
    for (u32 left = file.count(1); left > 0 && !file.damaged; left--)
        file.damaged = !textures.emplace_back(Renderer::textureManager->CreateFromResource(file.stream));
}

// Some files keep both overlay lists at the end of the cut-out list and name them as empty.
void LandscapeFile::SplitOverlayLists() {
    Range &cutOut = lists[LL_CutOut], &overlay = lists[LL_Overlay], &second = lists[LL_SecondOverlay];
    const u32 end = cutOut.end;
    if (version != versionWithOverlays || overlay.end != end || second.end != end)
        return;
    u32 record = cutOut.first;
    while (record < end && drawRecords[record].kind != LandscapeDrawRecord::CutOut)
        record++;
    if (record == end)
        return;
    cutOut.end = overlay.first = record;
    while (record < end && !(drawRecords[record].flags & LandscapeDrawRecord::secondOverlay))
        record++;
    if (record < end)
        overlay.end = second.first = record;
}

// No node is reached twice, so every search ends.
bool LandscapeFile::HasSoundTree() const {
    std::vector<bool> hasParent(nodes.size());
    for (const LandscapeNode& node : nodes)
        for (const LandscapeNode::Child& child : node.children) {
            if (!child.IsNode()) {
                if (child.Cluster() >= visibility.Size())
                    return false;
            } else if (child.Node() >= nodes.size() || hasParent[child.Node()]) {
                return false;
            } else {
                hasParent[child.Node()] = true;
            }
        }
    return !nodes.empty();
}

bool LandscapeFile::HasSoundClusters() const {
    const auto isSoundCluster = [this](const LandscapeCluster& cluster) {
        return cluster.firstMember <= cluster.endMember && cluster.endMember <= members.size();
    };
    const auto isSoundMember = [this](const ClusterMember& member) {
        return member.packet < packets.size() && member.detail < detailClasses;
    };
    return std::max(members.size(), packets.size()) <= LandscapePassState::maxChunks &&
           pvsOnlyClusters <= clusters.size() && clusters.size() <= visibility.Size() &&
           std::ranges::all_of(clusters, isSoundCluster) && std::ranges::all_of(members, isSoundMember);
}

bool LandscapeFile::HasSoundRecords() const {
    const auto isSoundRecord = [this](const LandscapeDrawRecord& record) {
        return std::ranges::max(record.end) <= packets.size() &&
               (!record.HasFileTexture() || record.texture < textures.size()) &&
               (record.kind != LandscapeDrawRecord::Glossy ||
                record.highlight < LandscapeDrawRecord::highlights);
    };
    const auto isSoundList = [this](Range list) {
        return list.first <= list.end && list.end <= drawRecords.size();
    };
    return std::ranges::all_of(drawRecords, isSoundRecord) && std::ranges::all_of(lists, isSoundList);
}

size_t LandscapeFile::FindCell(v4f point) const {
    const auto distance = [point](const LandscapeBox& box) { return box.SquaredDistanceTo(point); };
    for (size_t node = 0;;) {
        const LandscapeNode::Child& nearest = *std::ranges::min_element(nodes[node].children, {}, distance);
        if (!nearest.IsNode())
            return nearest.Cluster();
        node = nearest.Node();
    }
}

}  // namespace corvanta
