#pragma once

#include <vector>

#include "sample/gen/scenery/water.h"

namespace corvanta::samplegen::park {

// The rolling ground around the circuit: a lattice that is turned and gently bent, so that no field has a
// straight edge. Near the road it lies a little below it.
class Land {
public:
    static constexpr int columns = 150, rows = 150;  // of cells
    static constexpr f32 cellSide = 25;              // metres
    static constexpr f32 reach = 820;                // metres from the road at which it ends

    struct Node {
        v4f place;
        Spot nearest;    // its station, and its distance from the centre line: negative to the left
        bool isCleared;  // a level meadow
        Water::Shore shore = {};

        f32 distance() const { return f32(std::abs(nearest.offset)); }
    };

    struct Relief {
        f32 rolling = 46;  // metres from the deepest hollow to the highest hill that chance could make
        f32 rim = 24;      // by which the land rises towards its end, to hide it
    };

    Land(const Circuit& circuit, const Table& hills, const Table& clearings, const Water& water,
         Relief relief);

    const Node& node(int column, int row) const { return nodes[indexOf(column, row)]; }
    v4f normal(int column, int row) const;
    v4f at(f32 column, f32 row) const;  // between the nodes
    v4f under(v4f place) const;
    const Node& nodeNear(v4f place) const;

private:
    struct LatticePlace {
        f32 column, row;
    };

    static size_t indexOf(int column, int row);
    static v4f onMap(LatticePlace place);
    static LatticePlace inLattice(v4f place);
    void sinkUnder(const Circuit& circuit);

    std::vector<Node> nodes;
};

}  // namespace corvanta::samplegen::park
