#include "sample/gen/people/key_poses.h"

#include <array>
#include <bit>
#include <stdexcept>

#include "sample/gen/common/tables.h"

namespace corvanta::samplegen::people {

namespace {

// The numbers of a struct that holds nothing else.
template <class T>
using NumbersOf = std::array<f32, sizeof(T) / sizeof(f32)>;

template <class T>
T readCell(const Row& row, const std::string& column, size_t count = NumbersOf<T>().size()) {
    const std::vector<f64> cell = row.numbers(column);
    if (cell.size() != count)
        row.fail(column + " needs " + std::to_string(count) + " numbers");
    NumbersOf<T> numbers{};
    std::ranges::copy(cell, numbers.begin());
    return std::bit_cast<T>(numbers);
}

Pose readPose(const Row& row) {
    Pose pose;
    pose.hips = readCell<v4f>(row, "hips", 3);
    pose.pelvis = readCell<Pose::Turn>(row, "pelvis");
    pose.chest = readCell<Pose::Turn>(row, "chest");
    pose.head = readCell<Pose::Turn>(row, "head");
    for (const Side side : {Left, Right}) {
        const std::string prefix = side == Left ? "left " : "right ";
        pose.arms[side] = readCell<Pose::Arm>(row, prefix + "arm");
        pose.feet[side] = readCell<Pose::Foot>(row, prefix + "foot");
    }
    return pose;
}

}  // namespace

Pose Pose::mirrored() const {
    const auto other = [](Turn turn) { return Turn{turn.pitch, -turn.yaw, -turn.roll}; };
    return {{-hips.x, hips.y, hips.z}, other(pelvis), other(chest), other(head), {arms[Right], arms[Left]},
            {feet[Right], feet[Left]}};
}

Pose blend(const Pose& from, const Pose& to, f32 share) {
    const auto between = [share]<class T>(const T& a, const T& b) {
        auto numbers = std::bit_cast<NumbersOf<T>>(a);
        for (size_t i = 0; i < numbers.size(); i++)
            numbers[i] += (std::bit_cast<NumbersOf<T>>(b)[i] - numbers[i]) * share;
        return std::bit_cast<T>(numbers);
    };
    return {between(from.hips, to.hips),
            between(from.pelvis, to.pelvis),
            between(from.chest, to.chest),
            between(from.head, to.head),
            {between(from.arms[Left], to.arms[Left]), between(from.arms[Right], to.arms[Right])},
            {between(from.feet[Left], to.feet[Left]), between(from.feet[Right], to.feet[Right])}};
}

PoseBook::PoseBook(const std::string& path) : file(path) {
    std::map<std::string, Table> tables = readTables(path);
    for (const Row& row : tables["poses"])
        if (!poses.emplace(row["pose"], readPose(row)).second)
            row.fail("there is such a pose already");

    for (const Row& row : tables["movements"]) {
        const std::vector<std::string> names = row.words("poses");
        const std::vector<f64> seconds = row.numbers("seconds");
        if (names.size() != seconds.size())
            row.fail("each pose needs its seconds");
        f32 time = 0;
        for (size_t i = 0; i < names.size(); i++) {
            if (!poses.contains(names[i]) || seconds[i] <= 0)
                row.fail(names[i] + " is no pose, or takes no time");
            time += f32(seconds[i]);
            movements[row["movement"]].push_back({time, poses[names[i]]});
        }
    }
}

const Pose& PoseBook::operator[](const std::string& pose) const {
    if (!poses.contains(pose))
        throw std::runtime_error(file + " has no pose \"" + pose + '"');
    return poses.at(pose);
}

const std::vector<KeyPose>& PoseBook::movement(const std::string& name) const {
    if (!movements.contains(name))
        throw std::runtime_error(file + " has no movement \"" + name + '"');
    return movements.at(name);
}

}  // namespace corvanta::samplegen::people
