#include "effects/weather/sky_loader.h"

#include "core/streams/memory_streams.h"

namespace corvanta {

String SkyFiles::Path(int region, int weather, size_t picture) {
    constexpr const char* regionFolders[] = {"america/", "asia/", "europe/", "mediterranean/"};
    constexpr const char* weatherFolders[weathers] = {"fair/", "cloudy/", "rain/", "storm/"};
    constexpr const char* names[pictures] = {"_fb_.pct", "_lr_.pct", "top.pct"};
    constexpr int firstEvening = std::size(regionFolders);
    if (region < firstEvening)
        return String("skys/", regionFolders[region], weatherFolders[weather], names[picture]);
    String number;
    number.setDec(region - firstEvening + 1, 2);
    return String("skys/sunset", number, "/", names[picture]);
}

SkyFiles::SkyFiles() {
    for (std::vector<char>& file : bytes)
        file.reserve(maxBytes);
}

void SkyFiles::Read(int region, int weather, size_t picture) {
    std::vector<char>& file = bytes[picture];
    file.clear();
    const std::unique_ptr<Input> stream = Input::open(Path(region, weather, picture));
    if (!stream || stream->remaining() > maxBytes)
        return;
    file.resize(size_t(stream->remaining()));
    file.resize(size_t(stream->read(file.data(), int(file.size()))));
}

OwnedTexture SkyFiles::MakeTexture(size_t picture) const {
    const std::vector<char>& file = bytes[picture];
    if (file.empty())
        return nullptr;
    InputMem stream(file.data(), int(file.size()));
    OwnedTexture texture(Renderer::textureManager->CreateFromResource(stream));
    if (texture) {
        texture->settings.wrap = 0;  // or the opposite edge would show along the box's seams
        texture->BuildRegisters();
    }
    return texture;
}

SkyLoader::SkyLoader() : Thread(Priority::Level0) {
    name = "sky loader";
    Start();
}

SkyLoader::~SkyLoader() {
    quit = true;
    SetPriority(Priority::Level4);
    wakeUp.Signal();
    Wait();
}

void SkyLoader::Load(int skyRegion, int skyWeather) {
    region = skyRegion;
    weather = skyWeather;
    busy = true;
    wakeUp.Signal();
}

void SkyLoader::Run() {
    while (!quit) {
        wakeUp.Wait();
        for (size_t picture = 0; picture < SkyFiles::pictures && !quit; picture++)
            files.Read(region, weather, picture);
        busy = false;
    }
}

}  // namespace corvanta
