#include "bench/render/llvmpipe_scene.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>

#include <cstddef>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <string>

#include "bench/render/mesh_triangles.h"
#include "render/renderer.h"
#include "render/scene/light.h"
#include "render/textures/mip_file.h"
#include "render/textures/texture_manager.h"
#include "tests/support/turntable_scene.h"

namespace corvanta {

namespace {

constexpr int size = 512;

constexpr const char* vertexSource = R"(#version 300 es
uniform mat4 toClip, normalToLights, lightColours;
uniform float lit;
in vec3 position, normal;
in vec2 texCoords;
in vec4 colour;
out vec2 st;
out vec4 shade;
void main() {
    vec4 intensities = vec4(max((normalToLights * vec4(normal, 0.0)).xyz, 0.0), 1.0);
    gl_Position = toClip * vec4(position, 1.0);
    st = texCoords;
    shade = colour * mix(vec4(1.0), min(lightColours * intensities, 1.0), lit);
})";
// A colour of 128 leaves the texel as it is.
constexpr const char* texturedSource = R"(#version 300 es
precision mediump float;
uniform sampler2D picture;
in vec2 st;
in vec4 shade;
out vec4 pixel;
void main() { pixel = texture(picture, st) * shade * (255.0 / 128.0); })";
constexpr const char* plainSource = R"(#version 300 es
precision mediump float;
in vec4 shade;
out vec4 pixel;
void main() { pixel = shade; })";

GLuint compile(GLenum kind, const char* source) {
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    return shader;
}

struct Program {
    GLuint name;
    GLint toClip, normalToLights, lightColours, lit;

    explicit Program(const char* pixelSource) : name(glCreateProgram()) {
        glAttachShader(name, compile(GL_VERTEX_SHADER, vertexSource));
        glAttachShader(name, compile(GL_FRAGMENT_SHADER, pixelSource));
        constexpr const char* inputs[] = {"position", "normal", "texCoords", "colour"};
        for (GLuint i = 0; i < std::size(inputs); ++i)
            glBindAttribLocation(name, i, inputs[i]);
        glLinkProgram(name);
        GLint linked = 0;
        glGetProgramiv(name, GL_LINK_STATUS, &linked);
        if (!linked) {
            char log[1000] = "";
            glGetProgramInfoLog(name, sizeof log, nullptr, log);
            std::printf("llvmpipe: %s\n", log);
        }
        toClip = glGetUniformLocation(name, "toClip");
        normalToLights = glGetUniformLocation(name, "normalToLights");
        lightColours = glGetUniformLocation(name, "lightColours");
        lit = glGetUniformLocation(name, "lit");
    }
};

void setMatrix(GLint place, const Matrix& m) { glUniformMatrix4fv(place, 1, GL_FALSE, &m.r0.x); }

// The viewport's projection widens the view to the guard band, and looks along negative w.
Matrix toClipSpace(const Viewport& viewport) {
    const v4f scale{-viewport.screenScale.x / f32(viewport.width / 2),
                    viewport.screenScale.y / f32(viewport.height / 2), 1, -1};
    Matrix m = viewport.viewProj;
    for (v4f* row : {&m.r0, &m.r1, &m.r2, &m.r3})
        *row = {row->x * scale.x, row->y * scale.y, row->z * scale.z, row->w * scale.w};
    return m;
}

// Reads the file that the texture was made from.
GLuint makeTexture(const Texture& texture) {
    MipFile file(Renderer::textureManager->GetName(&texture), false);
    while (file.width > texture.desc.width)
        file.DropTopLevel();
    GLuint name = 0;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    std::vector<u32> texels;
    for (int i = 0; i < file.levels; ++i) {
        const int width = file.width >> i, height = file.height >> i;
        texels.resize(size_t(width) * height);
        for (size_t t = 0; t < texels.size(); ++t) {
            const u32 index = file.bpp == 8 ? file.level[i][t] : file.level[i][t / 2] >> t % 2 * 4 & 15;
            const u32 place = file.bpp == 8 ? (index & ~0x18u) | (index & 8) << 1 | (index & 16) >> 1 : index;
            const u32 colour = file.palette[place], alpha = std::min(colour >> 24, 128u) * 255 / 128;
            texels[t] = (colour & 0xFFFFFF) | alpha << 24;
        }
        glTexImage2D(GL_TEXTURE_2D, i, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, texels.data());
    }
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, file.levels - 1);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    return name;
}

}  // namespace

struct LlvmpipeScene::Context {
    EGLDisplay display = EGL_NO_DISPLAY;
    EGLContext context = EGL_NO_CONTEXT;
    std::unique_ptr<Program> textured, plain;
    std::map<const Texture*, GLuint> textures;

    explicit Context(int threads) {
        setenv("GALLIUM_DRIVER", "llvmpipe", 1);
        setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
        setenv("LP_NUM_THREADS", std::to_string(threads).c_str(), 1);
        display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        constexpr EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, 0, EGL_NONE};
        constexpr EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        EGLConfig config;
        EGLint configs = 0;
        if (!eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API) ||
            !eglChooseConfig(display, wanted, &config, 1, &configs) || !configs)
            return;
        const EGLContext made = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
        if (!eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, made))
            return;
        if (!std::strstr(reinterpret_cast<const char*>(glGetString(GL_RENDERER)), "llvmpipe"))
            return;
        context = made;

        GLuint frame = 0, buffers[2] = {};
        glGenFramebuffers(1, &frame);
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glGenRenderbuffers(2, buffers);
        constexpr GLenum formats[] = {GL_RGBA8, GL_DEPTH_COMPONENT24};
        constexpr GLenum places[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};
        for (int i = 0; i < 2; ++i) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffers[i]);
            glRenderbufferStorage(GL_RENDERBUFFER, formats[i], size, size);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, places[i], GL_RENDERBUFFER, buffers[i]);
        }
        textured = std::make_unique<Program>(texturedSource);
        plain = std::make_unique<Program>(plainSource);
        glEnable(GL_DEPTH_TEST);
        glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    }
    ~Context() {
        eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        eglTerminate(display);
    }
    Context(const Context&) = delete;
    Context& operator=(const Context&) = delete;
};

