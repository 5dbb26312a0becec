#pragma once

#include "platform/types.h"

namespace corvanta {

// Scripts use the numbers of both.
enum class FEBlend : i32 { None = 256, ByAlpha };
enum class FEAlphaTest : i32 {
    Never = 512,
    Always,
    Less,
    LessOrEqual,
    Equal,
    GreaterOrEqual,
    Greater,
    NotEqual
};

// How the frontend's quads are combined with the picture.
struct FERenderState {
    bool isBlended() const { return blend != FEBlend::None; }

    // Values of the drawing registers. Anything that is being faded is always mixed by its alpha.
    u64 alphaRegister(bool isFaded) const;
    u64 testRegister() const;

    FEBlend blend = FEBlend::None;
    FEAlphaTest alphaFunc = FEAlphaTest::Always;
    u8 alphaRef = 128;
};

}  // namespace corvanta
