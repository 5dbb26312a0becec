#include "cameras/cinematic/funky_cams.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "cameras/cinematic/cinematic_director.h"
#include "core/maths/random_range.h"
#include "core/streams/stored_values.h"
#include "core/streams/stream_readers.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

constexpr f32 cutSeconds = 0.02f;  // a shot's first frame

}  // namespace

FunkyShot::FunkyShot(const FunkyCams& owner, ValueReader& file) : camera(owner) {
    constexpr i32 firstVersionWithFraming = 101;
    constexpr size_t smallestKey = 8;  // bytes
    const i32 version = file.get<i32>();
    name = readZString(file.stream).hash();
    if (file.get<i32>() > 0)
        eye = ReadAttachKey(camera.director, file);
    for (u32 left = file.count(smallestKey); left > 0 && !file.damaged; left--)
        targets.push_back(ReadAttachKey(camera.director, file));
    for (u32 left = file.count(smallestKey); left > 0 && !file.damaged; left--)
        times.push_back(ReadTimeKey(file));
    if (version >= firstVersionWithFraming) {
        atTrueDistance = file.get<i32>() != 0;
        widthAtStart = finiteOrZero(file.get<f32>());
        widthAtEnd = finiteOrZero(file.get<f32>());
    }
}

bool FunkyShot::IsEligible() const {
    return eye && !targets.empty() && !times.empty() && eye->IsValid(*this) &&
           std::ranges::all_of(times, [this](const RangeTime& key) { return key.IsActive(*this); }) &&
           std::ranges::all_of(targets, [this](const auto& key) { return key->IsValid(*this); });
}

bool FunkyShot::IsAbsolute() const { return std::ranges::any_of(times, &RangeTime::absolute); }
bool FunkyShot::IsCurrent() const { return camera.CurrentShot() == this; }

void FunkyShot::Apply(SceneView& view) const {
    const v4f from = eye->GetMatrix(*this).r3;
    v4f middle{};
    for (const auto& target : targets)
        middle += target->GetMatrix(*this).r3 * (1 / f32(targets.size()));

    const auto isApart = [from](v4f point) { return dot(point - from, point - from) >= 0.1f; };  // m squared
    if (isApart(targets.front()->GetMatrix(*this).r3) && isApart(middle))
        Aim(view, from, middle);
    view.outsideHelmet = 1;
    view.visorDirt = view.hudVisible = 0;
}

void FunkyShot::Aim(SceneView& view, v4f from, v4f at) const {
    constexpr f32 usualDistance = 20, levelling = 0.1f;  // m; share of the roll that is removed in each frame
    constexpr f32 narrowest = 0.001f, widest = 1.5f;     // radians, whatever a file asks for
    constexpr v4f vertical{0, 1, 0, 0};

    v4f way = at - from;
    way.w = 0;
    const f32 distance = length(way);
    const v4f up = camera.TimeInShot() < cutSeconds
                       ? vertical
                       : view.camera.transform.r1 * (1 - levelling) + vertical * levelling;
    Matrix transform = Matrix::FromDirections(platform::safeNormalise(way), up);
    transform.r3 = {from.x, from.y, from.z, 1};
    view.camera.SetLens(transform, SceneContext::current->options.widescreen, Camera::ordinaryFov);

    const f32 width = std::lerp(widthAtStart, widthAtEnd, Fraction());
    view.camera.SetFov(
        std::clamp(width * 0.5f / (atTrueDistance ? distance : usualDistance), narrowest, widest));
    view.lookAt = at;
    if (view.weather)
        view.weather->depthOfField.focus = distance;
}

void FunkyCams::Read(ValueReader& file) {
    constexpr size_t smallestShot = 17;  // bytes
    shots.clear();
    file.get<i32>();
    for (u32 left = file.count(smallestShot); left > 0 && !file.damaged; left--)
        if (FunkyShot shot(*this, file); !file.damaged)
            shots.push_back(std::move(shot));
}

bool FunkyCams::HasEligibleShot() const { return std::ranges::any_of(shots, &FunkyShot::IsEligible); }

// Shots that are bound to the present time go before the others. The last candidate is chosen nearly twice as
// often.
void FunkyCams::ChooseShot() {
    const bool isOneDue = std::ranges::any_of(
        shots, [](const FunkyShot& shot) { return shot.IsAbsolute() && shot.IsEligible(); });
    auto candidates = shots | std::views::filter([isOneDue](const FunkyShot& shot) {
                          return (!isOneDue || shot.IsAbsolute()) && shot.IsEligible();
                      });
    if (const int count = int(std::ranges::distance(candidates)); count > 0) {
        const int pick = std::min(count - 1, int(RandomRange(0, f32(count) + 0.99f)));
        current = size_t(&*std::next(candidates.begin(), pick) - shots.data());
        director.OnShotChosen();
    }
    shotStart = Time();
}

void FunkyCams::Update(SceneView& view) {
    constexpr f32 longestStep = 0.5f;            // s; beyond it the clock has leapt
    constexpr f32 nearClip = 1, farClip = 2000;  // m
    if (!CurrentShot())
        return;
    if (!targetCar)
        targetCar = view.followedCar;
    const f32 now = director.GetTime();
    const std::optional<f32> before = std::exchange(lastUpdate, now);
    if (!before)
        shotStart = now;
    if (!before || std::abs(now - *before) > longestStep)
        ChooseShot();

    const bool goesOn = CurrentShot()->IsEligible();
    if (!goesOn)
        ChooseShot();
    cut = TimeInShot() < cutSeconds;
    if (goesOn || CurrentShot()->IsEligible())
        CurrentShot()->Apply(view);
    if (!goesOn) {
        director.OnNoShot(view);
        view.reducedDetail = 0;
        return;
    }

    view.camera.SetClipRange(nearClip, farClip);
    if (view.weather) {
        DepthOfField& sharpness = view.weather->depthOfField;
        sharpness.enabled = 0;
        sharpness.spread = sharpness.focus * view.camera.fov * 0.1f + 2;
    }
}

}  // namespace corvanta
