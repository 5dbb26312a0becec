#pragma once

#include <unordered_set>

#include "sample/gen/circuit/track_plan.h"
#include "sample/gen/common/dice.h"
#include "sample/gen/scenery/builder.h"
#include "sample/gen/scenery/land.h"
#include "sample/gen/scenery/light.h"

namespace corvanta::samplegen::park {

constexpr v4f sunDirection{0.55f, -1.2f, 0.45f, 0};  // in which it shines on the cars
enum class Side { Left = -1, Right = 1 };
constexpr f64 outwards(Side side) { return f64(side); }  // the sign of its offsets
inline Side sideOf(const Row& row) { return row["side"] == "left" ? Side::Left : Side::Right; }

// The building site: all that the builders of the scenery know, and the scene that they add to.
class Site {
public:
    static constexpr f64 apronWidth = 5;  // metres of level grass behind the barriers

    explicit Site(const std::string& circuitKey);

    const Table& table(const std::string& name) const { return tableOf(tables, name); }  // of the scenery
    // A row of one of the kit's tables of what stands at the start. Without a choice it is the first one.
    const Row& chosen(const std::string& building) const;

    // The ground mesh's rows, by which all that follows the road is cut.
    int rowCount() const { return rows; }
    f64 stationOf(int row) const { return row * circuit.line().length() / rows; }

    f64 barrier(Side side, f64 station) const;             // its offset
    f64 apronEnd(Side side, f64 station) const;            // its offset
    bool isWithin(const Row& stretch, f64 station) const;  // between its "from" and "to"

    v4f at(Spot spot, f64 height = 0) const { return spot.on(circuit, height); }
    Builder world() { return {scene, Matrix()}; }
    Builder alongRoad(Spot spot);                 // z is the cars' direction
    Builder facingRoad(Spot spot, f32 turn = 0);  // at the road's height
    Builder standingAt(v4f place);                // turned as by facingRoad, anywhere
    Builder onLand(const Builder& where);         // moved to the land's height

    bool isAfloat(v4f place) const;
    v4f surfaceUnder(v4f place) const;  // land or water

    // Nothing grows where something stands, and only low plants grow where a view must stay clear.
    void claim(v4f place, f32 radius);
    void claim(const Builder& frame, v4f min, v4f max);
    void keepInSight(v4f from, v4f to, f32 halfWidth) { addLine(inSight, from, to, halfWidth); }
    bool isFree(v4f place) const { return !claimed.contains(plotOf(place)); }
    // Whether television cameras see the cars over this place.
    bool isWatched(v4f place) const { return watched.contains(plotOf(place)); }
    bool isFreeForTree(v4f place) const { return isFree(place) && !inSight.contains(plotOf(place)); }

    // The shadow on the land of something this wide and high.
    enum class Outline { Round, Square };
    void castShadow(const Builder& frame, Outline outline, f32 width, f32 depth, f32 height);

    const Tables tables;  // of scenery.txt
    const Tables kit;     // what all circuits share
    const TrackPlan plan;
    const Circuit& circuit = plan.circuit;
    const Things& things = plan.things;
    const Light light;
    const Water water;
    const Land land;
    const Signs signs;
    Scene scene;

private:
    using Plots = std::unordered_set<u32>;

    static u32 plotOf(v4f place);
    static void addDisc(Plots& plots, v4f middle, f32 radius);
    static void addLine(Plots& plots, v4f from, v4f to, f32 halfWidth);
    void claimTrack();
    void clearCamerasViews();
    bool isOverTrack(v4f middle, v4f halfAcross, v4f halfAlong) const;

    const int rows;
    Plots track, claimed, inSight, watched;
};

}  // namespace corvanta::samplegen::park
