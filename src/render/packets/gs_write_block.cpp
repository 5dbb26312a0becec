#include "render/packets/gs_write_block.h"

#include <cstdio>

namespace corvanta {

namespace {

bool isOpen = false;

}  // namespace

GS_WriteBlock::~GS_WriteBlock() {
    if (isOpen)
        std::printf("Error using GS_WriteBlock: Unfinished block\n");
}

void GS_WriteBlock::Begin() {
    if (isOpen)
        std::printf("Error using GS_WriteBlock\n");
    isOpen = true;
    count = 0;
    tag = owner.Append(1);
}

void GS_WriteBlock::End() {
    if (!isOpen)
        std::printf("Finishing a block that was not started\n");
    isOpen = false;
    if (!tag)
        return;
    tag->half[0] = gif::registersTag(count);
    tag->half[1] = gif::addressAndData;
}

void GS_WriteBlock::Set(u32 reg, u64 value) {
    Quadword& pair = *owner.Append(1);
    pair.half[0] = value;
    pair.half[1] = reg;
    count++;
}

GS_WriteBlock& GsDirectPacket::Begin() {
    start = MasterChain::Append(1);
    return block;
}

void GsDirectPacket::End() {
    const u32 quadwords = u32(MasterChain::write - start) - 1;
    *start = dma::tag(dma::cnt | quadwords, 0, vif::flushe, quadwords ? vif::direct(quadwords) : vif::nop);
}

Quadword* GsDirectPacket::Append(u32 quadwords) { return MasterChain::Append(quadwords); }

}  // namespace corvanta
