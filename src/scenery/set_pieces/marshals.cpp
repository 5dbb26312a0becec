#include "scenery/set_pieces/marshals.h"

#include <algorithm>
#include <cstdlib>

#include "cars/car_model.h"
#include "platform/numbers.h"
#include "render/packets/object_packets.h"
#include "render/shaders/shader.h"
#include "render/textures/texture.h"
#include "track/track_data.h"
#include "view/scene_context.h"

namespace corvanta {

namespace {

// Walks from the racing line towards the post until the ground ends. The light there is the post's, and a
// post a little above that ground has a box.
void lookAtGround(MarshalPost& post, v4f start) {
    constexpr int mostSteps = 200;
    constexpr f32 stepShare = 0.05f, highestBox = 0.5f;  // m
    constexpr int fullLight = 255;
    const v4f end = post.transform.r3;
    int light = fullLight, triangle = -1;
    v4f point = start;
    for (int step = 0; step < mostSteps; step++) {
        point = start + (end - start) * (f32(step) * stepShare);
        if (v4f snapped = point; !g_SodMesh->SnapToGround(snapped, triangle))
            break;
        light = g_SodMesh->Shade(triangle);
    }
    post.brightness = 0.5f + 0.5f * f32(light) / (fullLight + 1);
    post.hasBox = point.y < end.y && end.y < point.y + highestBox;
}

MarshalPost postAt(v4f position, const TrackLine& line) {
    MarshalPost post;
    post.trackPoint = line.FindNearestPoint(position);
    const v4f onLine = line.points[size_t(post.trackPoint)];
    const v4f facing = platform::safeNormalise(v4f{onLine.x - position.x, 0, onLine.z - position.z, 0});
    post.transform = Matrix::FromDirections(facing, {0, 1, 0, 0});
    if (dot(line.GetDelta(post.trackPoint, -1), post.transform.r0) < 0)
        post.transform.r0 = -post.transform.r0;
    post.transform.r3 = {position.x, position.y, position.z, 1};
    lookAtGround(post, onLine);
    return post;
}

std::vector<MarshalPost> postsOf(const TrackData& track) {
    constexpr int farthestFromLine = 500;  // points
    if (!track.racingLine || track.racingLine->pointCount == 0)
        return {};
    const TrackLine& line = *track.racingLine;
    std::vector<MarshalPost> posts;
    for (const PositionEntry& entry : track.marshal->Given())
        posts.push_back(postAt(entry.position, line));

    const auto pointsFromLine = [&](const MarshalPost& post) {
        return std::abs(line.PointsBetween(post.trackPoint, track.finishPoint));
    };
    const auto nearest = std::ranges::min_element(posts, {}, pointsFromLine);
    if (nearest != posts.end() && pointsFromLine(*nearest) < farthestFromLine)
        nearest->startLine = true;
    return posts;
}

// A post looks after the cars that come towards it, and those that have just gone by.
bool isInStretchOf(const MarshalPost& post, const CarLogicState& car) {
    constexpr int before = 200, beyond = 20;  // points
    const TrackLine& line = *g_TrackData->racingLine;
    const int point = platform::truncToInt(car.lapFraction * f32(line.pointCount)) + g_TrackData->finishPoint;
    const int toEnd = line.Wrap(post.trackPoint + beyond - line.Wrap(point) + line.pointCount);
    return toEnd > 0 && toEnd < before + beyond;
}

}  // namespace

std::optional<FlagSignal> SignalForStatus(u32 carStatus) {
    constexpr struct {
        u32 shownFor, wavedFor;
        MarshalFlag flag;
    } byUrgency[] = {
        {CarStatus::Black, 0, MarshalFlag::Black},
        {CarStatus::AnyYellow, CarStatus::YellowWaved | CarStatus::YellowOnLine, MarshalFlag::Yellow},
        {CarStatus::AnyBlue, CarStatus::BlueWaved, MarshalFlag::Blue},
        {CarStatus::Green, 0, MarshalFlag::Green},
    };
    for (const auto& rule : byUrgency)
        if (carStatus & rule.shownFor)
            return FlagSignal{rule.flag, (carStatus & rule.wavedFor) != 0};
    return std::nullopt;
}

Marshals::Marshals() : SceneObject(RL_OrviksSkins, renders) {
    constexpr StringRef names[] = {"cheque", "yellow", "blue", "black", "green"};
    for (size_t i = 0; i < flagTextures.size(); i++)
        flagTextures[i] = SkinTexture(String("skins\\Marshal\\mip\\", names[i], "Flag.mip"), true);
    if (g_TrackData)
        posts = postsOf(*g_TrackData);
    figures[1].post = NextFreePost(figures[1]);
    Reset();
}

void Marshals::Reset() {
    chequered = false;
    for (MarshalFigure& figure : figures)
        if (!posts.empty())
            figure.MoveTo(figure.post, posts[size_t(figure.post)]);
}

void Marshals::Render(SceneView* view) {
    if (posts.empty())
        return;
    refreshIndex = (refreshIndex + 1) % figures.size();
    for (MarshalFigure& figure : figures) {
        if (!view->paused)
            Reassign(figure, *view);
        const MarshalPost& post = posts[size_t(figure.post)];
        if (!view->paused && figure.IsReadyForSignal())
            figure.Signal(SignalAt(post));
        const bool isDue = figure.needsPlacement || &figure == &figures[refreshIndex];
        if (isDue && figure.viewIndex == view->index)
            figure.Refresh(post, view->camera.transform.r3);
    }
    Draw();
}

void Marshals::Reassign(MarshalFigure& figure, const SceneView& view) {
    constexpr int mostMoves = 20, patience = 4;  // checks
    constexpr f32 reach = 200;                   // m
    for (int moves = 0; moves < mostMoves; moves++) {
        const v4f away = posts[size_t(figure.post)].transform.r3 - view.camera.transform.r3;
        if (dot(away, away) <= reach * reach && figure.IsInView()) {
            figure.awayCount = 0;
            figure.viewIndex = view.index;
            return;
        }
        figure.awayCount = std::min(figure.awayCount + 1, patience);
        if (figure.awayCount < patience)
            return;
        const int next = NextFreePost(figure);
        figure.MoveTo(next, posts[size_t(next)]);
    }
}

// Returns the marshal's own post when no other is free.
int Marshals::NextFreePost(const MarshalFigure& figure) const {
    const int count = int(posts.size());
    for (int step = 1; step < count; step++) {
        const int post = (figure.post + step) % count;
        if (std::ranges::count(figures, post, &MarshalFigure::post) == 0)
            return post;
    }
    return figure.post;
}

// Of several cars the last one counts. Those that have finished are greeted with any colour.
std::optional<FlagSignal> Marshals::SignalAt(const MarshalPost& post) {
    constexpr int colours = 4;
    const auto hasDriven = [this](const CarLogicState& car, int lapsShort) {
        return race->lapTotal > 0 && car.laps >= race->lapTotal - lapsShort;
    };
    std::optional<FlagSignal> call;
    for (const CarModel* car : SceneContext::current->cars) {
        const CarLogicState& logic = *car->logic;
        if (!isInStretchOf(post, logic))
            continue;
        if (const auto signal = SignalForStatus(logic.status))
            call = signal;
        chequered |= post.startLine && hasDriven(logic, 1);
        if (post.startLine && chequered)
            call = {MarshalFlag::Chequered, true};
        else if (!post.startLine && hasDriven(logic, 0))
            call = {MarshalFlag(int(MarshalFlag::Yellow) + platform::nextRandom() % colours), true};
    }
    return call;
}

void Marshals::Draw() {
    const auto isSeen = [](MarshalFigure& figure) {
        return figure.awayCount == 0 && !figure.needsPlacement && figure.IsInView();
    };
    for (MarshalFigure& figure : figures)
        if (isSeen(figure))
            figure.DrawBody(posts[size_t(figure.post)]);

    // The cloth's own shades reach only half of full light.
    Shader& shader = GetDefaultShader();
    Shader::Use(shader);
    SetObjectTransform(shader, default_mode::tinted, Matrix(), Shader::clipping, false);
    shader.SetColour({2, 2, 2, 1});
    for (MarshalFigure& figure : figures)
        if (const auto flag = figure.ShownFlag(); flag && isSeen(figure)) {
            Texture::Bind(flagTextures[size_t(*flag)]);
            figure.DrawCloth();
        }
    shader.SetColour({1, 1, 1, 1});
}

}  // namespace corvanta
