#pragma once

// A cell is the pixels of a tile that one vector holds: 2, 4 or 8 across and 2 down, which are together in
// memory. Cells are numbered column by column, each from top to bottom.
namespace platform::raster {
namespace {

constexpr u32 cellWidth = lanes / 2, cellRows = tileHeight / 2;
constexpr u32 cellsOfTile = tilePixels / lanes;
constexpr u32 allLanes = (1u << lanes) - 1;

// The first of the numbers, one for each lane.
template <class Vector, auto... numbers>
inline Vector byLane() {
    using Number = std::remove_reference_t<decltype(Vector{}[0])>;
    alignas(Vector) static constexpr Number all[] = {Number(numbers)...};
    return *reinterpret_cast<const Vector*>(all);
}

// The offset of each lane's pixel from the cell's first one.
inline Reals laneX() { return byLane<Reals, 0, 1, 0, 1, 2, 3, 2, 3, 4, 5, 4, 5, 6, 7, 6, 7>(); }
inline Reals laneY() { return byLane<Reals, 0, 0, 1, 1, 0, 0, 1, 1, 0, 0, 1, 1, 0, 0, 1, 1>(); }

// Where a cell lies in its tile.
struct alignas(16) CellPlace {
    f32 x, y;
    u16 column, row;    // x and y in whole numbers
    u16 colour, depth;  // words from the tile's first one
};

constexpr auto cellPlaces = [] {
    std::array<CellPlace, cellsOfTile> places;
    for (u32 i = 0; i < cellsOfTile; i++) {
        const u32 x = i / cellRows * cellWidth, y = i % cellRows * 2, place = Tile::place(x, y);
        places[i] = {f32(x), f32(y), u16(x), u16(y), u16(place), u16(Tile::depthPlace(place))};
    }
    return places;
}();

inline Words& wordsAt(u32* pixels, u32 place) { return *reinterpret_cast<Words*>(pixels + place); }

// Two colour channels of each pixel in a vector, one in each half of its lane.
struct Colours {
    Halves redBlue, greenAlpha;

    static Colours of(Words pixels) { return {Halves(pixels) & 255, Halves(pixels) >> 8}; }
    Words pixels() const { return Words(redBlue | greenAlpha << 8); }
    Halves alphas() const { return highTwice(greenAlpha); }  // in both halves
};

inline u32 colourWord(const gs::Vertex& v) { return v.r | v.g << 8 | v.b << 16 | u32(v.a) << 24; }

// A value that changes evenly over a primitive; a lane for each primitive.
struct Planes {
    Reals start, right, down;
};

// The Values of the primitives whose cells are queued.
struct Sources {
    Planes colour[4], texture[4];
    Reals x0, y0;  // from the tile's first pixel
    Words flatColour;
    bool gouraud;  // colours differ between the corners
    bool perspective;

    void setFirst(const Values& values, u32 flat, const Tile& tile) {
        for (int i = 0; i < 4; i++) {
            colour[i] = {all(values.colour[i]), all(values.colourRight[i]), all(values.colourDown[i])};
            texture[i] = {all(values.texture[i]), all(values.textureRight[i]), all(values.textureDown[i])};
        }
        x0 = all(values.x0 - f32(tile.x));
        y0 = all(values.y0 - f32(tile.y));
        flatColour = all(flat);
        gouraud = false;
        perspective = values.perspective;
    }
};

// A cell in which a primitive has pixels to draw.
struct Cell {
    u32 covered;  // a bit for each lane
    u16 number;
    u16 source;  // the primitive's lane

    const CellPlace& place() const { return cellPlaces[number]; }
};

// The values of a primitive at the pixels of a cell.
class CellValues {
public:
    CellValues(const Sources& sources, const Cell& cell)
        : first(reinterpret_cast<const f32*>(&sources)),
          own(first + cell.source),
          right(laneX() + cell.place().x - ownOf(sources.x0)),
          down(laneY() + cell.place().y - ownOf(sources.y0)) {}

    Reals of(const Planes& value) const {
        return (ownOf(value.start) + down * ownOf(value.down)) + right * ownOf(value.right);
    }

private:
    const f32 *first, *own;  // all values are found from one place, which takes the fewest instructions
    Reals right, down;

    Reals ownOf(const Reals& each) const { return all(own[reinterpret_cast<const f32*>(&each) - first]); }
};

// Cells of one paint that wait for their colours. This way even small primitives make long loops, whose
// rounds overlap in the processor.
struct CellQueue {
    static constexpr u32 round = 32;          // cells that go through the stages together
    static constexpr u32 enough = 4 * round;  // then the queue is drawn before another primitive adds its own

    u32 count = 0;
    Sources sources;
    Cell cells[enough + cellsOfTile];
    Words depths[enough + cellsOfTile];  // of the cells, when they are written late
};

// The depth of a pixel that may still fail the alpha test is written late, with its colour.
enum class DepthWrite { None, Early, Late };
inline DepthWrite depthWriteOf(const Paint& paint) {
    using enum DepthWrite;
    return !paint.depthWrite ? None : paint.alphaTest && !paint.failDepth ? Late : Early;
}

// Compares and writes depths, which have only some bits of their words.
template <Paint::Depth test>
struct DepthBuffer {
    Words limit;

    explicit DepthBuffer(const Paint& paint) : limit(all(paint.depthLimit)) {}

    Mask passing(Mask covered, Words depth, Words stored) const {
        if constexpr (test == Paint::Depth::Greater)
            return covered & above(depth, stored & limit);
        else if constexpr (test == Paint::Depth::GreaterEqual)
            return covered & ~above(stored & limit, depth);
        else
            return covered;
    }
    void write(Mask drawn, Words depth, Words& stored) const {
        stored = select(drawn, (stored & ~limit) | depth, stored);
    }
};

}  // namespace
}  // namespace platform::raster
