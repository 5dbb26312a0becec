#pragma once

#include "core/maths/vector.h"

namespace corvanta {

class Viewport;
class VuProgram;
struct RenderTarget;

// The viewport and the shader that the chain written so far has set up.
class RenderState {
public:
    static void Init(int chainBytes);
    static void FlushChain();  // closes the master chain and runs it

    static void SetViewport(Viewport* viewport);  // null for none
    static void SetShader(VuProgram* shader);     // callers use Shader::Use
    static void ApplyViewportTarget();            // the drawing context of the viewport's target
    static const RenderTarget& CurrentTarget();   // the viewport's; without one the display's
    static v4f ProjectToScreen(v4f point);

    static Viewport* currentViewport;
    static VuProgram* currentShader;
};

}  // namespace corvanta
