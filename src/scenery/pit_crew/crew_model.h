#pragma once

#include "models/skin/posed_model.h"

namespace corvanta {

// A member of the pit crew, one of his tools, or an invisible frame that carries a part of the car.
class CrewModel : public AnimatedModel {
public:
    explicit CrewModel(const char* streamTrack = nullptr) : track(streamTrack) {}

    static bool PitsAreOnLeft();  // then the whole crew is mirrored

    // Folders are those in "Skins\PitCrew"; files are named without their extension.
    void LoadCrewMember();
    void LoadFrame(StringRef folder);
    void LoadTool(StringRef folder, StringRef skin);
    void LoadAnimation(StringRef folder, StringRef name);  // the first one plays

    void Dress(StringRef teamFolder);         // all crew members at once
    void MirrorLettering(StringRef texture);  // where the crew is mirrored

    const Matrix& Root() const { return matrices[0]; }
    const Matrix& FirstBone();  // the root without a skeleton

    void Draw();  // as it is posed, when it is in view

    const char* const track;  // null: it plays animations of its own
};

}  // namespace corvanta
