#include "ui/widgets/fe_render_state.h"

#include "platform/gs_values.h"
#include "render/packets/master_chain.h"

namespace corvanta {

u64 FERenderState::alphaRegister(bool isFaded) const {
    return isFaded || blend == FEBlend::ByAlpha ? gs::blendByAlpha : 0;
}

// The tests are in the order of the register's methods. A number that is none of them always passes.
u64 FERenderState::testRegister() const {
    const bool tests = alphaFunc >= FEAlphaTest::Never && alphaFunc <= FEAlphaTest::NotEqual &&
                       alphaFunc != FEAlphaTest::Always;
    const u32 method = u32(tests ? alphaFunc : FEAlphaTest::Always) - u32(FEAlphaTest::Never);
    return gs::depthAlways | gs::Test::ate.put(tests) | gs::Test::atst.put(method) |
           gs::Test::aref.put(alphaRef);
}

}  // namespace corvanta
