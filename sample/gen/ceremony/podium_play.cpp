// The presenter fetches each trophy from the table and hands it over, the winner's first. Then he and the
// three drivers lift their trophies together, and he leaves. The drivers put their trophies down, take up the
// bottles and spray.

#include "sample/gen/ceremony/podium_play.h"

#include "render/scene/camera.h"
#include "sample/gen/ceremony/prizes.h"
#include "sample/gen/ceremony/stage.h"
#include "sample/gen/common/shaping.h"
#include "scenery/set_pieces/ceremony_script.h"

namespace corvanta::samplegen::ceremony {
namespace {

// `handed` is the second of the stream at which a trophy has two holders, and `carried` how long the
// presenter carries it. The shots of tables/shots.txt follow `handed`.
constexpr struct {
    f32 handed, carried;
} presentations[podium::trophies] = {{16, 6}, {28, 6.5f}, {38.5f, 4.5f}, {51.5f, 8}};
constexpr f32 allLift = 60;
constexpr f32 gesture = 0.9f;  // s from one pose to the next

constexpr f32 towardsPresenter = -32, towardsTrophy = -42, towardsBottle = 42;  // headings
constexpr f32 presenterDistance = 1.02f, laneZ = 1.25f;                         // m

v4f spotOf(int holder) {
    return holder < podium::places ? v4f{stage::steps[holder].x, stage::steps[holder].height, 0}
                                   : v4f{2.95f, 0, 0};
}
Matrix beside(int holder, f32 heading, f32 distance, f32 height) {
    return placed({0, height, distance}) * placed(spotOf(holder), turned(0, heading));
}
Matrix setDown(int holder, f32 heading, f32 height) { return beside(holder, heading, 0.42f, height); }
Matrix onTable(int trophy) {
    return placed({stage::table.x + 0.78f - 0.52f * f32(trophy), stage::table.height + prizeFoot,
                   stage::table.z + 0.1f});
}

// A prize upright between the fists, where the poses have them.
Place inBothHands(const Actor& actor, f32 heading = 0) {
    return [left = actor.inFist(Left), right = actor.inFist(Right), heading](f32 time) {
        const v4f from = left(time).r3, to = right(time).r3, across = unit(to - from);
        const v4f ahead = unit(cross(across, {0, 1, 0, 0}));
        return turned(0, heading) * placed((from + to) * 0.5f, {across, cross(ahead, across), ahead});
    };
}

// The fists stay turned as the poses have them. The width is negative for an actor who holds the prize from
// its front.
void holdOn(Actor& actor, const Place& prize, f32 halfWidth, f32 from, f32 until) {
    for (const Side side : {Left, Right}) {
        const Place grip = [=, fist = actor.inFist(side)](f32 time) {
            return placed(point({signOf(side) * halfWidth}) * prize(time), fist(time));
        };
        actor.reach({side, from, until, grip, 0.6f});
    }
}

class PodiumPlay {
public:
    PodiumPlay(Timeline& into, const PoseBook& book, int which)
        : timeline(into),
          poses(book),
          variant(which),
          timing(podium::TimingOf(which)),
          putDown(timing.sprayStart - 6.5f),
          pickUp(timing.sprayStart - 3) {}

    void stageAll() {
        Actor& presenter = enter(podium::presenter, presenting());
        for (int holder = 0; holder < podium::trophies; holder++) {
            Actor& actor = enter(holder, celebrating(holder));
            stageTrophy(holder, actor, presenter);
            if (holder < podium::places)
                stageBottle(holder, actor);
        }
    }

private:
    static constexpr f32 sprayOver = 93.2f;

    Actor& enter(int figure, const Acting& acting) {
        return timeline.addActor(std::string(podium::FigureTrack(figure)), {}, acting);
    }
    void addProp(const std::string& kind, int holder, Place place) {
        timeline.addProp(kind + std::to_string(holder + 1), Rig::OfOneBone(), std::move(place));
    }

    // Plays the movements in turn, as many as there is time for.
    void fill(Acting& acting, std::initializer_list<const char*> movements, int holder, f32 until) const {
        const f32 pace = 1 + 0.06f * f32((holder + variant) % 3);
        for (size_t i = 0;; i++) {
            const std::vector<KeyPose>& movement = poses.movement(movements.begin()[i % movements.size()]);
            const f32 from = acting.keys.back().time;
            if (from + movement.back().time / pace > until)
                return;
            acting.play(movement, from, pace, (size_t(holder + variant) + i / movements.size()) % 2);
        }
    }

