#pragma once

namespace corvanta {

// Shared fonts. None load yet.
class FontCache {};

}  // namespace corvanta
