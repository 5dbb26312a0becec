#pragma once

#include <optional>

#include "render/renderer.h"

namespace corvanta {

// Memory that the frame's chain refers to has to stay as it is until the chain has run. Its owner keeps one
// of these.
class ChainLoan {
public:
    void Lend() { chain = Renderer::frameCounter; }

    // Before the memory changes or goes. If the chain still needs it, what the frame has so far is drawn now.
    void Reclaim() {
        if (chain == Renderer::frameCounter)
            Renderer::Flush();
        if (chain && Renderer::frameCounter - *chain <= 1)
            Renderer::WaitDma();
        chain.reset();
    }

private:
    std::optional<u32> chain;  // the last that refers to it
};

}  // namespace corvanta
