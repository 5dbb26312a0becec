#pragma once

#include "core/streams/memory_streams.h"
#include "platform/packets.h"
#include "scenery/landscape/landscape_file.h"

namespace corvanta {

// The parts of a sound landscape file: two empty packets in a cluster each, at x below and above 0.
struct SmallLandscape {
    static LandscapeNode::Child leaf(f32 left, f32 right, i32 child) {
        return {{{left, 0, 0}, child, {right, 10, 10}, 0}};
    }

    u32 version = 2;
    std::vector<Quadword> packetData{platform::dma::tag(platform::dma::ret),
                                     platform::dma::tag(platform::dma::ret)};
    std::vector<u32> offsets{0, 1};
    std::vector<LandscapeNode> nodes{{{leaf(-10, 0, -1), leaf(0, 10, -2), leaf(0, 10, -1), leaf(0, 10, -1)}}};
    BitGrid visibility{2};
    std::vector<LandscapeCluster> clusters{{{0, 0, 0, 1}, {}, 0, 1}, {{0, 0, 0, 1}, {}, 1, 2}};
    u32 pvsOnlyClusters = 0;
    std::vector<ClusterMember> members{{.packet = 0}, {.packet = 1}};
    std::vector<LandscapeDrawRecord> records{{.kind = LandscapeDrawRecord::Untextured, .end = {2}}};
    std::vector<CrowdBox> crowdBoxes;
    std::array<LandscapeFile::Range, landscapeLists> lists{{{0, 0}, {0, 1}}};
    std::vector<std::string> textures;

    std::string bytes() const {
        std::string file =
            bytesOf(version, u32(packetData.size() * sizeof(Quadword))) + bytesOfList(packetData).substr(4);
        file += bytesOfList(offsets) + bytesOfList(nodes) + visibility.Bytes() + bytesOfList(clusters);
        file += bytesOf(pvsOnlyClusters) + bytesOfList(members) + bytesOf(u32(textures.size()));
        for (const std::string& texture : textures)
            file += texture;
        file += bytesOfList(records) + bytesOfList(crowdBoxes) + bytesOf(0u, 0u, 0.25f);
        for (size_t list = 0; list < lists.size(); list++)
            if (version >= 2 || (list != LL_Overlay && list != LL_SecondOverlay))
                file += bytesOf(lists[list]);
        return file;
    }

    static bool read(const std::string& bytes, LandscapeFile& into) {
        InputMem stream(bytes.data(), int(bytes.size()));
        return into.Read(stream);
    }
};

}  // namespace corvanta
