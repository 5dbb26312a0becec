#pragma once

#include <algorithm>
#include <vector>

#include "sample/gen/common/dice.h"
#include "sample/gen/scenery/land.h"

namespace corvanta::samplegen::park::build {

// A rectangle of the land's cells.
struct Parcel {
    int left, low, columns, rows;

    bool isWide() const { return columns > rows; }
};

// The land parted into fields, which are parcels with what grows on them.
template <class Field>
class Parcels {
public:
    // Sow makes a field of a parcel.
    template <class Sow>
    Parcels(Dice& dice, const Sow& sow) : owners(size_t(Land::columns) * Land::rows) {
        Part(dice, sow, {0, 0, Land::columns, Land::rows});
    }

    const std::vector<Field>& all() const { return fields; }
    const Field& at(int column, int row) const {
        return fields[owners[size_t(std::clamp(row, 0, Land::rows - 1) * Land::columns +
                                    std::clamp(column, 0, Land::columns - 1))]];
    }

private:
    // Cuts the longer side, again and again.
    template <class Sow>
    void Part(Dice& dice, const Sow& sow, Parcel parcel) {
        const auto [left, low, columns, rows] = parcel;
        const int longer = std::max(columns, rows);
        if (longer <= 5 + dice.below(5)) {
            for (int i = 0; i < columns * rows; i++)
                owners[size_t((low + i / columns) * Land::columns + left + i % columns)] = fields.size();
            fields.push_back(sow(parcel));
            return;
        }
        const int cut = std::clamp(int(f32(longer) * dice.between(0.3f, 0.7f)), 3, longer - 3);
        if (columns == longer) {
            Part(dice, sow, {left, low, cut, rows});
            Part(dice, sow, {left + cut, low, columns - cut, rows});
        } else {
            Part(dice, sow, {left, low, columns, cut});
            Part(dice, sow, {left, low + cut, columns, rows - cut});
        }
    }

    std::vector<Field> fields;
    std::vector<size_t> owners;  // each cell's field
};

}  // namespace corvanta::samplegen::park::build
