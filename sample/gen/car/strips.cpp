#include "sample/gen/car/strips.h"

#include <algorithm>
#include <map>

namespace corvanta::samplegen {
namespace {

using Indices = std::array<int, 3>;

struct Strip {
    std::vector<int> vertices;
    std::vector<int> triangles;
};

class Stripper {
public:
    explicit Stripper(const std::vector<Triangle>& source) : used(source.size()) {
        std::map<std::array<f32, 9>, int> known;
        for (const Triangle& triangle : source) {
            Indices indices;
            for (int k = 0; k < 3; k++) {
                const Vertex& v = triangle[k];
                const std::array<f32, 9> key{v.position.x, v.position.y, v.position.z, v.normal.x, v.normal.y,
                                             v.normal.z,   v.s,          v.t,          v.light};
                const auto [place, isNew] = known.emplace(key, int(vertices.size()));
                if (isNew)
                    vertices.push_back(v);
                indices[k] = place->second;
            }
            for (int k = 0; k < 3; k++)
                byEdge[{indices[k], indices[(k + 1) % 3]}].push_back(int(triangles.size()));
            triangles.push_back(indices);
        }
    }

    // The longest strip of triangles that are still free; an empty one when there are none.
    Strip takeLongest(size_t maxVertices) {
        Strip longest;
        for (size_t i = 0; i < triangles.size(); i++)
            for (int turn = 0; turn < 3 && !used[i]; turn++) {
                Strip strip = follow(int(i), turn, maxVertices);
                if (strip.vertices.size() > longest.vertices.size())
                    longest = std::move(strip);
            }
        for (const int triangle : longest.triangles)
            used[triangle] = true;
        return longest;
    }

    std::vector<Vertex> vertices;

private:
    Strip follow(int first, int turn, size_t maxVertices) {
        const Indices& start = triangles[first];
        Strip strip{{start[turn], start[(turn + 1) % 3], start[(turn + 2) % 3]}, {first}};
        while (strip.vertices.size() < maxVertices) {
            const int a = strip.vertices[strip.vertices.size() - 2], b = strip.vertices.back();
            const int next = freeNeighbour(a, b, strip.triangles);
            if (next < 0)
                break;
            const Indices& corners = triangles[next];
            strip.triangles.push_back(next);
            strip.vertices.push_back(*std::find_if(corners.begin(), corners.end(),
                                                   [&](int corner) { return corner != a && corner != b; }));
        }
        return strip;
    }

    int freeNeighbour(int a, int b, const std::vector<int>& taken) const {
        for (const auto& edge : {std::pair(a, b), std::pair(b, a)})
            if (const auto found = byEdge.find(edge); found != byEdge.end())
                for (const int triangle : found->second)
                    if (!used[triangle] && std::find(taken.begin(), taken.end(), triangle) == taken.end())
                        return triangle;
        return -1;
    }

    std::vector<Indices> triangles;
    std::vector<bool> used;
    std::map<std::pair<int, int>, std::vector<int>> byEdge;
};

}  // namespace

std::vector<std::vector<Vertex>> makeStrips(const std::vector<Triangle>& triangles, size_t maxVertices) {
    Stripper stripper(triangles);
    std::vector<std::vector<Vertex>> strips;
    for (Strip strip = stripper.takeLongest(maxVertices); !strip.vertices.empty();
         strip = stripper.takeLongest(maxVertices)) {
        strips.emplace_back();
        for (const int vertex : strip.vertices)
            strips.back().push_back(stripper.vertices[vertex]);
    }
    return strips;
}

}  // namespace corvanta::samplegen
