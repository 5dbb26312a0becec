#pragma once

#include "hud/hud_element.h"

namespace corvanta {

struct Track;

// A map with the viewed car and its rivals: of the whole circuit, or of the part around the car, turned so
// that the car drives upwards. It is the kind that the player had chosen when the race began.
class HUDElementMap : public HUDElement {
public:
    explicit HUDElementMap(const HUDViewer& player);

    void layout(HUDLayoutRect& free) override;
    bool isWanted(const HUDOptions&) const override { return mode != Mode::None; }
    void draw(const CarModel& car) const override;

private:
    enum class Mode { None, Static, Dynamic };  // as in HUDOptions
    struct MapView;

    static Mode modeFor(const HUDViewer& player);
    MapView viewAround(const CarModel& car) const;
    void drawCircuit(const MapView& view) const;
    void drawMarkers(const MapView& view, const CarModel& car) const;

    const Mode mode;
    const Track& track;
    const SharedImage picture;
    const SharedImage marker = image("MapIndicator");
    Rect panel{};
    bool split = false;
};

}  // namespace corvanta
