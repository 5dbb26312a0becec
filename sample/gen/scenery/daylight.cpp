#include "sample/gen/scenery/daylight.h"

#include <algorithm>
#include <cmath>

#include "platform/numbers.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/scenery/shadows.h"

namespace corvanta::samplegen::park {
namespace {

constexpr f32 leastSky = 0.62f;  // share that is left in the deepest corner, by light thrown back
constexpr int skyDirections = 7;

// What lies level between the barriers.
bool isLitEvenly(const Look& look) {
    return look.list == LL_Opaque && look.record.kind != LandscapeDrawRecord::Screen;
}

class Daylight {
public:
    Daylight(const Scene& scene, const Light& light)
        : ofPlace(light), sun(scene, light.towardsSun, Shadows::Casters::All) {
        for (int i = 0; i < skyDirections; i++) {
            const f32 angle = 0.3f + 2 * pi * f32(i) / skyDirections;
            sky.emplace_back(scene, v4f{std::cos(angle), i % 2 ? 0.7f : 1.6f, std::sin(angle)},
                             Shadows::Casters::Solids);
        }
    }

    f32 SunAt(v4f place) const { return sun.lightAt(place); }

    // The share that a surface sees of the sky in front of it.
    f32 OpennessAt(v4f place, v4f normal) const {
        f32 seen = 0, all = 0;
        for (const Shadows& part : sky)
            if (const f32 weight = dot(part.direction, normal); weight > 0) {
                seen += weight * part.lightAt(place);
                all += weight;
            }
        return all > 0 ? seen / all : 0.5f;
    }

    Colour At(const Face& face, const Corner& corner) const {
        if (face.lighting == Lighting::None) {
            const v4f level = ofPlace.OnLevelGround();
            return {level.x, level.y, level.z};
        }
        f32 facing = dot(corner.normal, sun.direction) / sun.direction.y, openness = 1;
        if (face.lighting == Lighting::Foliage) {
            facing = 0.75f + 0.75f * facing;  // leaves pass light on
        } else if (face.lighting == Lighting::Solid) {
            // A little inside the face and in front of it, or its neighbours would shade it.
            const v4f inwards = face.middle() - corner.place;
            const v4f spot = corner.place + inwards * 0.12f + corner.normal * 0.3f;
            facing *= facing > 0 ? 0.95f * (SunAt(spot) + SunAt(spot + inwards * 0.4f)) / 2 : 0;
            openness = OpennessAt(spot, corner.normal);
        }
        const f32 upright = face.lighting == Lighting::Solid ? std::min(1 - corner.normal.y, 1.0f) : 0;
        const v4f light = (ofPlace.sky + ofPlace.ground * upright) * std::lerp(leastSky, 1.0f, openness) +
                          ofPlace.sun * std::max(facing, 0.0f);
        return {light.x, light.y, light.z};
    }

private:
    const Light& ofPlace;
    Shadows sun;
    std::vector<Shadows> sky;
};

// The shadows on one stretch of the track: a picture with stations down it and offsets across.
class ShadowMap {
public:
    static constexpr int maps = 40;

    ShadowMap(const Site& on, int number)
        : site(on), length(site.circuit.line().length() / maps), from(number * length) {}

    Picture Paint(const Daylight& daylight) const {
        constexpr Colour shadow = rgb(0x060C18);
        const f32 sunShare = site.light.sun.y / site.light.OnLevelGround().y;
        Picture picture(columns, rows, withAlpha(shadow, 0));
        for (int row = 0; row < rows; row++) {
            const f64 station = StationAt(row + 0.5);
            const v4f middle = site.at({station, 0}, 0.1), right = site.at({station, 1}, 0.1) - middle;
            const v4f along = cross(right, upwards) * f32(length / rows);
            const auto [first, end] = ColumnsAt(station);
            for (int column = std::max(first - 2, 0); column < std::min(end + 2, columns); column++) {
                const v4f place = middle + right * f32(OffsetAt(column + 0.5)),
                          across = right * f32(width / columns);
                f32 sunlit = 0;
                for (const Point part :
                     {Point{-0.15f, -0.45f}, {0.45f, -0.15f}, {0.15f, 0.45f}, {-0.45f, 0.15f}})
                    sunlit += daylight.SunAt(place + across * part.x + along * part.y) / 4;
                const f32 covered = 1 - daylight.OpennessAt(place, upwards);
                picture.at(column, row).a = sunShare * (1 - sunlit) + 0.17f * covered * covered;
            }
        }
        return picture;
    }

