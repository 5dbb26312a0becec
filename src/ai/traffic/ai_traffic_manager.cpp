#include "ai/traffic/ai_traffic_manager.h"

namespace corvanta {
namespace {

bool overlapAlongTheLine(const AIDriver& x, const AIDriver& y) {
    if (!x.IsOnTrack() || !y.IsOnTrack())
        return false;
    return std::abs(x.DistanceTo(y)) < AIDriverTuning::frontOverhang;
}

bool leadsInTheRace(const CarLogic& x, const CarLogic& y) {
    if (x.IsOut() != y.IsOut())
        return y.IsOut();
    const f64 lead = x.RaceDistance() - y.RaceDistance();
    return lead != 0 ? lead > 0 : x.state.gridSlot < y.state.gridSlot;
}

bool isNearerToTheLine(const AIDriver& x, const AIDriver& y) {
    return std::abs(x.place.lateralOffset) < std::abs(y.place.lateralOffset);
}

bool leadsInTraffic(const AIDriver& x, const AIDriver& y) {
    return overlapAlongTheLine(x, y) ? isNearerToTheLine(x, y) : leadsInTheRace(x.car, y.car);
}

// The room between the driver and the nearer end of his band.
f32 bandMeasure(const AIDriver& driver) {
    const f32 lateral = driver.place.lateralOffset;
    return std::min(lateral - driver.work.band.negative, driver.work.band.positive - lateral);
}

// Whether x rather than y is the head of a group, for which the others make room: a player, or a driver who
// has no room himself.
bool headsTheGroup(const AIDriver& x, const AIDriver& y) {
    constexpr f32 littleRoom = 2;
    if (x.car.IsAutoDriven() != y.car.IsAutoDriven())
        return y.car.IsAutoDriven();
    if (!overlapAlongTheLine(x, y))
        return leadsInTheRace(x.car, y.car);
    if (x.IsRacing() != y.IsRacing())
        return x.IsRacing();
    const bool bothHaveRoom = std::min(bandMeasure(x), bandMeasure(y)) >= littleRoom;
    return x.IsRacing() && bothHaveRoom ? isNearerToTheLine(x, y) : bandMeasure(x) < bandMeasure(y);
}

// Whether the driver is slower than his plans allow, and isn't trying to go faster.
bool isHeldUp(const AIDriver& driver) {
    constexpr f32 ofPossibleSpeed = 0.97f, braking = 0.1f, halfThrottle = 0.5f;
    const f32 possible =
        std::min({driver.plan.targetSpeed, driver.traffic.followSpeedLimit, driver.plan.carsAheadLimit});
    const CarControlBlock& pedals = driver.car.GetControls();
    return !driver.IsQueueing() && driver.work.lineVelocity.z < ofPossibleSpeed * possible &&
           (pedals.Brake() > braking || pedals.Throttle() < halfThrottle);
}

}  // namespace

AITrafficManager::AITrafficManager(const RacingField& racingField) : field(racingField) {
    for (const int index : field.world.Order())
        if (AIDriver& driver = field.Drivers()[index]; driver.car.IsPresent())
            order.Add(&driver);
    order.Sort(leadsInTraffic);
    for (int rank = 0; rank < order.size(); rank++) {
        trafficRank[order[rank].car.Index()] = rank;
        if (order[rank].IsOnTrack())
            onTrack.Add(&order[rank]);
    }
}

void AITrafficManager::UpdateBlocks() {
    for (AIDriver* const driver : field.Drivers()) {
        AITrafficBlock& block = driver->traffic;
        block.alongside = block.inStoppingRange = block.nearAhead = block.neighbours = {};
        block.followSpeedLimit = driver->Skill().topSpeed;
        block.slotAssigned = block.slot = 0;
        block.slotLateral = driver->place.lateralOffset;
    }
    FindSets();
    for (AIDriver* const driver : onTrack)
        Follow(*driver);
    for (AIDriver* const driver : onTrack) {
        driver->traffic.CountHeldUp(isHeldUp(*driver));
        driver->traffic.impaired = driver->IsInTrouble();
        if (!driver->traffic.IsNobodyAlongside())
            AssignSlots(*driver);
    }
    if (field.tuning.arcade)
        SetSkillLevels();
}

// The line fraction counts twice in the front and the rear, which puts them about half a point off at most.
AITrafficManager::Window AITrafficManager::WindowOf(const AIDriver& driver) const {
    constexpr f32 farthest = 1000;
    const auto points = [=](f32 distance) {
        return int(std::clamp(platform::saturate(distance + 0.5f), -farthest, farthest));
    };
    const f32 fraction = driver.place.lineFraction, speed = driver.motion.forwardSpeed;
    return {.rear = points(2 * fraction - field.tuning.rearOverhang),
            .centre = points(fraction),
            .front = points(2 * fraction + field.tuning.frontOverhang),
            .stop = points(fraction) + points(speed * speed / (-2 * field.tuning.braking))};
}

void AITrafficManager::FindSets() {
    constexpr int nearRange = 60, passingRange = 150;  // points; passingRange applies under a yellow flag
    constexpr int neighbourRange = 35, longestBody = 10;
    std::array<Window, maxRaceCars> windows;
    std::array<int, maxRaceCars> indices;
    // apart, since the drivers still need the previous step's lists here
    std::array<TrafficSet, maxRaceCars> followLists;
    for (int i = 0; i < onTrack.size(); i++) {
        windows[i] = WindowOf(onTrack[i]);
        indices[i] = onTrack[i].place.nearestIndex;
    }

    for (int i = 0; i < onTrack.size(); i++) {
        AITrafficBlock& block = onTrack[i].traffic;
        const Window& own = windows[i];
        const bool isWarned = onTrack[i].IsUnderYellow();
        const int range = std::max(own.stop + longestBody, isWarned ? passingRange : nearRange);
        for (int k = 0; k < onTrack.size(); k++) {
            const int ahead = field.lines.racing.Distance(indices[i], indices[k]);
            if (ahead < -neighbourRange || ahead > range || k == i)
                continue;
            const auto liesUpTo = [&](int end) {
                const auto lies = [&](int part) { return ahead + part >= own.rear && ahead + part <= end; };
                return lies(windows[k].front) || lies(windows[k].rear) || lies(windows[k].centre);
            };
            const AIDriver& other = onTrack[k];
            const int index = other.car.Index();
            if (ahead <= neighbourRange)
                block.neighbours.Add(index);
            if (liesUpTo(own.front))
                block.alongside.Add(index);
            if (liesUpTo(own.stop))
                block.inStoppingRange.Add(index);
            if (ahead > 0 && ahead < nearRange)
                block.nearAhead.Add(index);

            // Under a yellow flag a driver passes only the obstruction.
            if (isWarned ? other.IsObstacle() && ahead <= passingRange
                         : (onTrack[i].HasToGetRound(other) || onTrack[i].WantsPast(other)) &&
                               (block.inStoppingRange | block.nearAhead).Has(index))
                followLists[onTrack[i].car.Index()].Add(index);
        }
    }
    for (AIDriver* const driver : field.Drivers())
        driver->traffic.followList = followLists[driver->car.Index()];
}

// Under a yellow flag a driver follows no slow car, not even one that queues for the obstruction, because two
// side by side would wait for each other. A lapped driver and the one who laps him would do the same, so a
// driver follows only cars that are really ahead of him.
void AITrafficManager::Follow(AIDriver& driver) const {
    AITrafficBlock& block = driver.traffic;
    for (const int index : block.inStoppingRange) {
        const AIDriver& other = field.Drivers()[index];
        const bool isObstruction = driver.IsUnderYellow() && other.car.conduct.slow;
        if (trafficRank[index] < trafficRank[driver.car.Index()] && !isObstruction &&
            driver.DistanceTo(other) > 0)
            block.followSpeedLimit = std::min(block.followSpeedLimit, driver.FollowSpeed(other));
    }
}

// Finds the head of the group that the driver and the cars beside him form. The others line up to its left
// and right.
void AITrafficManager::AssignSlots(AIDriver& driver) const {
    constexpr f32 slotWidth = AIDriverTuning::carWidth + 0.5f;
    DriverList group;
    for (const int index : driver.traffic.alongside)
        group.Add(&field.Drivers()[index]);
    group.Add(&driver);
    group.Sort(headsTheGroup);

    const AIDriver& head = group[0];
    int left = head.car.IsAutoDriven() ? head.traffic.slot : 0, right = left;
    for (int i = 1; i < group.size(); i++) {
        AITrafficBlock& block = group[i].traffic;
        const AITrafficBlock& before = group[i - 1].traffic;
        block.slot = group[i].place.lateralOffset < head.place.lateralOffset ? --left : ++right;
        block.slotLateral = before.slotLateral + f32(block.slot - before.slot) * slotWidth;
        block.slotAssigned = true;
    }
}

// The leaders get the highest levels. Drivers just ahead of the leading player wait for him, and those behind
// him push.
void AITrafficManager::SetSkillLevels() const {
    constexpr int lowest = AISkill::lowestLevel, highest = AISkill::highestLevel;
    const auto isPlayer = [](const AIDriver* driver) { return !driver->car.IsAutoDriven(); };
    const int player = int(std::ranges::find_if(order, isPlayer) - order.begin());
    for (int rank = 0; rank < order.size(); rank++) {
        const int behind = rank - player;
        int playerLevel = behind < 0 ? lowest - 1 - behind : highest + 1 - behind;
        if (player == order.size())
            playerLevel = lowest;
        else if (behind > 0 && isPlayer(&order[rank]))
            playerLevel = 0;
        order[rank].traffic.skillLevel =
            std::clamp(std::max(highest - rank / 2, playerLevel), lowest, highest);
    }
}

}  // namespace corvanta
