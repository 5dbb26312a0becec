#pragma once

#include <optional>

#include "render/renderer.h"

namespace corvanta {

// Guards memory that the frame's chain refers to, which must stay as it is until the chain has run. The
// memory's owner keeps a ChainLoan.
class ChainLoan {
public:
    void Lend() { chain = Renderer::frameCounter; }

    // Call it before the memory changes or is freed. If the chain still needs the memory, the frame is drawn
    // as far as it has been written.
    void Reclaim() {
        if (chain == Renderer::frameCounter)
            Renderer::Flush();
        if (chain && Renderer::frameCounter - *chain <= 1)
            Renderer::WaitDma();
        chain.reset();
    }

private:
    std::optional<u32> chain;  // the last one that refers to the memory
};

}  // namespace corvanta