struct LlvmpipeScene::Mesh {
    const TurntableScene::Piece* piece = nullptr;  // null: the floor
    int level = 0;
    GLuint texture = 0, vertexArray = 0;
    GLsizei indices = 0;
    bool blended = false;
};

LlvmpipeScene::LlvmpipeScene(const TurntableScene& source, int threads)
    : scene(source), context(std::make_unique<Context>(threads)) {
    if (!Works())
        return;
    addMesh({}, {scene.FloorMesh()}, nullptr);
    for (const u32 seeThrough : {0u, LodPart::seeThrough})
        for (const TurntableScene::Piece& piece : scene.Car())
            for (size_t level = 0; level < piece.model.levels.size(); ++level)
                for (const LodPart& part : piece.model.levels[level]) {
                    if ((part.flags & LodPart::seeThrough) != seeThrough)
                        continue;
                    std::vector<const void*> packets;
                    for (const LodPacket& packet : part.packets)
                        packets.push_back(packet.data.get());
                    for (const ShapeGroup& group : part.groups)
                        for (const LodPacket& packet : group.packets)
                            packets.push_back(packet.data.get());
                    addMesh({.piece = &piece, .level = int(level)}, packets, part.texture);
                }
}

LlvmpipeScene::~LlvmpipeScene() = default;

bool LlvmpipeScene::Works() const { return context->context != EGL_NO_CONTEXT; }

void LlvmpipeScene::addMesh(Mesh mesh, const std::vector<const void*>& packets, const Texture* texture) {
    MeshTriangles triangles;
    for (const void* packet : packets)
        triangles.Add(packet, mesh.piece);
    mesh.indices = GLsizei(triangles.indices.size());
    mesh.blended = triangles.blended;
    if (texture) {
        GLuint& made = context->textures[texture];
        if (!made)
            made = makeTexture(*texture);
        mesh.texture = made;
    }

    GLuint buffers[2];
    glGenBuffers(2, buffers);
    glGenVertexArrays(1, &mesh.vertexArray);
    glBindVertexArray(mesh.vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(triangles.vertices.size() * sizeof(MeshVertex)),
                 triangles.vertices.data(), GL_STATIC_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(triangles.indices.size() * sizeof(u32)),
                 triangles.indices.data(), GL_STATIC_DRAW);
    constexpr struct {
        GLint components;
        GLenum type;
        size_t offset;
    } inputs[] = {{3, GL_FLOAT, offsetof(MeshVertex, position)},
                  {3, GL_FLOAT, offsetof(MeshVertex, normal)},
                  {2, GL_FLOAT, offsetof(MeshVertex, texCoords)},
                  {4, GL_UNSIGNED_BYTE, offsetof(MeshVertex, colour)}};
    for (GLuint i = 0; i < std::size(inputs); ++i) {
        glVertexAttribPointer(i, inputs[i].components, inputs[i].type, inputs[i].type != GL_FLOAT,
                              sizeof(MeshVertex), reinterpret_cast<const void*>(inputs[i].offset));
        glEnableVertexAttribArray(i);
    }
    meshes.push_back(mesh);
}

void LlvmpipeScene::Draw() {
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    const LightSet& lights = LightSet::global;
    Matrix colours = lights.colourMatrix;
    colours.r3 = colours.r3 + lights.directionMatrix.r3;
    for (const SceneView* view : {&scene.above, &scene.below}) {
        const Viewport& viewport = view->viewport;
        glViewport(viewport.x, size - viewport.y - viewport.height, viewport.width, viewport.height);
        const Matrix toClip = toClipSpace(viewport), turn = scene.TurnIn(*view);
        const TurntableScene::Piece* piece = nullptr;
        const Program* program = nullptr;
        for (const Mesh& mesh : meshes) {
            if (mesh.piece && mesh.level != scene.LevelIn(*view))
                continue;
            const Program* const needed = (mesh.texture ? context->textured : context->plain).get();
            if (needed != program || mesh.piece != piece) {
                program = needed;
                piece = mesh.piece;
                const Matrix place = piece ? piece->place * turn : Matrix();
                glUseProgram(program->name);
                glUniform1f(program->lit, piece != nullptr);
                setMatrix(program->toClip, place * toClip);
                setMatrix(program->normalToLights, place * lights.directionMatrix);
                setMatrix(program->lightColours, colours);
            }
            (mesh.blended ? glEnable : glDisable)(GL_BLEND);
            glBindTexture(GL_TEXTURE_2D, mesh.texture);
            glBindVertexArray(mesh.vertexArray);
            glDrawElements(GL_TRIANGLES, mesh.indices, GL_UNSIGNED_INT, nullptr);
        }
    }
    glFinish();
}

std::vector<u32> LlvmpipeScene::Pixels() const {
    std::vector<u32> pixels(size * size);
    for (int y = 0; y < size; ++y)
        glReadPixels(0, size - 1 - y, size, 1, GL_RGBA, GL_UNSIGNED_BYTE, &pixels[size_t(y) * size]);
    return pixels;
}

}  // namespace corvanta
