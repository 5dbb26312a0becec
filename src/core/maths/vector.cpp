#include "core/maths/vector.h"

namespace corvanta {

v4f ParseVector(StringRef text, v4f whenEmpty) {
    if (text.startsWith('(') && text.endsWith(')')) {
        text = text.slice(1, text.length - 1);
        whenEmpty = {};
    }
    const int first = text.findChar(',');
    const int second = first < 0 ? -1 : text.findChar(',', first + 1);
    if (second < 0)
        return whenEmpty;

    const auto number = [text](int start, int end) { return text.slice(start, end).toFloat(0); };
    const int third = text.findChar(',', second + 1);
    const f32 x = number(0, first), y = number(first + 1, second);
    if (third < 0)
        return {x, y, number(second + 1, text.length), 0};
    return {x, y, number(second + 1, third), number(third + 1, text.length)};
}

}  // namespace corvanta
