#include "tests/physics/parameters/equal_databases.h"

#include <gtest/gtest.h>

#include <cstring>

#include "database/team.h"
#include "database/track.h"

namespace corvanta {
namespace {

template <class Record>
void expectSameBytes(const Record* a, const Record* b) {
    ASSERT_NE(a, nullptr);
    ASSERT_NE(b, nullptr);
    EXPECT_EQ(std::memcmp(a, b, sizeof(Record)), 0);
}

void expectSamePart(const DynamicsDatabase& a, const DynamicsDatabase& b, StringRef name) {
    SCOPED_TRACE(name.text);
    const CollisionGeometry *const partA = a.FindPartByName(name), *const partB = b.FindPartByName(name);
    ASSERT_NE(partA, nullptr);
    ASSERT_NE(partB, nullptr);
    EXPECT_EQ(partA->points, partB->points);
    EXPECT_EQ(partA->min, partB->min);
    EXPECT_EQ(partA->max, partB->max);
    EXPECT_EQ(a.GetPartName(partA), name.hash());
    EXPECT_EQ(b.GetPartName(partB), name.hash());
}

// The record that a copying look-up gives.
template <class Record, class Key>
void expectSameCopies(const DynamicsDatabase& a, const DynamicsDatabase& b,
                      bool (DynamicsDatabase::*get)(Record&, Key) const, Key key) {
    Record recordA, recordB;
    EXPECT_TRUE((a.*get)(recordA, key));
    EXPECT_TRUE((b.*get)(recordB, key));
    expectSameBytes(&recordA, &recordB);
}

void expectSameChassis(const DynamicsDatabase& a, const DynamicsDatabase& b, StringRef chassis) {
    SCOPED_TRACE(chassis.text);
    const HString key = chassis.hash();
    expectSameBytes(a.FindChassis(key), b.FindChassis(key));
    for (const char* const part : {"_chassis", "_frontwing", "_rearwing", "_nose"})
        expectSamePart(a, b, String(chassis, part));

    const CarGeometry *const geometryA = a.FindGeometry(key), *const geometryB = b.FindGeometry(key);
    ASSERT_TRUE(geometryA && geometryB);
    EXPECT_EQ(geometryA->frontWingCentre, geometryB->frontWingCentre);
    EXPECT_EQ(geometryA->noseCentre, geometryB->noseCentre);
    EXPECT_EQ(geometryA->rearWingCentre, geometryB->rearWingCentre);
    EXPECT_EQ(geometryA->halfExtents, geometryB->halfExtents);

    const WheelSet *const wheelsA = a.FindWheelSet(chassis), *const wheelsB = b.FindWheelSet(chassis);
    ASSERT_TRUE(wheelsA && wheelsB);
    EXPECT_EQ(wheelsA->geometry, geometryA);
    EXPECT_EQ(wheelsB->geometry, geometryB);
    EXPECT_EQ(a.GetPartName(wheelsA->frontWheel), b.GetPartName(wheelsB->frontWheel));
    EXPECT_EQ(a.GetPartName(wheelsA->rearWheel), b.GetPartName(wheelsB->rearWheel));
    EXPECT_EQ(std::memcmp(&wheelsA->boxes, &wheelsB->boxes, sizeof wheelsA->boxes), 0);
}

void expectSameTeam(const DynamicsDatabase& a, const DynamicsDatabase& b, StringRef team) {
    SCOPED_TRACE(team.text);
    const TeamModel* const model = a.FindTeamModel(team.hash());
    expectSameBytes(model, b.FindTeamModel(team.hash()));
    expectSameCopies(a, b, &DynamicsDatabase::GetEngine, StringRef(model->Engine));
    expectSameChassis(a, b, model->Chassis);
    for (const auto& track : g_Tracks)
        expectSameCopies(a, b, &DynamicsDatabase::GetGears, hashStrings(team, ".", track->toString()));
}

}  // namespace

void ExpectEqual(const DynamicsDatabase& a, const DynamicsDatabase& b) {
    for (const auto& team : g_Teams)
        expectSameTeam(a, b, team->toString());
    expectSameTeam(a, b, "arcade");

    for (const auto& track : g_Tracks) {
        SCOPED_TRACE(track->name.text);
        const HString key = track->name.hash();
        expectSameBytes(a.FindTrackModel(key), b.FindTrackModel(key));
        expectSameCopies(a, b, &DynamicsDatabase::GetAero, key);
        expectSameCopies(a, b, &DynamicsDatabase::GetSuspension, key);
        expectSameCopies(a, b, &DynamicsDatabase::GetSteering, key);
    }
    const HString arcade = StringRef("arcade").hash();
    expectSameBytes(a.FindTrackModel(arcade), b.FindTrackModel(arcade));
    expectSameCopies(a, b, &DynamicsDatabase::GetAero, arcade);

    for (int i = 0; i < 11; ++i)
        expectSameBytes(a.GetTyreCompoundByIndex(i), b.GetTyreCompoundByIndex(i));
    for (int i = 0; i < 5; ++i) {
        const BrakeModel *const brakeA = a.GetBrakeModelByIndex(i), *const brakeB = b.GetBrakeModelByIndex(i);
        expectSameBytes(brakeA, brakeB);
        EXPECT_EQ(a.GetBrakeModelName(brakeA), b.GetBrakeModelName(brakeB));
    }
    expectSamePart(a, b, "WheelF");
    expectSamePart(a, b, "WheelR");
    for (size_t i = 0; i < breakableKinds.size(); ++i) {
        expectSamePart(a, b, String("furn_", breakableKinds[i]));
        EXPECT_EQ(a.GetBreakableHeight(int(i)), b.GetBreakableHeight(int(i)));
    }
}

}  // namespace corvanta
