#include "session/loading_screen.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <memory>
#include <numbers>
#include <utility>

#include "core/thread.h"
#include "core/time.h"
#include "database/game_config.h"
#include "platform/system.h"
#include "render/display.h"
#include "render/packets/gs_write_block.h"
#include "render/renderer.h"
#include "render/textures/texture_manager.h"
#include "ui/draw/font.h"

namespace corvanta {
namespace {

constexpr int pictureSize = 512;  // pixels
constexpr int fullProgress = 100;
constexpr int opaqueFade = 255, fadeStep = 5;  // alpha; at 128 and above the picture is covered
constexpr f32 halfTurn = std::numbers::pi_v<f32>;

// Pixels from the middle of the screen.
struct ScreenPlace {
    f32 x, y;
};

bool isTrackPicture(LoadingPicture picture) {
    return picture < LoadingPicture::Legal || picture > LoadingPicture::Demo;
}

// Title pictures have no ring and can't be cut short.
bool isTitlePicture(LoadingPicture picture) {
    return picture == LoadingPicture::Legal || picture == LoadingPicture::Presents;
}

// Null when there is none.
const char* pictureName(LoadingPicture picture, const GameConfig* game) {
    if (isTrackPicture(picture)) {
        const u32 track = game ? u32(game->getTrackIndex()) : 0;
        return track < std::size(trackLoadingPictures) ? trackLoadingPictures[track] : nullptr;
    }
    constexpr const char* general[] = {"legal", "presents", "online", "career", "main"};
    if (picture != LoadingPicture::Demo)
        return general[int(picture)];
    constexpr const char* demos[] = {"demo", "demoge", "demofr", "demoit", "demosp"};
    const u32 language = game ? u32(game->options.language) : u32(English);
    return demos[language < std::size(demos) ? language : u32(English)];
}

Language launcherLanguage() {
    switch (platform::system::launcherArguments().language) {
        case 1:
            return French;
        case 2:
            return German;
        case 3:
            return Spanish;
        case 4:
            return Italian;
        case 10:
            return Finnish;
        default:
            return English;
    }
}

f32 shape = 1;  // share of its width that the picture keeps, because a wide display stretches it

void putVertex(GS_WriteBlock& block, ScreenPlace place) {
    constexpr f32 middle = 2048;
    block.XYZ(u32((middle + place.x * shape) * 16), u32((middle + place.y) * 16), 0);
}

// The picture's square, blended by the alpha of the colour and, if it is textured, of the texture.
void drawSquare(GS_WriteBlock& block, u32 abgr, bool textured) {
    constexpr f32 half = pictureSize / 2;
    block.Set(gs::PRIM, gs::prim(gs::sprite, false, textured, false, true, false, true, 0));
    block.Set(gs::RGBAQ, gs::rgbaq(abgr));
    block.UV(0, 0);
    putVertex(block, {-half, -half});
    block.UV(gs::fixed4(pictureSize), gs::fixed4(pictureSize));
    putVertex(block, {half, half});
}

// A band between two ellipses that spins about its upright axis and fills clockwise from the top.
class ProgressRing {
public:
    explicit ProgressRing(LoadingPicture picture)
        : centre(isTrackPicture(picture)           ? ScreenPlace{152, 129}
                 : picture == LoadingPicture::Demo ? ScreenPlace{206, 163}
                                                   : ScreenPlace{0, 135}) {}

    void Spin() {
        constexpr f32 spinStep = 0.02f;  // radians a frame
        angle += spinStep;
        if (angle >= halfTurn)
            angle -= 2 * halfTurn;
    }

    void Draw(GS_WriteBlock& block, int progress) const {
        DrawBand(block, progress);
        block.PRIM_Line(false, false, false, false, false, false, 0);
        block.Set(gs::RGBAQ, gs::rgbaq(0xFFFFFFFF));
        for (const ScreenPlace radii : {outer, inner})
            for (int step = -halfSteps; step <= halfSteps; step++) {
                putVertex(block, PointAt(step, radii));
                putVertex(block, PointAt(step + 1, radii));
            }
    }

private:
    static constexpr int halfSteps = 128;                       // of a turn
    static constexpr ScreenPlace inner{15, 20}, outer{24, 32};  // radii

    // The filled part, from red to yellow.
    void DrawBand(GS_WriteBlock& block, int progress) const {
        block.Set(gs::PRIM, gs::prim(gs::triangleStrip, true, false, false, false, false, false, 0));
        block.Set(gs::RGBAQ, gs::rgbaq(0x80808000));
        putVertex(block, PointAt(-halfSteps, outer));
        putVertex(block, PointAt(-halfSteps, inner));
        for (int filled = 0; filled <= progress * 2 * halfSteps / fullProgress; filled++) {
            block.Set(gs::RGBAQ, gs::rgbaq(0x80000080 | u32(std::min(filled, 255)) << 8));
            putVertex(block, PointAt(filled + 1 - halfSteps, inner));
            putVertex(block, PointAt(filled + 1 - halfSteps, outer));
        }
    }

