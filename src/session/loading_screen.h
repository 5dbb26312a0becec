#pragma once

#include "platform/types.h"

namespace corvanta {

// The scripts know these by their numbers; every other one stands for the current track.
enum class LoadingPicture : i32 { Track = -1, Legal, Presents, Online, Career, Main, Demo };

// The files in "Loading", by the index of the track.
inline constexpr const char* trackLoadingPictures[] = {
    "australia",   "sepang",   "bahrain", "san_marino", "spain",       "monaco",
    "nurburgring", "montreal", "usa",     "france",     "silverstone", "germany",
    "hungary",     "spa",      "monza",   "china",      "japan",       "brazil"};

// While the main thread loads, a thread of its own shows a picture with a ring that fills in `duration`
// milliseconds; with 0 it doesn't. Between these two calls nobody else may write packets or bind textures.
// A second start, and a stop without a start, do nothing.
void StartLoadingScreen(u32 duration, LoadingPicture picture);
void StopLoadingScreen();  // returns when it has faded in and out; the first two pictures take their five
                           // seconds

bool IsLoadingScreenShown();

}  // namespace corvanta
