#pragma once

#include "platform/types.h"

namespace corvanta {

// Scripts use these numbers. Any other number stands for the current track.
enum class LoadingPicture : i32 { Track = -1, Legal, Presents, Online, Career, Main, Demo };

// The files in "Loading", by the index of the track.
inline constexpr const char* trackLoadingPictures[] = {
    "australia",   "sepang",   "bahrain", "san_marino", "spain",       "monaco",
    "nurburgring", "montreal", "usa",     "france",     "silverstone", "germany",
    "hungary",     "spa",      "monza",   "china",      "japan",       "brazil"};

// While the main thread loads, a separate thread shows a picture with a ring that fills in `duration`
// milliseconds; with 0 the ring stays empty. Between these two calls nobody else may write packets or bind
// textures. A second start, and a stop without a start, do nothing.
void StartLoadingScreen(u32 duration, LoadingPicture picture);
void StopLoadingScreen();  // returns when the picture has faded out; Legal and Presents last five seconds

bool IsLoadingScreenShown();

}  // namespace corvanta