    static void turn(Acting& acting, int holder, f32 heading, f32 from) {
        acting.go(from, {from + gesture, spotOf(holder), heading});
    }

    Acting celebrating(int holder) const {
        const f32 handed = presentations[holder].handed, lag = 0.25f * f32(holder);
        Acting acting(poses["stand"]);
        acting.path.push_back({0, spotOf(holder)});
        acting.take(poses["stand"], podium::start - 1 + lag, 0.5f);
        if (holder == 0)
            fill(acting, {"cheer", "wave"}, holder, handed - 1.5f);
        else if (holder < podium::places)
            fill(acting, {"wave", "rest", "applaud", "applaud", "look"}, holder, handed - 1.5f);
        else
            fill(acting, {"applaud", "rest", "applaud", "look"}, holder, handed - 1.5f);

        turn(acting, holder, towardsPresenter, handed - 2);
        acting.take(poses[holder < podium::places ? "receive" : "offer"], handed - 1.2f, gesture);
        acting.take(poses["carry"], handed + 0.3f, gesture);
        turn(acting, holder, 0, handed + 1);
        acting.play(poses.movement("raise"), handed + 1.6f);
        fill(acting, {"show", "admire", "show", "raise"}, holder, allLift);
        acting.play(poses.movement("raise"), allLift + lag);
        if (holder < podium::places)
            spraying(acting, holder);
        else
            fill(acting, {"show", "admire", "show", "raise"}, holder, podiumSeconds);
        return acting;
    }

    void spraying(Acting& acting, int holder) const {
        fill(acting, {"show"}, holder, putDown - 1.5f);
        for (const auto& [heading, time] :
             {std::pair(towardsTrophy, putDown), std::pair(towardsBottle, pickUp)}) {
            turn(acting, holder, heading, time - 2);
            acting.take(poses["stoop"], time - 1.2f, 1);
            acting.take(poses["carry"], time + 0.2f, 1);
        }

        // The winner sprays the crowd; the other two turn on him for a while.
        constexpr f32 aims[podium::places][4] = {{10, -28, 30, -8}, {20, -62, -55, 15}, {-20, 15, 62, -10}};
        for (int i = 0; i < 4; i++)
            turn(acting, holder, aims[holder][i], std::lerp(pickUp + 1.2f, sprayOver, f32(i) / 4));
        fill(acting, {"spray"}, holder, sprayOver);
        turn(acting, holder, 0, sprayOver);
        acting.take(poses["carry"], sprayOver, 0.7f);
        fill(acting, {"raise", "show"}, holder, timing.end - 2);
        acting.take(poses["aloft"], acting.keys.back().time + 0.2f * f32(holder), gesture);
    }

    // The presenter walks along the front of the steps; his headings stay between 90 and 270.
    static void walk(Acting& acting, f32 from, const Waypoint& to) {
        constexpr f32 turning = 0.9f, lead = 0.35f;  // s, m
        const v4f start = acting.path.back().position;
        const f32 way = to.position.x > start.x ? 1 : -1, heading = 180 - 90 * way;
        acting.go(from, {from + turning, {start.x + way * lead, 0, laneZ - 0.15f}, heading});
        acting.path.push_back({to.time - turning, {to.position.x - way * lead, 0, laneZ}, heading});
        acting.path.push_back(to);
    }

