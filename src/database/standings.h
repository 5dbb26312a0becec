#pragma once

#include <algorithm>
#include <span>

namespace corvanta {

// The points for a position in a race, counted from 0.
constexpr int PointsForPosition(int position) {
    constexpr int points[] = {10, 8, 6, 5, 4, 3, 2, 1};
    return position >= 0 && position < int(std::size(points)) ? points[position] : 0;
}

// Sorts by "is ahead of". Rows that are level keep their order, and nothing is allocated.
template <class Row, class Ahead>
void SortStandings(std::span<Row> rows, Ahead ahead) {
    for (auto row = rows.begin(); row != rows.end(); ++row)
        std::rotate(std::upper_bound(rows.begin(), row, *row, ahead), row, row + 1);
}

}  // namespace corvanta