    // Overlays only where there is some shadow.
    void Lay(Scene& scene, Material material) const {
        constexpr int rowsOfFace = 8, columnsOfFace = 16;
        for (int row = margin; row < rows - margin; row += rowsOfFace) {
            const auto [first, end] = ColumnsAt(StationAt(row + rowsOfFace / 2));
            for (int column = first; column < end; column += columnsOfFace) {
                const auto isLit = [&](int x) {
                    return !HasShadow(scene.look(material).picture, x, row, row + rowsOfFace);
                };
                int left = column, right = std::min(column + columnsOfFace, end);
                while (left < right && isLit(left))
                    left++;
                while (left < right && isLit(right - 1))
                    right--;
                if (left < right)
                    scene.add(material, Lighting::None,
                              {CornerAt(left, row), CornerAt(right, row), CornerAt(left, row + rowsOfFace),
                               CornerAt(right, row + rowsOfFace)});
            }
        }
    }

private:
    static constexpr int columns = 128, rows = 256;
    static constexpr int margin = 8;                 // rows at both ends that show the neighbours' stretches
    static constexpr f64 leftEnd = -35, width = 75;  // metres
    static constexpr f64 lift = 0.06;                // over the kerbs too

    f64 StationAt(f64 row) const { return from + (row - margin) * length / (rows - 2 * margin); }
    static f64 OffsetAt(f64 column) { return leftEnd + column * width / columns; }

    std::pair<int, int> ColumnsAt(f64 station) const {
        const auto column = [&](Side side) {
            return std::clamp(int((site.apronEnd(side, station) - leftEnd) / width * columns), 0, columns);
        };
        return {column(Side::Left), column(Side::Right)};
    }

    // Looks in the column and beside it, since texels blend with their neighbours.
    static bool HasShadow(const Picture& picture, int column, int firstRow, int endRow) {
        constexpr f32 faintest = 0.035f;
        for (int y = firstRow - 1; y <= endRow; y++)
            for (int x = std::max(column - 1, 0); x <= std::min(column + 1, columns - 1); x++)
                if (picture.at(x, y).a > faintest)
                    return true;
        return false;
    }

    Corner CornerAt(int column, int row) const {
        return {site.at({StationAt(row), OffsetAt(column)}, lift), {f32(column) / columns, f32(row) / rows}};
    }

    const Site& site;
    const f64 length, from;
};

}  // namespace

void bakeDaylight(Site& site) {
    Scene& scene = site.scene;
    scene.paintLooks();
    std::vector<Look> maps(
        ShadowMap::maps,
        Look{LL_SecondOverlay, 2, {1, 1}, 70, {.flags = LandscapeDrawRecord::castShadow}, true});
    {
        const Daylight daylight(scene, site.light);
        sideBySide(maps.size(), [&](size_t i) { maps[i].picture = ShadowMap(site, int(i)).Paint(daylight); });
        sideBySide(scene.faces.size(), [&](size_t i) {
            Face& face = scene.faces[i];
            if (face.lighting != Lighting::None || isLitEvenly(scene.look(face.material)))
                for (Corner& corner : face.corners)
                    corner.tint = corner.tint * daylight.At(face, corner);
        });
    }
    for (size_t i = 0; i < maps.size(); i++) {
        scene.looks.push_back(std::move(maps[i]));
        ShadowMap(site, int(i)).Lay(scene, Material(scene.looks.size() - 1));
    }
}

}  // namespace corvanta::samplegen::park