    Acting presenting() const {
        Acting acting(poses["stand"]);
        f32 free = 0;
        for (int trophy = 0; trophy < podium::trophies; trophy++) {
            const auto [handed, carried] = presentations[trophy];
            const f32 taken = handed - carried;
            const Waypoint atTable{
                taken - 0.5f, {onTable(trophy).r3.x, 0, onTable(trophy).r3.z + 0.48f}, 180};
            if (trophy == 0)
                acting.path.push_back(atTable);
            else
                walk(acting, free, atTable);
            acting.take(poses["fetch"], taken - gesture, gesture);
            acting.take(poses["carry"], taken + 0.1f, 0.6f);

            const v4f spot = beside(trophy, towardsPresenter, presenterDistance, 0).r3;
            walk(acting, taken + 0.5f, {handed - 1, {spot.x, 0, spot.z}, 180 + towardsPresenter});
            acting.take(poses["offer"], handed - 1.2f, gesture);
            acting.take(poses["stand"], handed + 0.3f, gesture);
            free = handed + 0.8f;
        }

        // The presenter goes round the table, where he applauds, and off behind the screen.
        const f32 aside = stage::table.x - stage::table.halfWidth - 0.5f, behind = stage::screen.z - 0.7f;
        const f32 gone = timing.presenterLeaves - 0.2f, leaves = gone - 5.5f;
        walk(acting, free, {allLift, {aside, 0, 0.7f}, 170});
        acting.path.push_back({allLift + gesture, {aside, 0, 0.7f}, 70});
        acting.take(poses["stand"], allLift, 0.3f);
        fill(acting, {"applaud"}, podium::presenter, leaves);
        acting.go(leaves, {leaves + gesture, {aside, 0, 0.2f}, 175});
        acting.path.push_back({gone - 2.8f, {aside + 0.6f, 0, stage::screen.z + 0.9f}, 175});
        acting.path.push_back({gone - 1.7f, {aside + 0.5f, 0, behind + 0.1f}, 230});
        acting.path.push_back({gone, {stage::screen.x, 0, behind}, 270});
        return acting;
    }

    void stageTrophy(int holder, Actor& actor, Actor& presenter) {
        const auto [handed, carried] = presentations[holder];
        const f32 taken = handed - carried, standsAt = variant == 2 ? standHeight : 0;
        const bool keepsIt = holder == podium::teamMember;
        const Place given = inBothHands(presenter, 180), held = inBothHands(actor);
        const Place between =
            fixedAt(beside(holder, towardsPresenter, presenterDistance / 2, 1.22f - 0.4f * spotOf(holder).y));
        std::vector<PlaceKey> keys{
            {taken, fixedAt(onTable(holder))}, {taken + 0.7f, given},    {handed - 1.2f, given},
            {handed - 0.3f, between},          {handed + 0.3f, between}, {handed + 1.2f, held}};
        if (!keepsIt)
            keys.insert(keys.end(),
                        {{putDown - 0.55f, held},
                         {putDown - 0.1f, fixedAt(setDown(holder, towardsTrophy, prizeFoot + standsAt))}});
        const Place trophy = moving(keys);
        holdOn(presenter, trophy, -trophyGrip, taken, handed + 0.1f);
        holdOn(actor, trophy, trophyGrip, handed - 0.2f, keepsIt ? podiumSeconds : putDown + 0.1f);
        addProp(variant == 2 ? "Plate" : "Cup", holder, trophy);
        if (variant == 2)
            addProp("Stand", holder,
                    fixedAt(keepsIt ? placed({0, -prizeFoot, 0}) * onTable(holder)
                                    : setDown(holder, towardsTrophy, 0)));
    }

    // The bottle is shaken from before the cork goes until it is empty.
    void stageBottle(int holder, Actor& actor) {
        const Place shaken = [held = inBothHands(actor), from = pickUp + 1.2f, holder](f32 time) {
            constexpr f32 tilt = 48, stroke = 0.03f, strokesPerSecond = 2.6f;  // degrees, m
            const f32 share =
                smoothStep(from, from + 1, time) * smoothStep(sprayOver + 0.7f, sprayOver, time);
            const f32 shake = std::sin(2 * pi * (strokesPerSecond + 0.2f * f32(holder)) * time);
            return placed({0, stroke * shake * share, 0}) * turned(tilt * share, 0) * held(time);
        };
        const Place bottle = moving(
            {{pickUp + 0.1f, fixedAt(setDown(holder, towardsBottle, prizeFoot))}, {pickUp + 0.55f, shaken}});
        holdOn(actor, bottle, bottleGrip, pickUp - 0.1f, podiumSeconds);
        addProp("Bottle", holder, carriedBy(bottle, RigidInverse(bottleInRoot(variant))));
    }

    Timeline& timeline;
    const PoseBook& poses;
    const int variant;
    const podium::Timing timing;
    const f32 putDown, pickUp;  // the trophies, and the bottles
};

}  // namespace

void stagePodium(Timeline& timeline, const PoseBook& poses, int variant) {
    PodiumPlay(timeline, poses, variant).stageAll();
}

}  // namespace corvanta::samplegen::ceremony
