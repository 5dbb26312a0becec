#pragma once

#include "platform/types.h"
#include "ui/widgets/fe_rect.h"

// Where the keys of the on-screen keyboard are, what they type and how the highlight moves between them.

namespace corvanta::keyboard_layout {

constexpr int columns = 10, rows = 6, pages = 4;
constexpr int keyWidth = 20, keyHeight = 24;  // pixels
constexpr int column = 10;                    // a key's width in the unit of places

// The left end of a key: tenths of a column, and rows from the bottom.
struct Place {
    int x, row;

    bool operator==(const Place&) const = default;
};

constexpr Place confirmKey{10, 0}, cancelKey{45, 0}, spaceKey{60, 1}, deleteKey{80, 1};
constexpr Place cursorLeftKey{0, 5}, cursorRightKey{90, 5};
constexpr Place pageKeys[pages] = {{30, 5}, {10, 5}, {70, 5}, {50, 5}};  // small, capital, accented, signs

enum class Direction { None, Left, Right, Up, Down };
Place neighbour(Place key, Direction direction);

struct Shape {
    int width;      // tenths of a column
    FERect window;  // of its highlight on the sheet of title and buttons
};
Shape shapeOf(Place key);

FERect areaOf(Place key);  // on the screen

// A window of a sheet, and where it is drawn.
struct Piece {
    FERect window, place;
};
// Pieces of the sheet of title and buttons.
constexpr Piece panel{{0.0078f, 0.1289f, 0.8821f, 0.7383f}, {146.5f, 146.5f, 228, 187}};
constexpr Piece titleBar{{0.7451f, 0.0039f, -0.7451f, 0.0863f}, {149, 331, 217, 24}};
constexpr Piece confirmIcon(bool isJapanese) {
    return {{isJapanese ? 0.8980f : 0.7961f, 0.0157f, 0.0471f, 0.0627f}, {211, 164, 12, 16}};
}
constexpr Piece cancelIcon(bool isJapanese) {
    return {{isJapanese ? 0.9490f : 0.8471f, 0.0157f, 0.0471f, 0.0627f}, {271, 164, 12, 16}};
}
// Two pages share a sheet, the second upside down.
constexpr Piece pageOfKeys(int page) {
    constexpr FERect halves[] = {{0.2510f, 0.4509f, 0.7529f, 0.5451f},
                                 {0.7725f, 0.5333f, -0.7529f, -0.5451f}};
    return {halves[page % 2], {161.5f, 160.5f, 192, 140}};
}

char characterAt(int page, Place key);  // Latin-1; 0 outside the four rows of characters

}  // namespace corvanta::keyboard_layout