    ScreenPlace PointAt(int step, ScreenPlace radii) const {
        const f32 around = f32(step) * halfTurn / halfSteps;
        return {centre.x - std::sin(angle) * std::sin(around) * radii.x,
                centre.y + std::cos(around) * radii.y};
    }

    const ScreenPlace centre;
    f32 angle = -halfTurn;
};

class LoadingScreen : public Thread {
public:
    LoadingScreen(u32 duration, LoadingPicture shown);

    void Run() override;
    void Stop() { stopRequested = true; }

private:
    void PlacePicture();
    void DrawFrame();
    void Advance();
    static void ShowFrame();

    const LoadingPicture picture;
    bool hasPicture = false;
    ProgressRing ring;
    std::atomic<bool> stopRequested = false;

    int fade = opaqueFade;
    int progress = 0;
    u32 stepInterval = 0;  // ms for one hundredth; 0: time doesn't count
    u32 lastStepTime = 0;
    bool done = false;
};

LoadingScreen::LoadingScreen(u32 duration, LoadingPicture shown)
    : Thread(Priority::Level4), picture(shown), ring(shown) {
    name = "loading screen";
    static bool demoWasShown = false;
    if (picture == LoadingPicture::Demo && !std::exchange(demoWasShown, true) && GameConfig::current)
        GameConfig::current->options.setLanguage(launcherLanguage());

    shape = ShapeOnDisplay();
    PlacePicture();

    constexpr u32 titleDuration = 5000, shortestInterval = 5;  // ms
    const u32 budget = isTitlePicture(picture) ? titleDuration : duration;
    stepInterval = budget == 0 ? 0 : std::max(budget / fullProgress, shortestInterval);
    lastStepTime = Now();
}

// The picture stays in drawing memory and its registers in force, so the thread never needs the texture
// manager. Both of the display's buffers end up black.
void LoadingScreen::PlacePicture() {
    TextureManager& textures = *Renderer::textureManager;
    const char* const file = pictureName(picture, GameConfig::current);
    const u32 smoothed = shape < 1;  // else each texel is a pixel
    const TextureSettings sampling{.magFilter = smoothed, .minFilter = smoothed, .wrap = 0};
    Texture* const texture =
        file ? textures.Load(String(String("Loading\\", file), ".mip"), &sampling) : nullptr;
    hasPicture = texture != nullptr;

    for (int frame = 0; frame < 4; frame++) {
        if (frame >= 2) {
            Display::BeginFrame(true);
            Texture::Bind(texture);
        }
        ShowFrame();
    }
    textures.DeleteTexture(texture);
}

void LoadingScreen::Run() {
    while (!done) {
        DrawFrame();
        Advance();
        ShowFrame();
    }
    Renderer::WaitVBlank();
    Renderer::WaitVBlank();
}

void LoadingScreen::DrawFrame() {
    constexpr u32 unchangedTexels = 0x80808080;
    Display::BeginFrame(false);
    GsDirectPacket packet;
    GS_WriteBlock& block = packet.Begin();
    block.Begin();
    block.Set(gs::TEST_1, gs::depthAlways);
    block.ALPHA(0, 1, 0, 1, 0);
    drawSquare(block, hasPicture ? unchangedTexels : 0x80000000, hasPicture);
    if (!isTitlePicture(picture))
        ring.Draw(block, progress);
    drawSquare(block, u32(fade) << 24, false);
    block.End();
    packet.End();
}

void LoadingScreen::Advance() {
    if (progress < fullProgress) {
        fade = std::max(fade - fadeStep, 0);
    } else {
        fade = std::min(fade + fadeStep, opaqueFade);
        done = fade == opaqueFade;
    }

    // Most loads are over before the picture shows: the fade then turns round in the dark.
    if (stopRequested && !isTitlePicture(picture)) {
        progress = fullProgress;
    } else if (stepInterval > 0 && progress < fullProgress && Now() - lastStepTime > stepInterval) {
        progress++;
        lastStepTime = Now();
    }
    ring.Spin();
}

void LoadingScreen::ShowFrame() {
    Renderer::FinishFrame();
    Renderer::WaitVBlank();
    Renderer::ShowFrame();
}

LoadingScreen* loadingScreen = nullptr;  // raw, since the program's end must not wait for its thread

}  // namespace

void StartLoadingScreen(u32 duration, LoadingPicture picture) {
    if (loadingScreen)
        return;
    loadingScreen = new LoadingScreen(duration, picture);
    loadingScreen->Start();
}

void StopLoadingScreen() {
    if (!loadingScreen)
        return;
    loadingScreen->Stop();
    loadingScreen->Wait();
    delete std::exchange(loadingScreen, nullptr);
}

bool IsLoadingScreenShown() { return loadingScreen != nullptr; }

}  // namespace corvanta
