#include <algorithm>
#include <cmath>

#include "sample/gen/hud/painting.h"
#include "sample/gen/menu/menu_colours.h"
#include "sample/gen/menu/menu_pictures.h"
#include "ui/widgets/keyboard_layout.h"

namespace corvanta::samplegen {
namespace {

namespace layout = keyboard_layout;

// A window of a sheet with what the screen shows of it, asked for in the screen's pixels, y upwards.
struct SheetPart {
    FERect window, place;
    std::function<Colour(f32 x, f32 y)> colourAt;
};

// Where parts overlap, the first that isn't clear counts.
Picture drawSheet(const std::vector<SheetPart>& parts) {
    return drawPicture(256, 256, [&](f32 u, f32 down) {
        Colour colour = withOpacity(menuWhite, 0);
        for (const auto& [window, place, colourAt] : parts) {
            const f32 across = (u - window.x) / window.width, up = (1 - down - window.y) / window.height;
            if (colour.a == 0 && across >= 0 && across < 1 && up >= 0 && up < 1)
                colour = colourAt(place.x + across * place.width, place.y + up * place.height);
        }
        return colour;
    });
}

// All keys, as the highlight finds them row by row.
std::vector<layout::Place> allKeys() {
    std::vector<layout::Place> keys{layout::confirmKey, layout::cancelKey};
    for (int row = 1; row < layout::rows; row++)
        for (int x = 0; x < layout::columns * layout::column; x += layout::shapeOf({x, row}).width)
            keys.push_back({x, row});
    return keys;
}

bool isInside(const FERect& area, f32 x, f32 y, f32 margin = 0) {
    return x > area.left() + margin && x < area.right() - margin && y > area.bottom() + margin &&
           y < area.top() - margin;
}

Picture drawButtonSheet() {
    const std::vector<layout::Place> keys = allKeys();
    std::vector<SheetPart> parts;
    parts.push_back({layout::panel.window, layout::panel.place, [&](f32 x, f32 y) {
                         if (isInside({159.5f, 307.5f, 198, 21}, x, y))
                             return parseColour("E8EDF5");
                         for (const layout::Place key : keys)
                             if (const FERect area = layout::areaOf(key); isInside(area, x, y, 1))
                                 return mix(parseColour("24365A"), parseColour("334A76"),
                                            (y - area.y) / area.height);
                         const bool isCut = x > 369 || (369 - x) * 1.33f + y - 150 < 8 || y < 150 || x < 149;
                         return withOpacity(parseColour("141F35"), !isCut);
                     }});
    parts.push_back({layout::titleBar.window, layout::titleBar.place, [](f32 x, f32 y) {
                         return withOpacity(y < 333 ? menuOrange : parseColour("24365A"),
                                            (x - 149) * 1.33f + 355 - y > 8);
                     }});
    for (const layout::Place key : {layout::cursorLeftKey, layout::spaceKey, layout::cancelKey}) {
        const FERect area = layout::areaOf(key);
        parts.push_back({layout::shapeOf(key).window, area,
                         [=](f32 x, f32 y) { return isInside(area, x, y, 2) ? menuOrange : menuWhite; }});
    }
    const std::vector<Point> tick{{2, 8}, {5, 4}, {10, 12}}, falling{{2.5f, 12}, {9.5f, 4}},
        rising{{2.5f, 4}, {9.5f, 12}};
    for (const bool isJapanese : {false, true}) {
        parts.push_back({layout::confirmIcon(isJapanese).window, {0, 0, 12, 16}, [&](f32 x, f32 y) {
                             return withOpacity(menuWhite, strokeCovers(tick, 2.6f, x, y));
                         }});
        parts.push_back({layout::cancelIcon(isJapanese).window, {0, 0, 12, 16}, [&](f32 x, f32 y) {
                             return withOpacity(menuWhite, strokeCovers(falling, 2.6f, x, y) ||
                                                               strokeCovers(rising, 2.6f, x, y));
                         }});
    }
    return drawSheet(parts);
}

std::string utf8Of(u8 latin1) {
    return latin1 < 0x80 ? std::string{char(latin1)}
                         : std::string{char(0xC0 | latin1 >> 6), char(0x80 | (latin1 & 0x3F))};
}

std::string labelOf(layout::Place key, int page) {
    constexpr const char* pageLabels[layout::pages] = {"abc", "ABC", "éàö", "#+?"};
    for (int i = 0; i < layout::pages; i++)
        if (key == layout::pageKeys[i])
            return pageLabels[i];
    return key == layout::cursorLeftKey    ? "<"
           : key == layout::cursorRightKey ? ">"
           : key == layout::spaceKey       ? "___"
           : key == layout::deleteKey      ? "««"
                                           : utf8Of(u8(layout::characterAt(page, key)));
}

SheetPart pageOfKeys(const Glyphs& glyphs, int page) {
    constexpr f32 capitals = 10, narrowing = 1.2f;
    std::vector<std::pair<FERect, Lettering>> labels;
    for (const layout::Place key : allKeys())
        if (key.row > 0)
            labels.emplace_back(layout::areaOf(key), Lettering(glyphs, labelOf(key, page), 1.7f));
    const layout::Piece piece = layout::pageOfKeys(page);
    return {piece.window, piece.place, [=](f32 x, f32 y) {
                const bool isInked = std::ranges::any_of(labels, [&](const auto& label) {
                    const FERect& area = label.first;
                    return isInside(area, x, y) &&
                           coversCentred(label.second, capitals, (x - area.x - area.width / 2) * narrowing,
                                         area.y + area.height / 2 - y);
                });
                return withOpacity(menuWhite, isInked);
            }};
}

}  // namespace

void drawKeySheets(const std::string& made) {
    const std::string folder = made + "/Frontend/Textures/Common/VirtualKeyboard/";
    const Glyphs glyphs = readGlyphs();
    writeTexture(folder + "keyboard_title_buttons.mip", drawButtonSheet(), Levels::One);
    writeTexture(folder + "lower_upper.mip", drawSheet({pageOfKeys(glyphs, 0), pageOfKeys(glyphs, 1)}),
                 Levels::One);
    writeTexture(folder + "symbol_foreign.mip", drawSheet({pageOfKeys(glyphs, 2), pageOfKeys(glyphs, 3)}),
                 Levels::One);
}

}  // namespace corvanta::samplegen
