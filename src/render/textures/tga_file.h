#pragma once

#include <memory>

namespace corvanta {

class Image;
class Input;

// A ".tga" picture of 16, 24 or 32 bits a pixel, plain or run-length encoded, the right way up.
// Null when it is damaged or of another kind.
std::unique_ptr<Image> ReadTga(Input& stream);

}  // namespace corvanta
