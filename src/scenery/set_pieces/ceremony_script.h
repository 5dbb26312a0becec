#pragma once

#include <vector>

#include "core/maths/matrix.h"
#include "core/text/string.h"

// The names and times that the ceremonies share with their files.
namespace corvanta {

namespace grid_walk {

constexpr const char* streamFile = "Skins\\GridWalkTest\\Grid.stream";
constexpr const char* skeletonFile = "Skins\\GridWalk\\GridGirl\\Skeleton.skel";
constexpr const char* bodySkin = "Skins\\GridWalkTest\\GridGirl\\Tavia.skin";
constexpr const char* hairSkin = "Skins\\GridWalkTest\\GridGirl\\Tavia_Hair.skin";
constexpr const char* midSkin = "Skins\\GridWalkTest\\GridGirl\\TopLodTavia.skin";
constexpr const char* lowSkin = "Skins\\GridWalkTest\\GridGirl\\xTaviaLod.skin";

constexpr const char *torsoTexture = "torso", *armsTexture = "arms";

constexpr const char* boardFolder = "Skins\\GridWalk\\";
constexpr const char* eventBoard = "thinsign";  // has a picture for each track
inline String EventPicture(StringRef track) { return {boardFolder, "mip\\", track, ".mip"}; }
constexpr struct Kind {
    const char *track, *board;                                               // a prop
} kinds[] = {{"thin", "thinsign"}, {"mid", "midsign"}, {"fat", "fatsign"}};  // by turns along the grid
constexpr const Kind& KindOf(int person) { return kinds[size_t(person) % std::size(kinds)]; }

// There may be files for more people, who take turns too. Their skeletons and skins have the person's number
// after the names above, and their tracks the number of the round: each round has one person for each kind.
inline String FileOf(StringRef file, int person) {
    return person == 0 ? String(file)
                       : String(file.beforeLast("."), dec(person + 1), ".", file.afterLast("."));
}
inline String TrackOf(StringRef track, int person) {
    const int round = person / int(std::size(kinds));
    return round == 0 ? String(track) : String(track, dec(round + 1));
}

}  // namespace grid_walk

namespace podium {

constexpr int places = 3;
constexpr int teamMember = 3, presenter = 4, figures = 5;  // in the scene's list, after the three drivers
constexpr int firstBottle = figures;
constexpr int trophies = 4;  // one is for the winner's team

// Seconds of the stream.
constexpr f32 start = 8;
struct Timing {
    f32 presenterLeaves, sprayStart, end;
};
constexpr Timing TimingOf(int variant) {
    return variant == 2 ? Timing{75.35f, 80.1f, 108} : Timing{70, 77, 98.5f};
}
constexpr f32 sprayEnds[places] = {91, 91, 91.2f};

constexpr f32 bottleLength = 0.3f;  // m from its bone "root" to its mouth

constexpr const char* FolderOf(int variant) { return variant == 2 ? "Skins\\PodiumB\\" : "Skins\\PodiumA\\"; }

// Files in the variant's folder.
constexpr const char* streamFile = "Podium.stream";
constexpr const char* skeletonFile = "PodiumGuy\\Skeleton.skel";
constexpr const char* overallsSkin = "PodiumGuy\\overalls.skin";
constexpr const char* suitSkin = "PodiumGuy\\presentersuit.skin";

constexpr const char *torsoTexture = "harlowtorso", *armsTexture = "harlowarms", *legsTexture = "harlowlegs";

constexpr const char* capSkeleton = "Skins\\Podium\\CapKovo\\Skeleton.skel";
constexpr const char* capSkin = "Skins\\Podium\\CapKovo\\CapKovo.skin";
constexpr const char* capTexture = "Kovo_Cap_256";
constexpr const char* otherCapTextureFile = "Skins\\Podium\\mip\\Lumo_Cap_256.mip";
constexpr v4f capInHead{0, 0.01f, 0.015f, 1};

inline String FigureTrack(int index) { return {"Guy", dec(index + 1)}; }

// In the order of the scene's list.
inline std::vector<String> PropsOf(int variant) {
    std::vector<String> names;
    const auto add = [&names](StringRef kind, int count) {
        for (int number = 1; number <= count; number++)
            names.push_back({kind, dec(number)});
    };
    add("Bottle", places);
    add("Cup", variant == 1 ? trophies : 0);
    add("Plate", variant == 2 ? trophies : 0);
    add("Stand", variant == 2 ? trophies : 0);
    return names;
}

}  // namespace podium

// A prop's track, folder and skin all have the prop's name.
inline String PropSkeletonFile(StringRef folder, StringRef name) { return {folder, name, "\\skeleton.skel"}; }
inline String PropSkinFile(StringRef folder, StringRef name) {
    return {String(folder, name, "\\"), name, ".skin"};
}

}  // namespace corvanta
