#include "race/furniture.h"

#include "physics/parameters/dynamics_database.h"
#include "track/track_data.h"

namespace corvanta {
namespace {

constexpr int stretchPoints = 16;
constexpr f32 knockingReach = 1.5f;  // m

}  // namespace

Furniture::Furniture(const TrackData& track) {
    const DynamicsDatabase& database = DynamicsDatabase::instance();
    const TrackLine& line = *track.racingLine;
    const int stretchCount = (line.pointCount + stretchPoints - 1) / stretchPoints;
    piecesOfStretch.resize(stretchCount);

    for (int kind = 0; kind < int(breakableKinds.size()); ++kind) {
        const CollisionGeometry* const part = database.FindPartByName(String("furn_", breakableKinds[kind]));
        if (!part)
            continue;
        for (const PositionEntry& entry : track.trackside[kind]->entries) {
            FurniturePiece piece{entry.position, kind, part, database.GetBreakableHeight(kind)};
            int triangle = -1;
            putAboveGround(piece.position, piece.height, *g_SodMesh, triangle);

            const int stretch = line.FindNearestPoint(piece.position) / stretchPoints;
            for (const int beside : {stretchCount - 1, 0, 1})
                piecesOfStretch[(stretch + beside) % stretchCount].push_back(u32(pieces.size()));
            pieces.push_back(piece);
        }
    }
}

void Furniture::KnockOver(v4f carPosition, int linePoint) {
    for (const u32 index : piecesOfStretch[linePoint / stretchPoints]) {
        FurniturePiece& piece = pieces[index];
        const v4f way = piece.position - carPosition;
        if (dot(way, way) < knockingReach * knockingReach)
            piece.standing = false;
    }
}

void Furniture::StandUp() {
    for (FurniturePiece& piece : pieces)
        piece.standing = true;
}

}  // namespace corvanta
