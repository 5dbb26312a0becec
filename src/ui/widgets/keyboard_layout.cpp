#include "ui/widgets/keyboard_layout.h"

#include <algorithm>

namespace corvanta::keyboard_layout {
namespace {

// Rows 1 to 4 of each page.
constexpr const char* characters[pages][4] = {
    {"uvwxyz    ", "klmnopqrst", "abcdefghij", "1234567890"},
    {"UVWXYZ    ", "KLMNOPQRST", "ABCDEFGHIJ", "1234567890"},
    {"\xF3\xFA\xF1\xD1\xAA\xBF    ", "\xF6\xF2\xFB\xF9\xFF\xD6\xDC\xDF\xE1\xED",
     "\xE8\xEF\xEE\xEC\xC4\xC5\xC9\xE6\xC6\xF4", "\xA2\xFB\xE9\xE2\xE4\xE5\xE0\xE7\xEA\xEB"},
    {"?@[]^_    ", "+-,./:;<>=", "!\"#$%&'()*", "1234567890"},
};

constexpr Shape single{10, {0.7059f, 0.8784f, 0.0784f, 0.0902f}},
    twofold{20, {0.5255f, 0.8784f, 0.1569f, 0.0902f}}, cancelShape{35, {0.0353f, 0.8784f, 0.2627f, 0.0902f}},
    confirmShape{35, {0.2980f, 0.8784f, -0.2627f, 0.0902f}};

// A key, and what is added to x when the highlight leaves it in each direction.
struct Block {
    Place place;
    Shape shape = single;
    int left = -column, right = column, down = 0, up = 0;
};

// The keys that are wider than a plain key, or that the highlight leaves in another way.
constexpr Block blocks[] = {
    {{10, 5}, twofold, -10, 20, 0, 0},
    {{30, 5}, twofold, -20, 20, 0, -20},
    {{50, 5}, twofold, -20, 20, 0, -5},
    {{70, 5}, twofold, -20, 20, 0, -25},
    {.place = cursorRightKey, .left = -20, .right = -90, .up = -10},
    {spaceKey, twofold, -10, 20, -15, 0},
    {deleteKey, twofold, -20, 20, 0, 0},
    {confirmKey, confirmShape, 35, 35, 0, 0},
    {cancelKey, cancelShape, -35, -35, 5, 5},
    {.place = {20, 4}, .up = -10},
    {.place = {40, 4}, .up = -10},
    {.place = {60, 4}, .up = -10},
    {.place = {80, 4}, .up = -10},
    {.place = {90, 2}, .down = -10},
    {.place = {70, 2}, .down = -10},
    {.place = {50, 1}, .down = -5},
    {.place = {40, 1}, .down = 5},
    {.place = {30, 1}, .down = -20},
    {.place = {20, 1}, .down = -10},
    {.place = {0, 1}, .left = 80},
};

Block blockAt(Place key) {
    const auto found = std::ranges::find(blocks, key, &Block::place);
    return found != std::end(blocks) ? *found : Block{key};
}

}  // namespace

Place neighbour(Place key, Direction direction) {
    constexpr int lastX = (columns - 1) * column;
    const Block block = blockAt(key);
    Place next = key;
    switch (direction) {
        case Direction::None:
            return key;
        case Direction::Left:
            next.x = key.x + block.left < 0 ? lastX : key.x + block.left;
            break;
        case Direction::Right:
            next.x = key.x + block.right > lastX ? 0 : key.x + block.right;
            break;
        case Direction::Up:
            next = {key.x + block.up, (key.row + 1) % rows};
            break;
        case Direction::Down:
            next = {key.x + block.down, (key.row + rows - 1) % rows};
            break;
    }
    // The bottom row has no keys at its ends.
    const bool fromAbove = key.row == 1;
    if (next == Place{0, 0})
        return fromAbove ? cursorLeftKey : Place{0, 1};
    if (next == Place{80, 0})
        return fromAbove ? cursorRightKey : deleteKey;
    return next;
}

Shape shapeOf(Place key) { return blockAt(key).shape; }

FERect areaOf(Place key) {
    constexpr f32 left = 158.5f, bottom = 160.5f;
    const auto pixels = [](int tenths) { return f32(tenths * keyWidth / column); };
    return {left + pixels(key.x), bottom + f32(key.row * keyHeight), pixels(shapeOf(key).width),
            keyHeight - 1};
}

char characterAt(int page, Place key) {
    return key.row >= 1 && key.row <= 4 ? characters[page][key.row - 1][key.x / column] : 0;
}

}  // namespace corvanta::keyboard_layout
