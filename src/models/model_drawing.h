#pragma once

#include "models/skin/posed_model.h"

namespace corvanta {

// Debugging switches.
inline bool g_DrawSkinnedModels = true, g_DrawJointedModels = true;

// These make the skin shader current and bring the pose up to date.
namespace Model {

void DrawSkinned(PosedModel& model, const SkinDrawParams& params);

// These draw only what the switches allow: in the scene's lights, or in those of `params`.
void DrawSkinnedSwitched(PosedModel& model, bool clipFlag);
void DrawSkinnedSwitched(PosedModel& model, const SkinDrawParams& params);

// Seats a figure, which may be null, and draws it when it is visible. The offset is in the car's space.
void DrawCarDriver(AnimatedModel* figure, v4f offset, const Matrix& carMatrix, f32 brightness);

}  // namespace Model

namespace SceneModel {

void UpdateAndDraw(PosedModel& model);  // the animation continues while the model is out of view

}  // namespace SceneModel
}  // namespace corvanta
