#include "hud/elements/circuit_map.h"

#include "core/maths/trigonometry.h"
#include "core/maths/units.h"
#include "database/track.h"
#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/packets/render_state.h"
#include "render/renderer.h"
#include "track/track_data.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

constexpr i32 mapHeight = 150;

// A point of the map's picture, which is as many units wide and high as the screen has pixels. Its middle is
// 0, 0.
struct MapPoint {
    f32 x = 0, y = 0;

    MapPoint turned(f32 angle) const {  // clockwise, as the screen shows it
        return angle == 0 ? *this
                          : MapPoint{x * cosf(angle) - y * sinf(angle), x * sinf(angle) + y * cosf(angle)};
    }
};

MapPoint mapPointOf(const CarModel& car, const Track& track) {
    const v4f place = car.RigidBody().position;
    const MapPoint point =
        MapPoint{place.x / track.mapScaleX, -place.z / track.mapScaleY}.turned(-track.mapRotation);
    return {point.x + f32(track.mapShiftX), point.y + f32(track.mapShiftY)};
}

f32 headingOfLineAt(const CarModel& car) {
    if (!g_TrackData)
        return 0;
    const TrackLine& line = *g_TrackData->racingLine;
    const v4f along = line.GetDelta(line.Wrap(car.logic->lineIndex), 1);
    return atan2f(along.x, along.z);
}

Rect rectOfCurrentView() {
    const Viewport* const view = RenderState::currentViewport;
    return view ? Rect{view->x, view->y, view->x + view->width, view->y + view->height}
                : Rect{0, 0, HUDScreenWidth(), HUDScreenHeight()};
}

void clipTo(Rect rect) {
    Renderer::SetScissor(rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
}

}  // namespace

struct HUDElementMap::MapView {
    struct Pixel {
        i32 x, y;
    };
    Pixel onScreen(MapPoint point) const {
        constexpr f32 farthest = 1500;  // pixels; a little farther out, drawing coordinates wrap round
        const MapPoint offset =
            MapPoint{(point.x - origin.x) * scale.x, (point.y - origin.y) * scale.y}.turned(turn);
        return {platform::truncToInt(std::clamp(offset.x * shape, -farthest, farthest) + centre.x),
                platform::truncToInt(std::clamp(offset.y, -farthest, farthest) + centre.y)};
    }

    MapPoint centre;  // pixels; where the origin is shown
    MapPoint origin, scale;
    f32 turn = 0;
    const f32 shape = ShapeOnDisplay();
};

HUDElementMap::HUDElementMap(const HUDViewer& player)
    : HUDElement(player),
      mode(modeFor(player)),
      track(*SceneContext::current->track),
      picture(mode == Mode::Dynamic ? track.mapLarge : track.mapSmall) {}

// Two players share one map, which can't turn for both.
HUDElementMap::Mode HUDElementMap::modeFor(const HUDViewer& player) {
    const Mode chosen = Mode(player.Options().circuitMap);
    return chosen == Mode::Dynamic && IsSplitScreen(player.kind) ? Mode::Static : chosen;
}

void HUDElementMap::layout(HUDLayoutRect& free) {
    panel = {HUDRightPanelX(), free.rightTop, HUDScreenWidth(), free.rightTop + mapHeight};
    free.rightTop += mapHeight + gap;
    split = free.split;
}

HUDElementMap::MapView HUDElementMap::viewAround(const CarModel& car) const {
    const MapPoint centre{f32((panel.left + panel.right) / 2), f32((panel.top + panel.bottom) / 2)};
    if (mode != Mode::Dynamic)
        return {centre, {}, {track.mapLargeSmallScaleX, track.mapLargeSmallScaleY}};

    constexpr f32 slow = 100, fast = 150, slowZoom = 1.5f;  // km/h; a fast car has the zoom 1
    const f32 pace =
        (std::clamp(car.dynamics->speed * kmhPerMetreASecond, slow, fast) - slow) / (fast - slow);
    const f32 zoom = slowZoom + (1 - slowZoom) * pace;
    return {centre, mapPointOf(car, track), {zoom, zoom}, track.mapRotation - headingOfLineAt(car)};
}

void HUDElementMap::draw(const CarModel& car) const {
    drawPanel(panel, HUDPanel);
    const Rect whole = rectOfCurrentView();
    const Rect clip{std::max(panel.left, whole.left), std::max(panel.top, whole.top),
                    std::min(panel.right, whole.right), std::min(panel.bottom, whole.bottom)};
    if (track.mapScaleX == 0 || track.mapScaleY == 0 || clip.left >= clip.right || clip.top >= clip.bottom)
        return;

    const MapView view = viewAround(car);
    clipTo(clip);
    drawCircuit(view);
    drawMarkers(view, car);
    clipTo(whole);
}

void HUDElementMap::drawCircuit(const MapView& view) const {
    Texture::Bind(picture);
    GsChunkWriter writer;
    writer.Set(gs::PRIM, texturedStrip);
    writer.Set(gs::RGBAQ, gs::rgbaq(HUDWhite));
    for (const i32 down : {0, 1})
        for (const i32 right : {0, 1}) {
            const auto [x, y] = view.onScreen(
                {(f32(right) - 0.5f) * f32(HUDScreenWidth()), (f32(down) - 0.5f) * f32(HUDScreenHeight())});
            writer.Set(gs::UV, gs::uv(gs::fixed4(right * picture->desc.width),
                                      gs::fixed4(down * picture->desc.height)));
            writer.Set(gs::XYZ2, screenVertex(x, y));
        }
}

void HUDElementMap::drawMarkers(const MapView& view, const CarModel& car) const {
    constexpr u32 red = rgba(255, 0, 0, 128), yellow = rgba(255, 255, 0, 128), green = rgba(0, 255, 0, 128),
                  blue = rgba(0, 0, 255, 128);
    const auto mark = [&](const CarModel* marked, u32 colour) {
        if (!marked || (marked->role == CarModelRole::Ghost && !marked->logic->solid))
            return;
        const auto [x, y] = view.onScreen(mapPointOf(*marked, track));
        const i32 half = WidthOnDisplay(8) / 2;
        drawSprite(marker, {x - half, y - 4, x + half, y + 4}, {0, 0, 8, 8}, colour);
    };

    const SceneContext& scene = *SceneContext::current;
    const i32 position = car.logic->racePosition;
    if (split) {
        mark(scene.views.size() > 1 ? scene.GetView(1).followedCar : nullptr, green);
    } else {
        if (position >= 2)
            mark(car.GetCarAhead(), yellow);
        if (const CarModel* const behind = car.GetCarBehind();
            behind && position < viewer.race->carCount - 1 && behind->logic->raceState != RaceState::Retired)
            mark(behind, green);
        if (position != 0)
            mark(scene.GetCar(viewer.race->leaderCar), blue);
    }
    mark(&car, red);
}

}  // namespace corvanta
