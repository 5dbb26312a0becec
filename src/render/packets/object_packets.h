#pragma once

#include "core/maths/matrix.h"

namespace corvanta {

class Shader;
class SpadStream;

// Draws objects with the current shader: a transform, then the object's prebuilt packets. Variant 1 clips at
// the edges of the view, variant 0 is for objects inside it. The functions with a stream write there instead
// of into the frame's chain.

// Sends the transform as the mode needs it: with the scene's lights or without. The inverse is for
// reflections.
void SetObjectTransform(Shader& shader, int mode, const Matrix& m, int variant, bool withInverse);

void SendTransform(Shader& shader, int mode, const Matrix& m, int variant, bool withInverse);
void SendTransformToStream(Shader& shader, SpadStream& stream, int mode, const Matrix& m, int variant,
                           bool withInverse);
void SendTransformAndLights(Shader& shader, const Matrix& m, const Matrix& lightDirections,
                            const Matrix& lightColours, int mode, int variant, bool withInverse);

// Changes the variant but not the transform.
void SelectVariant(Shader& shader, int variant);
void SelectVariantToStream(Shader& shader, SpadStream& stream, int variant);

// A packet ends with a RET tag and must stay until the frame is drawn. If the shader's colour has changed, it
// is sent first.
void EmitPacket(Shader& shader, const void* packet);
void EmitPacketToStream(Shader& shader, SpadStream& stream, const void* packet);
void EmitPacketVariant(Shader& shader, const void* packet, int variant);
void EmitPacketVariantToStream(Shader& shader, SpadStream& stream, const void* packet, int variant);

// Send data to the vector unit's memory. Data sent by reference must stay until the frame is drawn.
void UnpackRef(const void* data, int quadwords, int vuAddress);
void UnpackInline(const void* data, int quadwords, int vuAddress);
void UnpackInlineToStream(const void* data, int quadwords, int vuAddress, SpadStream& stream);

}  // namespace corvanta
