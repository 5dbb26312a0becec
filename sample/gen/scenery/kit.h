#pragma once

#include "sample/gen/scenery/build/shapes.h"
#include "sample/gen/scenery/site.h"

namespace corvanta::samplegen::park {

// All that tables can put somewhere by its name: plants, strips that run along a line, and pieces that are
// built of shapes.
class Kit {
public:
    explicit Kit(Site& on);

    bool Knows(const std::string& name) const { return plants.contains(name) || pieces.contains(name); }
    bool IsStrip(const std::string& name) const;
    void Check(const Row& row, const std::string& name) const;  // throws if there is none

    // Places something on the land, or afloat on water. Nothing is placed where something stands already, and
    // no tree where a view must stay clear.
    void Place(const std::string& name, const Builder& where, Dice& dice, f32 scale = 1);
    bool Fits(const std::string& piece, const Builder& frame) const;  // on free and fairly level ground
    void Build(const std::string& piece, const Builder& frame, Dice& dice);  // there, without these checks
    // Builds the piece that a row names in this column, as a part of something larger: it claims no ground.
    // The variant chooses its colours and its banners.
    void Assemble(const Row& row, const char* column, const Builder& frame, Dice& dice, int variant);
    void Lay(const std::string& strip, v4f from, v4f to, f32 scale = 1);
    // A piece of a wood's edge between two places, each with its share of the picture's width and its height.
    struct EdgeEnd {
        v4f place;
        f32 u, scale;
    };
    void LayEdge(const std::string& strip, const EdgeEnd& from, const EdgeEnd& to);
    // The roof of a wood whose edge is this strip, over four places of the land.
    void LayCanopy(const std::string& strip, const std::array<v4f, 4>& places);

private:
    struct Plant {
        std::string form;
        Material look;
        Colours tints;
        f32 height;       // of a strip
        Material canopy;  // of the wood that it is the edge of
    };
    struct Shape {
        Row row;  // tells where it stands
        std::string kind = row["shape"];
        build::ShapeBuilder build = nullptr;
        const paint::Fitting* fitting = nullptr;
        Material look = Material::Paint;
        Colours colours = {};
        v4f at = {}, size = {}, to = {}, step = {};
        f32 turn = 0;
        int times = 1;
    };
    struct Piece {
        std::vector<Shape> shapes;
        v4f min{1e9f, 0, 1e9f}, max{-1e9f, 0, -1e9f};  // its footprint, and its height
        bool isMeasured = false;
    };

    bool HidesCars(const std::string& piece, const Builder& frame) const;  // from television cameras
    void AddAll(const Piece& piece, const Builder& frame, Dice& dice, int variant);
    void AddPieces(const Table& table);
    void Measure(Piece& piece);
    void Add(const Shape& shape, const Builder& frame, Dice& dice, int variant);
    void Grow(const Plant& plant, v4f foot, f32 scale, Dice& dice);

    Site& site;
    std::map<std::string, Plant> plants;
    std::map<std::string, Piece> pieces;
};

}  // namespace corvanta::samplegen::park
