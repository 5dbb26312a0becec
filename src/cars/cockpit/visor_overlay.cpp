#include "cars/cockpit/visor_overlay.h"

#include <algorithm>

#include "cars/car_model.h"
#include "cars/car_visual.h"
#include "cars/cockpit/in_car_driver.h"
#include "render/textures/texture.h"
#include "ui/draw/debug_printer.h"
#include "view/scene_context.h"

namespace corvanta {

namespace {

void showDirt(DirtLayer& dirt, const SceneView& view, const HeadMotion& motion, int x) {
    if (!view.visorDirt || view.reducedDetail)
        return;
    if (!view.paused)
        dirt.Update(motion, view.time, g_SkinResourceManager->timeStep);
    dirt.Draw(x);
}

}  // namespace

void VisorOverlay::Render(SceneView* view) {
    const SceneContext* const scene = SceneContext::current;
    g_DebugPrinter->emitNormalBlend();
    if (!scene || scene->views.size() > 1 || !view->ownCar || !view->ownCar->visual)
        return;
    const InCarDriver& driver = *view->ownCar->visual->inCarDriver;
    if (view->outsideHelmet)
        showDirt(lensDirt, *view, driver.motion, 0);
    else
        DrawHelmet(*view, driver);
}

// The helmet lags behind the eyes, and rattles.
void VisorOverlay::DrawHelmet(const SceneView& view, const InCarDriver& driver) {
    constexpr int screenSide = 512, stripWidth = 128;
    const HeadShaker& shaker = driver.motion.shaker;
    const f32 right =
        SceneContext::current->headYaw * -200 + shaker.angleJitter.z * 100 + shaker.positionJitter.x * 1000;
    const f32 down = driver.motion.pitchAngle * 25 + shaker.positionJitter.y * 250;
    const int x = platform::truncToInt(std::clamp<f32>(right, -visorMarginX, visorMarginX) - visorMarginX);
    const int y = platform::truncToInt(std::clamp<f32>(down, -visorMarginY, visorMarginY) - visorMarginY);

    showDirt(visorDirt, view, driver.motion, x);
    if (tearOffShare && tearOffTexture) {
        const int left = int(*tearOffShare * screenSide);
        Texture::Bind(tearOffTexture);
        drawQuad({left, 0, left + stripWidth, screenSide}, {1, 1, 31, 31}, rgba(255, 255, 255, 255));
    }
    if (driver.helmetInside)
        driver.helmetInside->Draw(x, y);
}

void VisorOverlay::Reset() {
    visorDirt.Reset();
    lensDirt.Reset();
    tearOffShare.reset();
}

// Wiping from the left edge leaves nothing behind when frames are late.
void VisorOverlay::TearOff(std::optional<f32> share) {
    if (share || tearOffShare)
        visorDirt.Wipe(0, share.value_or(1));
    tearOffShare = share;
}

}  // namespace corvanta
