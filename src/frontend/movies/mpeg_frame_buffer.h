#pragma once

#include "render/chain_loan.h"
#include "render/packets/packet_buffer.h"

namespace corvanta {

// A picture of up to the screen's size, which is copied straight into the frame.
class MpegFrameBuffer {
public:
    MpegFrameBuffer();
    ~MpegFrameBuffer() { loan.Reclaim(); }

    u8* macroblocks();  // to be written, column by column
    u32 macroblockCount() const { return capacity; }

    void narrow(i32 width, i32 height);  // a new picture, to three quarters of its width

    // Shows the picture in the middle of the buffer that is being drawn, with a colour blended over the whole
    // screen.
    void display(i32 width, i32 height, u32 fadeColour);

private:
    const u32 capacity;
    const PacketBuffer pixels;
    ChainLoan loan;
};

}  // namespace corvanta
