#pragma once

#include "platform/types.h"
#include "ui/widgets/fe_rect.h"

// Where the keys of the on-screen keyboard lie, what they type and how the highlight goes between them.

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

char characterAt(int page, Place key);  // Latin-1; 0 outside the four rows of characters

}  // namespace corvanta::keyboard_layout
