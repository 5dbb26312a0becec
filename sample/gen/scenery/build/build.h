#pragma once

#include "sample/gen/scenery/site.h"

namespace corvanta::samplegen::park {
class Kit;
}

// The trades on the site. What grows comes last, and fills what the others have left free.
namespace corvanta::samplegen::park::build {

void ground(Site& site);  // between the barriers, and the aprons behind them
void markings(Site& site);
void barriers(Site& site);
void furniture(Site& site);
void stands(Site& site);
void landmarks(Site& site);
void village(Site& site);
void earthworks(Site& site);  // canals, dikes and tunnels
void countryside(Site& site);
void landcover(Site& site);  // instead of countryside(), if a table tells what the fields are
void horizon(Site& site);    // the air before the sky, and the land behind all others

// What every circuit has at its start, of the kinds that it has chosen.
void pits(Site& site, Kit& kit);
void gantry(Site& site, Kit& kit);

// Landmarks, in a frame that faces the road; those that span it look along it.
void podium(Site& site, const Builder& frame, Spot spot);
void footbridge(Site& site, const Builder& frame, Spot spot);
void stoneBridge(Site& site, const Builder& frame, Spot spot);
void chapel(Site& site, const Builder& frame, Spot spot);
void barn(Site& site, const Builder& frame, Spot spot);
void windmill(Site& site, const Builder& frame, Spot spot);
void beacon(Site& site, const Builder& frame, Spot spot);

// What several of them use.
void farm(Site& site, const Builder& frame, Dice& dice);
void flagPole(const Site& site, const Builder& foot, f32 height, size_t country);
void tree(Site& site, Material kind, v4f foot, f32 scale, Dice& dice, bool standsAlone = true);
void bush(Site& site, v4f foot, f32 height, Dice& dice);
void hedge(Site& site, v4f from, v4f to, f32 height, Material look = Material::Hedge, Colour tint = grey(1));

// Whether older tarmac meets newer between two stations.
bool haveJoint(const Site& site, f64 from, f64 to);

// Plants and strips of the tables. The form of a plant is "round", "tall", "pointed" or "bush"; that of a
// strip is "hedge", "card" or "wall".
void grow(Site& site, Material look, const std::string& form, Colour tint, v4f foot, f32 scale, Dice& dice);
void strip(Site& site, Material look, const std::string& form, Colour tint, v4f from, v4f to, f32 height);

// Things far from the road are only ever seen through much air.
Colour haze(const Site& site, v4f place);

}  // namespace corvanta::samplegen::park::build
