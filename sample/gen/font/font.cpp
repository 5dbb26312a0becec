#include "commands.h"
#include "files.h"
#include "font/font_page.h"
#include "tables.h"

namespace corvanta::samplegen {

bool font(char** arguments) {
    const std::string made = arguments[0];
    const Glyphs glyphs = readGlyphs();
    const Table fonts = readTables("tables/fonts.txt").at("fonts");
    for (const Row& row : fonts) {
        const FontPage page(glyphs, {row.integer("height"), row.integer("capitals"), row.integer("small"),
                                     row.integer("tails"), row.integer("pen"), f32(row.number("slant"))});
        const std::vector<u8> texture = page.texture();
        writeFile(made + '/' + row["font"] + ".mip", std::string(texture.begin(), texture.end()));
        writeFile(made + '/' + row["font"] + ".font", page.description());
    }
    return true;
}

}  // namespace corvanta::samplegen
