#include "render/packets/object_packets.h"

#include <cstring>

#include "platform/memory.h"
#include "render/packets/master_chain.h"
#include "render/scene/camera.h"
#include "render/scene/light.h"
#include "render/shaders/shader.h"
#include "render/vu/common.h"

namespace corvanta {

namespace {

using platform::memory::toDevice;

// The master chain, with the interface of a stream.
struct Chain {
    static Quadword* Append(u32 quadwords) { return MasterChain::Append(quadwords); }
    static u32 NextAddress() { return toDevice(MasterChain::write); }
};

Quadword* copy(Quadword* to, const void* data, u32 quadwords) {
    std::memcpy(to, data, quadwords * sizeof(Quadword));
    return to + quadwords;
}

struct Lights {
    const Matrix& directions;
    const Matrix& colours;
};

template <class To>
void sendTransform(To& to, Shader& shader, int mode, const Matrix& m, int variant, bool withInverse,
                   const Lights* lights) {
    shader.mode = mode;
    shader.variant = variant != 0;

    const u32 matrixRows = withInverse ? 8 : 4;
    const u32 quadwords = matrixRows + (lights ? 9 : 0) + 1;  // after the tag
    Quadword* next = to.Append(1 + quadwords);
    *next++ = dma::tag(dma::next | quadwords, to.NextAddress(), vif::stcycl(4, 4),
                       vif::unpackV4_32(matrixRows, vu::objectMatrix));
    next = copy(next, &m, 4);
    if (withInverse) {
        const Matrix inverse = RigidInverse(m);
        next = copy(next, &inverse, 4);
    }
    if (lights) {
        *next++ = {{vif::nop, vif::nop, vif::nop, vif::unpackV4_32(8, shader.lightsPlace)}};
        next = copy(next, &lights->directions, 4);
        next = copy(next, &lights->colours, 4);
    }
    const u32(&calls)[2] = shader.objectCalls[mode][shader.variant];
    *next = {{calls[0], calls[1], vif::stcycl(3, 1), vif::nop}};
}

// The codes that change the variant; null when there is nothing to change.
const u32* changeVariant(Shader& shader, int variant) {
    const i32 wanted = variant != 0;
    if (shader.mode == Shader::noMode || shader.variant == wanted)
        return nullptr;
    shader.variant = wanted;
    return shader.variantCalls[shader.mode][wanted];
}

template <class To>
void selectVariant(To& to, Shader& shader, int variant) {
    if (const u32* const codes = changeVariant(shader, variant))
        *to.Append(1) = dma::tag(dma::cnt, 0, codes[0], codes[1]);
}

template <class To>
void emitPacket(To& to, Shader& shader, const void* packet, const u32* codes) {
    if (shader.colourPending) {
        shader.colourPending = 0;
        Quadword* const upload = to.Append(3);
        upload[0] = dma::tag(dma::cnt | 2);
        upload[1] = {{vif::nop, vif::flushe, vif::stcycl(4, 4), vif::unpackV4_32(1, vu::tint)}};
        copy(upload + 2, &shader.colour, 1);
    }
    *to.Append(1) =
        dma::tag(dma::call, toDevice(packet), codes ? codes[0] : vif::nop, codes ? codes[1] : vif::nop);
}

template <class To>
void unpackInline(To& to, const void* data, int quadwords, int vuAddress) {
    Quadword* const block = to.Append(1 + quadwords);
    block[0] = dma::tag(dma::cnt | quadwords, 0, vif::stcycl(4, 4), vif::unpackV4_32(quadwords, vuAddress));
    copy(block + 1, data, quadwords);
}

Chain chain;

}  // namespace

void SetObjectTransform(Shader& shader, int mode, const Matrix& m, int variant, bool withInverse) {
    if (mode == 1 || mode == 5)
        SendTransformAndLights(shader, m, LightSet::global.directionMatrix, LightSet::global.colourMatrix,
                               mode, variant, withInverse);
    else if (mode == 2)
        SendTransformAndLights(shader, m, Matrix(), Matrix(), mode, variant, withInverse);
    else
        SendTransform(shader, mode, m, variant, withInverse);
}

void SendTransform(Shader& shader, int mode, const Matrix& m, int variant, bool withInverse) {
    sendTransform(chain, shader, mode, m, variant, withInverse, nullptr);
}

void SendTransformToStream(Shader& shader, SpadStream& stream, int mode, const Matrix& m, int variant,
                           bool withInverse) {
    sendTransform(stream, shader, mode, m, variant, withInverse, nullptr);
}

void SendTransformAndLights(Shader& shader, const Matrix& m, const Matrix& lightDirections,
                            const Matrix& lightColours, int mode, int variant, bool withInverse) {
    const Lights lights{lightDirections, lightColours};
    sendTransform(chain, shader, mode, m, variant, withInverse, &lights);
}

void SelectVariant(Shader& shader, int variant) { selectVariant(chain, shader, variant); }

void SelectVariantToStream(Shader& shader, SpadStream& stream, int variant) {
    selectVariant(stream, shader, variant);
}

void EmitPacket(Shader& shader, const void* packet) { emitPacket(chain, shader, packet, nullptr); }

void EmitPacketToStream(Shader& shader, SpadStream& stream, const void* packet) {
    emitPacket(stream, shader, packet, nullptr);
}

void EmitPacketVariant(Shader& shader, const void* packet, int variant) {
    emitPacket(chain, shader, packet, changeVariant(shader, variant));
}

void EmitPacketVariantToStream(Shader& shader, SpadStream& stream, const void* packet, int variant) {
    emitPacket(stream, shader, packet, changeVariant(shader, variant));
}

void UnpackRef(const void* data, int quadwords, int vuAddress) {
    Quadword* const block = MasterChain::Append(2);
    block[0] = dma::tag(dma::cnt, 0, vif::nop, vif::flushe);
    block[1] = dma::tag(dma::ref | quadwords, toDevice(data), vif::stcycl(4, 4),
                        vif::unpackV4_32(quadwords, vuAddress));
}

void UnpackInline(const void* data, int quadwords, int vuAddress) {
    unpackInline(chain, data, quadwords, vuAddress);
}

void UnpackInlineToStream(const void* data, int quadwords, int vuAddress, SpadStream& stream) {
    unpackInline(stream, data, quadwords, vuAddress);
}

}  // namespace corvanta
