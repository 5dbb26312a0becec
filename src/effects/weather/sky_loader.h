#pragma once

#include <array>
#include <atomic>
#include <vector>

#include "core/text/string.h"
#include "core/thread.h"
#include "render/textures/owned_texture.h"

namespace corvanta {

// The three pictures of one sky: front and back, left and right, top.
class SkyFiles {
public:
    static constexpr size_t pictures = 3;
    static constexpr int maxBytes = 66829;  // of each
    static constexpr int regions = 32;      // 4 and up are evenings, which have no weather
    static constexpr int weathers = 4;      // fair, cloudy, rain, storm

    static String Path(int region, int weather, size_t picture);

    SkyFiles();
    void Read(int region, int weather, size_t picture);  // on any thread
    OwnedTexture MakeTexture(size_t picture) const;      // null when its file was missing or too long

private:
    std::array<std::vector<char>, pictures> bytes;
};

// Reads a sky's files in the background.
class SkyLoader : private Thread {
public:
    SkyLoader();
    ~SkyLoader() override;  // a load in progress ends after the file that is being read

    void Load(int skyRegion, int skyWeather);  // only while it isn't busy
    bool IsBusy() const { return busy; }

    SkyFiles files;  // the loader's while it is busy

private:
    void Run() override;

    int region = 0, weather = 0;
    std::atomic<bool> busy = false, quit = false;
    const Semaphore wakeUp{Semaphore::Type::Signal};
};

}  // namespace corvanta
