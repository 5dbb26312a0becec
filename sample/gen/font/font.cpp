#include <stdexcept>

#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/font/font_page.h"

namespace corvanta::samplegen {

bool font(char** arguments) {
    const std::string made = arguments[0];
    const Glyphs glyphs = readGlyphs();
    for (int code = 32; code < 256; code++)
        if ((code < 127 || code >= 160) && !glyphs.contains(code))
            throw std::runtime_error("tables/glyphs.txt lacks letter " + std::to_string(code));

    const Table fonts = readTables("tables/fonts.txt").at("fonts");
    for (const Row& row : fonts) {
        const FontPage page(glyphs, {row.integer("height"), row.integer("capitals"), row.integer("small"),
                                     row.integer("tails"), f32(row.number("pen")), f32(row.number("slant")),
                                     f32(row.number("width")), f32(row.number("shadow"))});
        const std::vector<u8> texture = page.texture();
        writeFile(made + '/' + row["font"] + ".mip", std::string(texture.begin(), texture.end()));
        writeFile(made + '/' + row["font"] + ".font", page.description());
    }
    return true;
}

}  // namespace corvanta::samplegen
