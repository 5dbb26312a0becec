#pragma once

#include <array>

#include "ui/captions/caption_group.h"
#include "ui/captions/caption_icons.h"

namespace corvanta {

// A table of lines of one kind, one under the other. Lines from number `secondColumn` are in a column beside
// the others.
template <class Line, size_t capacity, size_t secondColumn = capacity, i32 secondColumnX = 0>
class CaptionList : public CaptionGroup {
public:
    CaptionList() {
        for (size_t i = 0; i < capacity; i++) {
            const bool beside = i >= secondColumn;
            Add(lines[i], beside ? secondColumnX : 0,
                i32(beside ? i - secondColumn : i) * TVMetrics::cellHeight);
        }
    }

    // Shows `count` lines, or all if there are fewer, and calls `fill(line, index)` for each.
    template <class Fill>
    void FillLines(int count, Fill fill) {
        for (int i = 0; i < int(capacity); i++) {
            SetVisible(lines[size_t(i)], i < count);
            if (i < count)
                fill(lines[size_t(i)], i);
        }
    }

private:
    std::array<Line, capacity> lines;
};

}  // namespace corvanta
