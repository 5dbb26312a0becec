#include "scenery/pit_crew/crew_model.h"

#include "database/track.h"
#include "models/model_drawing.h"
#include "scenery/pit_crew/crew_script.h"
#include "track/track_data.h"

namespace corvanta {
namespace {

String crewFile(StringRef folder, StringRef name, StringRef extension) {
    return {String("Skins\\PitCrew\\", folder, "\\"), name, extension};
}

// The mechanics' own overalls or, where a team has none, its drivers'.
String overallsFile(StringRef teamFolder, StringRef name) {
    const String own(teamFolder, "\\Pitcrew\\", name);
    return Input::open(own) ? own : String(teamFolder, "\\Podium\\", name);
}

}  // namespace

bool CrewModel::PitsAreOnLeft() { return g_TrackData && !g_TrackData->track->pitsOnRight; }

void CrewModel::LoadCrewMember() {
    constexpr int focusBone = 2;
    LoadTool("pitguy", PitsAreOnLeft() ? "pitguySkin04Mirror" : "pitguyskin04");
    Load(crewFile("pitguy", "helmetGoggle", ".skin"));
    bounds.Set({-1, 0, -1}, {1, 2, 1});
    cullMatrixIndex = focusBone;
}

void CrewModel::LoadFrame(StringRef folder) { SetSkeleton(crewFile(folder, "skeleton", ".skel")); }

void CrewModel::LoadTool(StringRef folder, StringRef skin) {
    LoadFrame(folder);
    Load(crewFile(folder, skin, ".skin"));
}

void CrewModel::LoadAnimation(StringRef folder, StringRef name) {
    AddAnimation(crewFile(folder, name, ".anim"));
    PlayAnimation(0);
}

void CrewModel::Dress(StringRef teamFolder) {
    SwapTexture(crew_texture::arms, overallsFile(teamFolder, "Arms.mip"), true);
    SwapTexture(crew_texture::legs, overallsFile(teamFolder, "Legs.mip"), true);
    SwapTexture(crew_texture::torso, overallsFile(teamFolder, "Torso.mip"), true);
    for (const char* const helmet : crew_texture::helmets)
        SwapTexture(helmet, String(teamFolder, "\\Pitcrew\\Helmet.mip"), true);
}

void CrewModel::MirrorLettering(StringRef texture) {
    if (PitsAreOnLeft())
        SwapTexture(texture, crewFile("mip", "Lolly_PitMirror", ".mip"), true);
}

const Matrix& CrewModel::FirstBone() {
    EnsurePose();
    return matrices[matrices.size() > 1 ? 1 : 0];
}

void CrewModel::Draw() {
    const bool lacksAnimation = player.animation && player.animation->channels.empty();
    if ((skins.empty() && jointParts.empty()) || lacksAnimation)
        return;
    EnsurePose();
    if (const int verdict = IsVisible(); verdict >= 0)
        Model::DrawSkinnedSwitched(*this, verdict > 0);
}

}  // namespace corvanta
