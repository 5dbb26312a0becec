#pragma once

#include "sample/gen/track/track_record.h"

namespace corvanta::samplegen {

// The picture that stands while a track loads: its name, flag, outline and figures. And its card in the
// menus, which has only the sky and the outline.
void drawTrackPosters(const Event& event, const TrackPlan& plan, const std::string& made);

}  // namespace corvanta::samplegen
