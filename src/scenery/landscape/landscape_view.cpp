#include "scenery/landscape/landscape_view.h"

#include <cmath>

#include "render/scene/camera.h"

namespace corvanta {

namespace {

// Metres at which things have faded away.
struct FarDistances {
    f32 detail[detailClasses];
    f32 crowd;
};
constexpr FarDistances ordinaryDistances{{1200, 450, 300, 150}, 450};
constexpr FarDistances reducedDistances{{250, 200, 150, 80}, 0};
constexpr f32 fadeMargin = 75;

constexpr int viewPlanes = 6;           // the first ones of a viewport
constexpr f32 leastMirroredHeight = 1;  // metres above the eye

}  // namespace

LandscapeView::LandscapeView(LandscapeFile& landscape, const Viewport& seenThrough, bool reducedRange)
    : viewport(seenThrough), eye(viewport.camera->transform.r3), file(landscape) {
    const FarDistances& far = reducedRange ? reducedDistances : ordinaryDistances;
    const f32 scale = reducedRange ? 1 : std::max(viewport.lodBias, 1.0f);
    const auto endingAt = [scale](f32 end) { return FadeRange((end - fadeMargin) * scale, end * scale); };
    std::ranges::transform(far.detail, fades, endingAt);
    crowdFade = endingAt(far.crowd);

    landscape.visibility.SelectRow(file.FindCell(eye));
    std::ranges::fill(LandscapePassState::current.flags, 0);
}

void LandscapeView::MarkGridOnly() const {
    for (size_t i = 0; i < file.pvsOnlyClusters; i++)
        if (file.visibility.Test(i))
            for (const ClusterMember& member : file.MembersOf(file.clusters[i]))
                LandscapePassState::current.flags[member.packet] =
                    LandscapePassState::crossing | LandscapePassState::fadeMask;
}

template <class Classify, class Accept>
void LandscapeView::Mark(const Classify& classify, const Accept& accept) const {
    for (size_t i = file.pvsOnlyClusters; i < file.clusters.size(); i++) {
        const Verdict verdict = file.visibility.Test(i) ? classify(file.clusters[i]) : Verdict::Outside;
        if (verdict == Verdict::Outside)
            continue;
        const u8 clipping = verdict == Verdict::Crossing ? LandscapePassState::crossing : 0;
        for (const ClusterMember& member : file.MembersOf(file.clusters[i])) {
            const v4f way = v4f{member.x, member.y, member.z} - eye;
            const f32 fade = fades[member.detail].At(dotXZ(way, way));
            if (fade > 0 && accept(way))
                LandscapePassState::current.flags[member.packet] =
                    clipping | u8(fade * LandscapePassState::fadeMask);
        }
    }
}

LandscapeView::Verdict LandscapeView::ClassifyInFrustum(const LandscapeCluster& cluster) const {
    Verdict verdict = Verdict::Inside;
    for (const FrustumPlane& plane : std::span(viewport.planes).first(viewPlanes)) {
        const f32 distance = dot(cluster.centre, {plane.a, plane.b, plane.c}) + plane.d;
        const f32 reach = dot(cluster.halfExtent, {std::abs(plane.a), std::abs(plane.b), std::abs(plane.c)});
        if (distance > reach)
            return Verdict::Outside;
        if (distance > -reach)
            verdict = Verdict::Crossing;
    }
    return verdict;
}

void LandscapeView::MarkInView() const {
    Mark([this](const LandscapeCluster& cluster) { return ClassifyInFrustum(cluster); },
         [](v4f) { return true; });
}

void LandscapeView::MarkForEnvMap() const {
    const auto againstEyeLevel = [this](const LandscapeCluster& cluster) {
        return cluster.centre.y + cluster.halfExtent.y < eye.y   ? Verdict::Outside
               : cluster.centre.y - cluster.halfExtent.y < eye.y ? Verdict::Crossing
                                                                 : Verdict::Inside;
    };
    const auto risesSteeply = [slope = file.envMapSlope](v4f way) {
        return way.y > leastMirroredHeight && slope * slope * dotXZ(way, way) < way.y * way.y;
    };
    Mark(againstEyeLevel, risesSteeply);
}

}  // namespace corvanta
