#pragma once

#include <array>
#include <deque>

#include "core/streams/wad.h"
#include "models/animation/anim_stream.h"
#include "render/scene/scene_object.h"
#include "scenery/set_pieces/ceremony_script.h"
#include "scenery/set_pieces/podium_head.h"

namespace corvanta {

struct Driver;
struct Team;

// Either may be null.
struct PodiumFinisher {
    const Team* team = nullptr;
    const Driver* driver = nullptr;
};

// The part of the director that the podium's figures need.
class PodiumStage {
public:
    virtual Matrix GetFrame() const = 0;  // that the figures stand in

protected:
    ~PodiumStage() = default;
};

// The first three, a member of the winner's team and a presenter, with bottles and trophies. One stream moves
// them all, and repeats.
class PodiumScene : public SceneObject {
public:
    PodiumScene(const PodiumStage& director, int variant,
                const std::array<PodiumFinisher, podium::places>& finishers);

    void Update(FrameContext*) override { UpdateNow(); }
    void Render(SceneView*) override;

    // The list has the five figures, then the props. Other indexes have no model.
    AnimatedModel* GetModel(int index);
    void SetActive(int index, bool active);  // inactive ones aren't drawn
    void UpdateNow();                        // afterwards all bones are where the stream has them

private:
    struct PodiumModel {
        AnimatedModel model;
        std::optional<PodiumHead> head;
        bool active = true;
    };

    PodiumModel& AddModel(StringRef skeleton, StringRef skin, StringRef track);
    PodiumModel& AddFigure(StringRef folder, StringRef skin);

    const PodiumStage& stage;
    const Wad archive{"Podium.wad", "Podium"};
    std::deque<PodiumModel> models;

public:
    AnimStream stream{1};  // destroyed before its models and its archive
};

}  // namespace corvanta
