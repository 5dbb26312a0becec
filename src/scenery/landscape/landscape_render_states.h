#pragma once

#include "render/packets/gs_register_packet.h"

namespace corvanta {

// The three states that the landscape is drawn with. All blend by alpha and test the depth.
class LandscapeRenderStates {
public:
    LandscapeRenderStates();  // emits nothing

    void ForceOpaque() { Emit(Opaque); }  // needed after others have drawn

    void UseCutout() { Use(Cutout); }    // depth only where it is nearly opaque
    void UseOpaque() { Use(Opaque); }    // depth everywhere
    void UseOverlay() { Use(Overlay); }  // no depth, and no alpha
    void Forget() { current = states; }  // others have drawn, so the next state is always sent

private:
    enum State { Cutout, Opaque, Overlay, states };

    void Use(State state);
    void Emit(State state);

    GsRegisterPacket packets[states];
    State current = Opaque;
};

}  // namespace corvanta
