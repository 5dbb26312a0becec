#include "tests/support/png_file.h"

#include <png.h>

namespace corvanta {

bool writePng(const std::string& path, const Picture& picture) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = u32(picture.width);
    image.height = u32(picture.height);
    image.format = PNG_FORMAT_RGB;
    return png_image_write_to_file(&image, path.c_str(), 0, picture.pixels.data(), 0, nullptr) != 0;
}

bool writeFrame(const std::string& path, const platform::testing::Frame& frame) {
    Picture picture(int(frame.width), int(frame.height), {});
    for (size_t i = 0; i < frame.pixels.size(); i++)
        picture.pixels[i] = {u8(frame.pixels[i]), u8(frame.pixels[i] >> 8), u8(frame.pixels[i] >> 16)};
    return writePng(path, picture);
}

}  // namespace corvanta
