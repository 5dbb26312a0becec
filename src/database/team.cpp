#include "database/team.h"

#include "core/streams/input.h"
#include "database/country.h"
#include "database/fixed_car_cameras.h"

namespace corvanta {

constinit Teams g_Teams;

Team::Team(StringRef recordName) : name(recordName) {
    String cameraFile, testdriverNames;
    ReadRecord(*this, "team", "Teams/", name,
               {
                   {"fullname", fullname},
                   {"type", type},
                   {"driver1", driver1},
                   {"driver2", driver2},
                   {"teamno", teamno},
                   {"country", country},
                   {"base", base},
                   {"engine", engine},
                   {"chassis", chassis},
                   {"firstgp", firstgp},
                   {"firstvictory", firstvictory},
                   {"drivertitles", drivertitles},
                   {"constructors", constructors},
                   {"racewins", racewins},
                   {"gpstarts", gpstarts},
                   {"totalpoints", totalpoints},
                   {"comment", comment},
                   {"resourceDir", resourceDir},
                   {"model", model},
                   {"carCameraSet", cameraFile},
                   {"wheel_vendor", wheel_vendor},
                   {"chassis_texture_name", chassis_texture_name},
                   {"shortCockpit", shortCockpit},
                   {"fridayTester", fridayTester},
                   {"testdrivers", testdriverNames},
               });
    if (type.empty())
        type = "current";
    testdrivers = split(testdriverNames, ',');
    if (resourceDir.empty())
        resourceDir = String("teams\\", name);
    Countries::AddCountry(country);

    if (!cameraFile.empty()) {
        ownCameras = std::make_unique<FixedCarCameras>();
        ownCameras->Load(cameraFile);
    }
    cameraSet = ownCameras ? ownCameras.get() : &FixedCarCameras::instance();
}

Team::~Team() = default;

String Team::getFilePath(StringRef file) const {
    const String own(resourceDir, "\\", file);
    return Input::open(own) ? own : String("Teams\\Generic\\", file);
}

Team* Teams::FindByDriver(HString driver) const {
    return at(indexWhere(
        [&](const Team& team) { return team.driver1.hash() == driver || team.driver2.hash() == driver; }));
}

int Teams::IndexOf(const Team* team) const {
    return indexWhere([&](const Team& candidate) { return &candidate == team; });
}

}  // namespace corvanta
