#include "effects/screen_image.h"

namespace corvanta {

constinit std::unique_ptr<VramRegion> g_screenImageBlock;

void ScreenImage::Init() { g_screenImageBlock = VramManager::Allocate(256, 128, VRAM_PFCB16); }

}  // namespace corvanta
