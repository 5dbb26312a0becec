#pragma once

namespace corvanta::samplegen {

// Each command prints what went wrong and returns false, or throws. "made" is the folder of the files that
// the build has made.
bool world(char** arguments);       // made
bool cameras(char** arguments);     // made
bool track(char** arguments);       // circuit, made
bool plan(char** arguments);        // circuit, the picture's file
bool dynamics(char** arguments);    // made, with the files of world
bool car(char** arguments);         // "teams", "wheels" or "furniture", made
bool image(char** arguments);       // a set of pictures, made
bool hud(char** arguments);         // made
bool texts(char** arguments);       // made
bool scenery(char** arguments);     // circuit, made
bool skies(char** arguments);       // made
bool menu(char** arguments);        // "screens" or "pictures", made
bool showPeople(char** arguments);  // made
bool effects(char** arguments);     // made
bool cockpit(char** arguments);     // made
bool trackside(char** arguments);   // made
bool pitCrew(char** arguments);     // made
bool ceremonies(char** arguments);  // made
bool font(char** arguments);        // made
bool sound(char** arguments);       // made
bool music(char** arguments);       // output: raw 16-bit stereo at 44,100 Hz
bool movie(char** arguments);       // the file in which the intro is kept, made
bool sweep(char** arguments);       // made, the folder of the steps' marks, the disc's folder
bool loose(char** arguments);       // made, the disc's folder
bool pack(char** arguments);        // archive, made, output
bool check(char** arguments);       // manifest, made

}  // namespace corvanta::samplegen
