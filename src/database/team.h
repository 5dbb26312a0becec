#pragma once

#include <memory>

#include "database/record_collection.h"

namespace corvanta {

class FixedCarCameras;

struct Team : TypedRecord {
    explicit Team(StringRef recordName);
    ~Team();

    StringRef toString() const { return name; }
    String getFilePath(StringRef file) const;  // of the team's own file, or else of the generic one

    String name;
    String fullname;
    String country;           // name of its record
    String type = "current";  // or of another era
    String driver1, driver2;  // names of their records
    Strings testdrivers;
    i32 teamno = 0;        // gives the car numbers and the pit box
    i32 wheel_vendor = 0;  // tyre maker: 0 is A, 1 is B

    // Shown as they are written.
    String base;
    String engine;
    String chassis;
    String firstgp;
    String firstvictory;
    String drivertitles;
    String constructors;
    String racewins;
    String gpstarts;
    String totalpoints;
    String comment;

    String resourceDir;
    String model;  // of the car
    String chassis_texture_name;
    bool shortCockpit = false;
    bool fridayTester = false;
    const FixedCarCameras* cameraSet;  // its own, or the one that most teams share

private:
    std::unique_ptr<FixedCarCameras> ownCameras;
};

class Teams : public RecordCollection<Team> {
public:
    Team* FindByDriver(HString driver) const;  // driver: one of the two race drivers
    int IndexOf(const Team* team) const;       // -1 when it is none of these
};
extern Teams g_Teams;

}  // namespace corvanta
