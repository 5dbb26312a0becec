#pragma once

#include <memory>
#include <span>
#include <vector>

#include "core/maths/matrix.h"
#include "core/text/string.h"

namespace corvanta {

class ValueReader;

// A key as files hold it.
struct SplineKey {
    v4f position;
    f32 time = 0;  // the path's parameter there
    u32 unused[3] = {};
};
static_assert(sizeof(SplineKey) == 32);

// A uniform Catmull-Rom spline through its keys, with a parameter from 0 to its length in metres.
class SplinePath {
public:
    virtual ~SplinePath() = default;

    bool Read(ValueReader& file);  // reads and prepares the path; false when the file is damaged

    virtual v4f Evaluate(f32 t) const = 0;  // (0, 0, 0, 1) without keys
    v4f EvaluateInFrame(f32 t, const Matrix& frame) const {
        return local ? Evaluate(t) * frame : Evaluate(t);
    }

    HString key = noName;  // hash of the path's name
    f32 length = 0;
    bool local = false;  // its points are relative to a frame
    std::vector<SplineKey> keys;

protected:
    virtual void Prepare() = 0;
    v4f SegmentPoint(size_t segment, f32 u) const;  // u is 0 at that key and 1 at the next
};

// Reaches each key at the key's distance along the path, at a speed that changes in between.
class TimedSplinePath : public SplinePath {
public:
    v4f Evaluate(f32 t) const override;

private:
    void Prepare() override;
};

// Has an almost constant speed, from a table of points at equal distances.
class ArcLengthSplinePath : public SplinePath {
public:
    v4f Evaluate(f32 t) const override;

private:
    struct ArcSample {
        u16 segment;
        u16 fraction;  // of the segment, in 64,000ths
    };

    void Prepare() override;
    v4f PointOf(ArcSample sample) const;

    std::vector<ArcSample> samples;
};

// The paths of one file.
class SplinePathSet {
public:
    SplinePathSet() = default;
    explicit SplinePathSet(StringRef fileName) { Load(fileName); }

    void Load(StringRef fileName);  // replaces the paths; empty when the file is missing
    void Read(ValueReader& file);   // replaces the paths; of a damaged file, the complete ones are kept
    void Add(std::unique_ptr<SplinePath> path) { paths.push_back(std::move(path)); }
    void Clear() { paths.clear(); }

    const SplinePath* Find(HString pathKey) const;  // null when there is none
    bool Contains(HString pathKey) const { return Find(pathKey); }

    HString key = noName;  // hash of the set's name in its file

private:
    std::vector<std::unique_ptr<SplinePath>> paths;
};

// The path of this name in the first set that has one.
const SplinePath* FindSplinePath(std::span<const SplinePathSet> sets, HString key);

f32 finiteOrZero(f32 stored);
v4f finiteOrZero(v4f stored);

}  // namespace corvanta
