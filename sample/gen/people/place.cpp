#include "sample/gen/people/place.h"

namespace corvanta::samplegen::people {

Place fixedAt(const Matrix& where) {
    return [where](f32) { return where; };
}

Place carriedBy(Place carrier, const Matrix& offset) {
    return [carrier = std::move(carrier), offset](f32 time) { return offset * carrier(time); };
}

Place moving(std::vector<PlaceKey> keys) {
    return [keys = std::move(keys)](f32 time) {
        const KeySpan span(keys, time);
        return blend(span.from->place(time), span.to->place(time), span.eased);
    };
}

Matrix blend(const Matrix& from, const Matrix& to, f32 share) {
    const v4f turn = Quaternion::Slerp(Quaternion::FromMatrix(from), Quaternion::FromMatrix(to), share);
    return placed(from.r3 + (to.r3 - from.r3) * share,
                  Matrix::FromQuaternion({turn * (1 / std::sqrt(dot(turn, turn) + turn.w * turn.w))}));
}

}  // namespace corvanta::samplegen::people
