#pragma once

#include "render/packets/gs_register_packet.h"

namespace corvanta {

// The three ways in which the landscape meets what is drawn already. All blend by alpha and test the depth.
class LandscapeRenderStates {
public:
    LandscapeRenderStates();  // emits nothing

    void ForceOpaque() { Emit(Opaque); }  // when others have drawn since

    void UseCutout() { Use(Cutout); }    // depth only where it is nearly opaque
    void UseOpaque() { Use(Opaque); }    // depth everywhere
    void UseOverlay() { Use(Overlay); }  // no depth, and no alpha
    void Forget() { current = states; }  // others have drawn: the next state is sent whichever it is

private:
    enum State { Cutout, Opaque, Overlay, states };

    void Use(State state);
    void Emit(State state);

    GsRegisterPacket packets[states];
    State current = Opaque;
};

}  // namespace corvanta
