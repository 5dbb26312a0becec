#pragma once

#include <string>
#include <vector>

#include "sample/gen/common/tables.h"

// Which cars and tyres there are, what their files are called, and the two files that tell the game so.
namespace corvanta::samplegen {

// A team's car. Its three liveries are for driver 1, driver 2 and, as 0, for anybody else.
struct TeamCar {
    std::string key;
    Row team;      // of tables/world.txt
    int place;     // of the team in its list, from 0
    bool classic;  // of an earlier time, with a shape of its own

    std::string loadName() const { return "cars/" + key + '/' + key; }
    std::string livery(int driver) const {
        return "cars/" + key + "/livery" + std::to_string(driver) + ".mip";
    }
};
constexpr int liveriesOfCar = 3;
std::vector<TeamCar> teamCars();

constexpr const char* wheelSet = "cars/wheels/wheels";

// One look of the wheels, by the indices of CarMeshCatalogue. The wheels are modelled with the first.
struct Tyre {
    int maker = 0, compound = 0, blur = 0;

    std::string name() const;
    std::string tread() const;
    std::string sidewall() const;
    std::string rim() const;
};
std::vector<Tyre> allTyres();

// Blended over treads and the rain light.
constexpr const char *dirtFile = "sourceimages/dirt_effect.mip", *grassFile = "sourceimages/grass_effect.mip",
                     *blistersFile = "sourceimages/blisters_effect.mip",
                     *rainLightFile = "sourceimages/common_blight.mip";

void writeCatalogue(const std::string& made);

}  // namespace corvanta::samplegen
