#pragma once

namespace corvanta {

// Shared pictures. None load yet.
class ImageCache {};

}  // namespace corvanta
