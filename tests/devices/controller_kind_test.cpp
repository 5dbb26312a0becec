#include "devices/controller_kind.h"

#include <gtest/gtest.h>

namespace corvanta {
namespace {

TEST(ControllerKind, FollowsFromTheDevicesName) {
    const struct {
        const char* name;
        int kind;
    } cases[] = {
        {"Korvex 2", 0},        {"KORVEX 2", 0},
        {"GTForce", 1},         {"momo", 1},
        {"Momo 2", -1},         {"DrivingForce", 2},
        {"drivingforcepro", 2}, {"Digital Controller", -1},
        {"Korvex", -1},         {"", -1},
        {"A DrivingForce", -1}, {"Driving", -1},
    };
    for (const auto& [name, kind] : cases)
        EXPECT_EQ(controllerKind(name), kind) << name;
}

}  // namespace
}  // namespace corvanta
