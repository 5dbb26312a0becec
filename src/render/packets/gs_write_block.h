#pragma once

#include "platform/gs_values.h"
#include "render/packets/master_chain.h"

namespace corvanta {

// The owner of the memory that a packet is written into.
class PacketOwner {
public:
    virtual Quadword* Append(u32 quadwords) = 0;

protected:
    ~PacketOwner() = default;
};

// Writes drawing registers one after the other into a packet. Only one block may be open at a time, across
// all writers.
class GS_WriteBlock {
public:
    explicit GS_WriteBlock(PacketOwner& packet) : owner(packet) {}
    ~GS_WriteBlock();
    GS_WriteBlock(const GS_WriteBlock&) = delete;
    GS_WriteBlock& operator=(const GS_WriteBlock&) = delete;

    void Begin();
    void End();

    void Set(u32 reg, u64 value);
    // In sixteenths of a texel, from its corner. Half a texel is added, as drawing samples the centre.
    void UV(int u, int v) { Set(gs::UV, gs::uv(u32(u + 8), u32(v + 8))); }
    void ST(f32 s, f32 t) { Set(gs::ST, gs::st(s, t)); }
    void XYZ(u32 x, u32 y, u32 z) { Set(vertexRegister, gs::xyz2(x, y, z)); }
    void PRIM_Line(bool iip, bool tme, bool fge, bool abe, bool aa1, bool fst, u32 ctxt) {
        Set(gs::PRIM, gs::prim(gs::line, iip, tme, fge, abe, aa1, fst, ctxt));
    }
    void ALPHA(u32 a, u32 b, u32 c, u32 d, u32 fix) {
        Set(gs::ALPHA_1 + context, gs::alpha(a, b, c, d, fix));
    }
    // In brackets, since the test framework has a macro of this name.
    void(TEST)(u32 ate, u32 atst, u32 aref, u32 afail, u32 date, u32 datm, u32 zte, u32 ztst) {
        Set(gs::TEST_1 + context, gs::test(ate, atst, aref, afail, date, datm, zte, ztst));
    }
    void BITBLTBUF(u32 dbp, u32 dbw, u32 dpsm, u32 sbp, u32 sbw, u32 spsm) {
        Set(gs::BITBLTBUF, gs::bitbltbuf(dbp, dbw, dpsm) | gs::bitbltbuf(sbp, sbw, spsm) >> 32);
    }
    void TRXPOS(u32 dir, u32 dsax, u32 dsay, u32 ssax, u32 ssay) {
        Set(gs::TRXPOS, gs::trxpos(dsax, dsay) | gs::trxpos(ssax, ssay) >> 32 | u64(dir) << 59);
    }
    void TRXREG(u32 width, u32 height) { Set(gs::TRXREG, gs::trxreg(width, height)); }
    void TRXDIR(u32 dir) { Set(gs::TRXDIR, dir); }

    u32 context = 0;  // 1 for the second set of drawing registers
    u32 vertexRegister = gs::XYZ2;

private:
    PacketOwner& owner;
    Quadword* tag = nullptr;  // of the open block
    u32 count = 0;            // registers in it
};

// Registers written straight into the master chain, past the vector unit.
class GsDirectPacket : private PacketOwner {
public:
    GS_WriteBlock& Begin();
    void End();

private:
    Quadword* Append(u32 quadwords) override;

    GS_WriteBlock block{*this};
    Quadword* start = nullptr;
};

}  // namespace corvanta
