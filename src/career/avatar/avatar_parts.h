#pragma once

#include <memory>

#include "core/maths/matrix.h"
#include "render/chain_loan.h"
#include "render/scene/viewport.h"

namespace corvanta {

class PodiumHead;
class SkinnedModel;

// Pixels from the screen's top left corner.
struct AvatarRectangle {
    i32 left, top, width, height;
};

// The head or the helmet of the career's driver, in a viewport of its own on top of a screen. It begins as
// after Reset. Without a model, only Load does anything.
class AvatarPart {
public:
    static constexpr i32 opaque = 127;

    virtual ~AvatarPart() = default;

    void Load(i32 number);  // a number without files changes nothing
    bool HasModel() const { return modelNumber >= 0; }
    void Render();

    void Reset();
    void Rotate(f32 x, f32 y, f32 z);  // radians
    void Position(f32 x, f32 y, f32 z);
    void SetFade(f32 amount);  // 0 unseen to 1; the helmet doesn't fade
    void SetRectangle(const AvatarRectangle& rectangle);
    void SetViewportPreset(i32 preset);

    Viewport viewport;

protected:
    AvatarPart(StringRef name, v4f defaultPosition);

    virtual bool LoadModel(i32 number) = 0;
    virtual void DrawModel() = 0;
    virtual void OnRotated() {}

    Matrix transform;
    i32 fade = opaque;
    ChainLoan loan;  // of the model

private:
    const v4f home;
    i32 modelNumber = -1;
};

class AvatarHead final : public AvatarPart {
public:
    AvatarHead();
    ~AvatarHead() override;

private:
    bool LoadModel(i32 number) override;
    void DrawModel() override;

    Matrix neck;  // below the transform; it always faces the camera
    std::unique_ptr<PodiumHead> model;
};

// A new position takes effect with the next Rotate or Load.
class AvatarHelmet final : public AvatarPart {
public:
    AvatarHelmet();
    ~AvatarHelmet() override;

private:
    bool LoadModel(i32 number) override;
    void DrawModel() override;
    void OnRotated() override;

    std::unique_ptr<SkinnedModel> model;
};

}  // namespace corvanta
