#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/maths/vector.h"
#include "track/track_line.h"

namespace corvanta {

// A line along z whose points are 1 m apart.
TrackLine straightLine(int count);

// A ring that is driven to the right, with points 1 m apart at its radius.
class Ring {
public:
    explicit Ring(int count);

    v4f at(f32 index, f32 toTheRight = 0) const;
    TrackLine line(const char* name = "ring", f32 toTheRight = 0) const;

private:
    const int count;
    const f64 step, radius;
};

// A track of 400 m with all its files, under the path "small". The pits lie on the inside, from point 300
// over the finish line at 0 to 60.
class SmallTrack {
public:
    SmallTrack();

    // The part of an events file for one line. Each mark is a point and the text of its event.
    static std::string events(const char* line, const std::vector<std::pair<int, const char*>>& marks);

    std::map<std::string, std::vector<v4f>> curves;
    std::map<std::string, std::string> files;  // all but the file of the curves
    std::map<std::string, std::string> allFiles() const;
};

std::string curveFile(const std::map<std::string, std::vector<v4f>>& curves);

}  // namespace corvanta
