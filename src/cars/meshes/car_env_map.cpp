#include "cars/meshes/car_env_map.h"

#include <numbers>

#include "cars/car_model.h"
#include "cars/meshes/car_graphics_manager.h"
#include "core/maths/trigonometry.h"
#include "effects/post/screen_area.h"
#include "effects/screen_image.h"
#include "platform/numbers.h"
#include "render/display.h"
#include "render/shaders/model_shaders.h"
#include "render/textures/texture_pool.h"

namespace corvanta {

namespace {

constexpr u32 emptyMap = 0x404040;
constexpr u32 mapTint = 0x7F7F7F7F;
constexpr f32 eyeOverCar = 0.1f;  // m

// The sky's picture lies flat over the car, twice as wide as the map, and turns with the world.
void drawMirroredSky(Texture* sky, const Matrix& car) {
    constexpr f32 halfDiagonal = CarEnvMap::side * std::numbers::sqrt2_v<f32>, middle = 2048;
    if (!sky)
        return;
    Texture::Bind(sky);
    GsChunkWriter writer;
    writer.Set(gs::ALPHA_1, gs::blendByAlpha);
    writer.Set(gs::TEST_1, gs::depthAlways);
    writer.Set(gs::PRIM, gs::triangleStrip | gs::textured | gs::blended | gs::byUv);
    writer.Set(gs::RGBAQ, gs::rgbaq(mapTint));
    for (const int row : {0, 1})
        for (const int column : {0, 1}) {
            const v4f corner =
                platform::safeNormalise(car.r0 * f32(2 * column - 1) + car.r2 * f32(1 - 2 * row)) *
                halfDiagonal;
            writer.Set(gs::UV,
                       gs::uv(gs::fixed4(column * sky->desc.width), gs::fixed4(row * sky->desc.height)));
            writer.Set(gs::XYZ2, gs::xyz2(u32(platform::toFixed4(middle + corner.x)),
                                          u32(platform::toFixed4(middle + corner.z)), 0));
        }
    writer.Set(gs::TEST_1, gs::depthGreater);
}

void drawMapMask(Texture* mask) {
    constexpr ScreenArea all{0, 0, CarEnvMap::side, CarEnvMap::side};
    if (!mask)
        return;
    Texture::Bind(mask);
    EmitGsRegisters({{gs::ALPHA_1, gs::blendByAlpha},
                     {gs::TEST_1, gs::depthAlways},
                     {gs::PRIM, gs::sprite | gs::textured | gs::blended | gs::byUv},
                     {gs::RGBAQ, gs::rgbaq(mapTint)},
                     {gs::UV, 0},
                     {gs::XYZ2, all.FirstCorner()},
                     {gs::UV, gs::uv(gs::fixed4(mask->desc.width), gs::fixed4(mask->desc.height))},
                     {gs::XYZ2, all.LastCorner()}});
}

}  // namespace

CarEnvMap::CarEnvMap()
    : SceneObject(RL_SphericalEnvMap, renders),
      colourSurface{.start = g_screenImageBlock->start, .width = side, .height = side, .kind = VRAM_PSMCT16},
      depthSurface{
          .start = Display::DrawTarget().depth->start, .width = side, .height = side, .kind = VRAM_PSMZ16},
      maskTexture(LoadOwnedTexture("Cars/Textures/envmap_mask.mip", {.wrap = 0})) {
    renderTarget.Set(&colourSurface, &depthSurface);
    sceneView.environmentMap = 1;
    sceneView.viewport.target = &renderTarget;
    sceneView.viewport.width = sceneView.viewport.height = side;
    sceneView.camera.SetFov(pi / 4);
    sceneView.camera.SetClipRange(1, 2000);
    sceneView.camera.SetAspect(f32(Display::width) / f32(Display::height));

    const TextureDesc desc{.bpp = 16, .height = side, .width = side};
    texture.reset(Renderer::textureManager->Pool().CreateRenderTexture(desc, colourSurface.start, {}));
    CarGraphicsManager::Get().dynamicEnvMap = texture.get();
}

CarEnvMap::~CarEnvMap() { CarGraphicsManager::Get().dynamicEnvMap = nullptr; }

void CarEnvMap::Render(SceneView* view) {
    Matrix car;
    if (view->ownCar) {
        car = view->ownCar->bodyMatrix;
        car.r3.y += eyeOverCar;
    }
    Viewport* const saved = RenderState::currentViewport;
    Shader::Use(GetDefaultShader());
    sceneView.camera.SetTransform({-car.r0, car.r2, car.r1, car.r3});
    RenderState::SetViewport(&sceneView.viewport);
    renderTarget.context.Emit();
    renderTarget.Clear(emptyMap);

    drawMirroredSky(CarGraphicsManager::Get().envMap, car);
    for (SceneObject* object : objects)
        object->Render(&sceneView);
    Shader::Use(GetDefaultShader());
    drawMapMask(maskTexture.get());

    renderTarget.depthClear.Emit();  // or the map's depths would cut holes into the picture
    EmitVifFlushE();
    RenderState::SetViewport(saved);
    Display::BeginFrame(false);
    RenderState::ApplyViewportTarget();
}

}  // namespace corvanta
