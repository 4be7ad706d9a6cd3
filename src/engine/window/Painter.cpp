#include "engine/window/Painter.h"

#include <malloc.h>

#include <cmath>
#include <tuple>
#include <utility>

#include "engine/object/Runtime.h"
#include "engine/render/ImageEffect.h"
#include "engine/render/WorldPicture.h"
#include "engine/ui/GlyphAtlas.h"
#include "engine/ui/Ui.h"
#include "engine/window/ProgramTexts.h"

namespace engine {
namespace {

constexpr GLsizei shadowPixels = 2048;
constexpr float shadowReach = 45;   // from the camera
constexpr float sunDistance = 100;  // from there on things throw shadows

Vec4 ToVec4(const Color& color) { return {color.r, color.g, color.b, color.a}; }
Vec4 ToVec4(const Vec3& point, float w) { return {point.x, point.y, point.z, w}; }

// Only the part of the camera's picture is drawn in which the projector's can be: the things below it may fill it all.
void CutTo(const Matrix4& projection, const Camera& camera, float share) {
    Matrix4 toWorld = Inverse(projection);
    std::array<Vec3, 8> corners;
    for (size_t i = 0; i < corners.size(); ++i) {
        Vec4 corner = toWorld * Vec4{i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f, 1};
        corners[i] = camera.WorldToScreen(Vec3{corner.x, corner.y, corner.z} / corner.w);
        if (corners[i].z < camera.nearPlane) return;  // it reaches around the camera
        corners[i] *= share;
    }
    Bounds area = BoundsOf(corners);
    Vec2 size = camera.PixelSize() * share;
    auto pixel = [](float place, float end) { return static_cast<GLint>(Clamp(place, 0, end)); };
    GLint left = pixel(area.Least().x, size.x), bottom = pixel(area.Least().y, size.y);
    glScissor(left, bottom, pixel(area.Greatest().x + 1, size.x) - left, pixel(area.Greatest().y + 1, size.y) - bottom);
    glEnable(GL_SCISSOR_TEST);
}

struct Fog {
    Vec4 color = {}, lowColor = {}, range = {};
};

// What is set for all materials has another colour near the ground; without it the scene's light has one of its own.
Fog FogOf(const LightValues& light) {
    auto over = [](float from, float to) { return 1 / std::max(to - from, 0.01f); };
    const Material& all = Shader::Everywhere();
    if (all.HasKeyword("_FOG_ON")) {
        Vec4 place = all.GetVector("_FogParam");  // top, bottom, near, far
        return {all.GetVector("_DistanceFogColor"),
                all.GetVector("_HeightFogColor"),
                {place.z, over(place.z, place.w), place.x, over(place.y, place.x)}};
    }
    if (!light.fog) return {};
    return {ToVec4(light.fogColor), ToVec4(light.fogColor), {light.fogStart, over(light.fogStart, light.fogEnd), 0, 0}};
}

std::string Together(std::string_view a, std::string_view b) { return std::string(a) + std::string(b); }

}  // namespace

Painter::Painter()
    : surfaces_(textures_),
      onCanvas_(New<Material>(Shader::Find("Unlit/Transparent"))),
      sky_("sky", Together(programs::common, programs::overAll), Together(programs::common, programs::skyFragment)) {
    std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    byProcessor_ = renderer.find("llvmpipe") != renderer.npos || renderer.find("softpipe") != renderer.npos;
    glGetIntegerv(GL_MAX_SAMPLES, &mostSamples_);
    if (byProcessor_) {
        // The driver takes and frees megabytes in each frame. To get them from the system anew costs more than to draw.
        constexpr int kept = 64 << 20, together = 32 << 20;
        mallopt(M_TRIM_THRESHOLD, kept);
        mallopt(M_MMAP_THRESHOLD, together);
    }

    Camera::SetPainter([this](const Camera& camera) { DrawNow(camera); });

    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glDepthFunc(GL_LEQUAL);
    glCullFace(GL_BACK);

    glBindBuffer(GL_UNIFORM_BUFFER, view_.Name());
    glBufferData(GL_UNIFORM_BUFFER, sizeof(View), nullptr, GL_DYNAMIC_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, view_.Name());

    glActiveTexture(GL_TEXTURE0 + Program::shadowsUnit);
    glBindTexture(GL_TEXTURE_2D, shadows_.Name());
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, shadowPixels, shadowPixels, 0, GL_DEPTH_COMPONENT,
                 GL_UNSIGNED_INT, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glBindFramebuffer(GL_FRAMEBUFFER, shadowFrame_.Name());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadows_.Name(), 0);
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE);
    UploadList();
}

Painter::~Painter() { Camera::SetPainter(nullptr); }

void Painter::Resize(int32_t width, int32_t height) {
    const WorldPicture& wanted = Shared<WorldPicture>();
    int32_t samples = wanted.share < 1 || wanted.samples < (byProcessor_ ? 4 : 2) ? 0 : wanted.samples;
    samples = std::min(samples, mostSamples_);
    if (width_ == width && height_ == height && worldShare_ == wanted.share && samples_ == samples) return;
    width_ = width;
    height_ = height;
    worldShare_ = wanted.share;
    samples_ = samples;
    auto make = [&](GLuint surface, GLenum format, GLenum place, GLsizei samples) {
        glBindRenderbuffer(GL_RENDERBUFFER, surface);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, surface);
    };
    glBindFramebuffer(GL_FRAMEBUFFER, smooth_.Name());
    make(smoothColor_.Name(), GL_RGBA8, GL_COLOR_ATTACHMENT0, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, frame_.Name());
    make(color_.Name(), GL_RGBA8, GL_COLOR_ATTACHMENT0, samples_);
    make(depth_.Name(), GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT, samples_);

    if (worldShare_ == 1) return;
    std::tie(width, height) = WorldSize();
    glBindFramebuffer(GL_FRAMEBUFFER, worldFrame_.Name());
    make(worldColor_.Name(), GL_RGBA8, GL_COLOR_ATTACHMENT0, 0);
    make(worldDepth_.Name(), GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT, 0);
}

void Painter::Draw(int32_t width, int32_t height) {
    Resize(width, height);
    // New glyphs may move those that the canvases were made with.
    uint32_t glyphs = Shared<GlyphAtlas>().Generation();
    immediate_.Build();
    if (glyphs != Shared<GlyphAtlas>().Generation()) Shared<Ui>().Prepare();
    const auto& pictures = Shared<Ui>().Draw();
    const auto& cameras = Camera::TakeDrawing();

    // Pictures that others show come first.
    for (const Camera* camera : cameras) {
        if (camera->target) DrawCamera(*camera, pictures);
    }
    drawsWorld_ = worldShare_ < 1;
    glBindFramebuffer(GL_FRAMEBUFFER, drawsWorld_ ? worldFrame_.Name() : frame_.Name());
    surfaces_.Forget();
    glDepthMask(GL_TRUE);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    for (const Camera* camera : cameras) {
        if (camera->target) continue;
        // Flat ones show what lies over the world.
        if (camera->orthographic) EnlargeWorld();
        DrawCamera(*camera, pictures);
    }
    EnlargeWorld();
    DrawCanvases(pictures);

    textures_.Tidy();
    meshes_.Tidy();
    surfaces_.Tidy();
}

std::pair<int32_t, int32_t> Painter::WorldSize() const {
    auto part = [&](int32_t whole) { return std::max(int32_t(std::lround(float(whole) * worldShare_)), 1); };
    return {part(width_), part(height_)};
}

void Painter::EnlargeWorld() {
    if (!std::exchange(drawsWorld_, false)) return;
    auto [width, height] = WorldSize();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, worldFrame_.Name());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, frame_.Name());
    glBlitFramebuffer(0, 0, width, height, 0, 0, width_, height_, GL_COLOR_BUFFER_BIT, GL_LINEAR);
    glBindFramebuffer(GL_FRAMEBUFFER, frame_.Name());
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
}

void Painter::DrawNow(const Camera& camera) {
    surfaces_.Forget();
    DrawCamera(camera, Shared<Ui>().Draw());
}

void Painter::Show(int32_t windowWidth, int32_t windowHeight) {
    GLuint from = frame_.Name();
    if (samples_ > 0) {
        glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, smooth_.Name());
        glBlitFramebuffer(0, 0, width_, height_, 0, 0, width_, height_, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        from = smooth_.Name();
    }
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    bool same = windowWidth == width_ && windowHeight == height_;
    glBlitFramebuffer(0, 0, width_, height_, 0, 0, windowWidth, windowHeight, GL_COLOR_BUFFER_BIT,
                      same ? GL_NEAREST : GL_LINEAR);
}

std::vector<Pixel> Painter::Read() {
    std::vector<Pixel> pixels(size_t(width_) * height_);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, samples_ > 0 ? smooth_.Name() : frame_.Name());
    glReadPixels(0, 0, width_, height_, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return pixels;
}

// --- One camera

Matrix4 Painter::FitShadow(const Camera& camera, const LightValues& light) const {
    Vec2 pixels = camera.PixelSize();
    float reach = std::min(camera.farPlane, shadowReach);
    std::array<Vec3, 8> corners;
    for (size_t i = 0; i < corners.size(); ++i) {
        corners[i] = camera.ScreenToWorld(
            {i & 1 ? pixels.x : 0, i & 2 ? pixels.y : 0, i & 4 ? reach : std::min(camera.nearPlane, reach)});
    }
    Vec3 middle = BoundsOf(corners).center;
    float radius = 1;
    for (const Vec3& corner : corners) radius = std::max(radius, Distance(corner, middle));
    radius = std::ceil(radius);

    // Moves in whole pixels of the sun's picture, so that the edges of shadows stand still.
    Quat rotation = FromEuler(light.sunAngles);
    float step = 2 * radius / shadowPixels;
    Vec3 turned = Inverse(rotation) * middle;
    turned = {std::round(turned.x / step) * step, std::round(turned.y / step) * step, turned.z};
    Vec3 sun = rotation * (turned - Vec3{0, 0, radius + sunDistance});
    return Orthographic(-radius, radius, -radius, radius, 0, 2 * radius + sunDistance) * ViewMatrix(sun, rotation);
}

void Painter::DrawCamera(const Camera& camera, std::span<const UiPicture* const> pictures) {
    const LightValues& light = SceneLight::Current();
    Matrix4 toSun = FitShadow(camera, light);
    Frustum shadowSpace(toSun);
    list_.Collect(camera, pictures, SceneLight::ThrowsShadows() ? &shadowSpace : nullptr);
    UploadList();
    if (!list_.Shadows().empty()) DrawShadows(toSun);

    Vec3 eye = camera.GetTransform().Position();
    Matrix4 toClip = camera.Projection() * camera.View();
    Fog fog = camera.orthographic ? Fog() : FogOf(light);  // panels and maps lie far away without being behind air
    constexpr Matrix4 toTexture{{0.5f, 0, 0, 0}, {0, 0.5f, 0, 0}, {0, 0, 0.5f, 0}, {0.5f, 0.5f, 0.5f, 1}};
    SetView({.toClip = toClip,
             .fromClip = Inverse(toClip),
             .toShadow = toTexture * toSun,
             .eye = ToVec4(eye, 1),
             .toSun = ToVec4(-(FromEuler(light.sunAngles) * axis::Forward), list_.Shadows().empty() ? 0.f : 1.f),
             .sun = ToVec4(light.sun),
             .ambient = ToVec4(light.ambient),
             .sky = ToVec4(light.sky),
             .horizon = ToVec4(light.horizon),
             .fogColor = fog.color,
             .lowFogColor = fog.lowColor,
             .fogRange = fog.range});

    Vec2 size = camera.PixelSize() * ShareOf(camera);
    const GlFrame& frame = drawsWorld_ ? worldFrame_ : frame_;
    glBindFramebuffer(GL_FRAMEBUFFER, camera.target ? textures_.FrameOf(*camera.target) : frame.Name());
    glViewport(0, 0, static_cast<GLsizei>(std::lround(size.x)), static_cast<GLsizei>(std::lround(size.y)));
    ClearFor(camera, light);
    DrawMeshes(list_.Solid());
    for (const auto& projection : list_.Projections()) DrawProjection(projection, camera);
    DrawMeshes(list_.Clear());
    if (!camera.target) Rework(camera, frame);
}

void Painter::Rework(const Camera& camera, const GlFrame& frame) {
    for (Component* component : camera.Owner().Components()) {
        auto* effect = dynamic_cast<ImageEffect*>(component);
        if (!effect || !effect->Enabled()) continue;
        effect->OnImagePass([&](const Material& material) {
            if (!material.GetShader()) return;
            auto [width, height] = drawsWorld_ ? WorldSize() : std::pair(width_, height_);
            // The card cannot read what it draws onto.
            glActiveTexture(GL_TEXTURE0 + Program::firstFreeUnit);
            glBindTexture(GL_TEXTURE_2D, picture_.Name());
            if (pictureSize_ != std::pair(width, height)) {
                pictureSize_ = {width, height};
                glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
                for (GLenum way : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
                    glTexParameteri(GL_TEXTURE_2D, way, GL_CLAMP_TO_EDGE);
                glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
            }
            glBindFramebuffer(GL_READ_FRAMEBUFFER, frame.Name());
            glBindFramebuffer(GL_DRAW_FRAMEBUFFER, pictureFrame_.Name());
            glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture_.Name(), 0);
            glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
            glBindFramebuffer(GL_FRAMEBUFFER, frame.Name());

            surfaces_.Forget();
            const Program& program =
                surfaces_.UseWith(material.GetShader()->program, material, {.flat = true, .testsDepth = false});
            if (program.mainTexture < 0) return;
            glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(program.mainTexture));
            glBindTexture(GL_TEXTURE_2D, picture_.Name());
            glBindSampler(static_cast<GLuint>(program.mainTexture), 0);
            glBindVertexArray(nothing_.Name());
            glDrawArrays(GL_TRIANGLES, 0, 3);
            surfaces_.Forget();
        });
    }
}

void Painter::UploadList() {
    auto fill = [](const GlBuffer& buffer, const GlTexture& view, int unit, GLenum format, const auto& content) {
        glBindBuffer(GL_TEXTURE_BUFFER, buffer.Name());
        glBufferData(GL_TEXTURE_BUFFER, static_cast<GLsizeiptr>(content.size() * sizeof(content[0])), content.data(),
                     GL_STREAM_DRAW);
        glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
        glBindTexture(GL_TEXTURE_BUFFER, view.Name());
        glTexBuffer(GL_TEXTURE_BUFFER, format, buffer.Name());
    };
    fill(poses_, posesView_, Program::posesUnit, GL_RGBA32F, list_.Poses());
    fill(instances_, instancesView_, Program::instancesUnit, GL_R32UI, list_.Instances());
}

void Painter::SetView(const View& view) {
    glBindBuffer(GL_UNIFORM_BUFFER, view_.Name());
    glBufferSubData(GL_UNIFORM_BUFFER, 0, sizeof view, &view);
}

void Painter::DrawShadows(const Matrix4& toSun) {
    glBindFramebuffer(GL_FRAMEBUFFER, shadowFrame_.Name());
    glViewport(0, 0, shadowPixels, shadowPixels);
    surfaces_.Forget();
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
    SetView({.toClip = toSun});
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2, 4);
    for (const auto& draw : list_.Shadows())
        DrawMesh(draw, surfaces_.UseWith("shadow", *draw.material, {.mirrored = draw.mirrored}));
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void Painter::ClearFor(const Camera& camera, const LightValues& light) {
    surfaces_.Forget();
    if (camera.clear == Camera::Clear::Nothing) return;
    glDepthMask(GL_TRUE);
    GLbitfield what = GL_DEPTH_BUFFER_BIT;
    if (camera.clear == Camera::Clear::Color) {
        const Color& color = camera.background;
        glClearColor(color.r, color.g, color.b, color.a);
        what |= GL_COLOR_BUFFER_BIT;
    }
    glClear(what);
    if (camera.clear != Camera::Clear::Sky) return;
    if (camera.orthographic) {
        glClearColor(light.sky.r, light.sky.g, light.sky.b, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        return;
    }
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_BLEND);
    sky_.Use();
    glBindVertexArray(nothing_.Name());
    glDrawArrays(GL_TRIANGLES, 0, 3);
}

// --- Single things

void Painter::DrawMesh(const DrawList::Draw& draw, const Program& program) {
    meshes_.Bind(*draw.mesh);
    glUniform1i(program.firstInstance, static_cast<GLint>(draw.firstInstance));
    glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(draw.part.count), GL_UNSIGNED_INT,
                            reinterpret_cast<const void*>(size_t{draw.part.first} * sizeof(uint32_t)),
                            static_cast<GLsizei>(draw.instances));
}

void Painter::DrawMeshes(Draws draws) {
    for (const auto& draw : draws) {
        if (draw.picture)
            DrawPicture(*draw.picture, true);
        else
            DrawMesh(draw,
                     surfaces_.Use(*draw.material, {.mirrored = draw.mirrored, .flat = draw.mesh->normals.empty()}));
    }
}

void Painter::DrawProjection(const DrawList::Projection& projection, const Camera& camera) {
    Matrix4 toPicture = projection.projector->Projection();
    CutTo(toPicture, camera, ShareOf(camera));
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(-1, -1);
    for (const auto& draw : list_.Below(projection)) {
        const Program& program =
            surfaces_.UseWith("projector", *projection.projector->material, {.mirrored = draw.mirrored});
        glUniformMatrix4fv(program.toPicture, 1, GL_FALSE, &toPicture.x.x);
        DrawMesh(draw, program);
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
    glDisable(GL_SCISSOR_TEST);
}

void Painter::DrawPicture(const UiPicture& picture, bool testsDepth) {
    meshes_.Bind(picture);
    float share = drawsWorld_ ? worldShare_ : 1;
    bool cut = false;
    for (const UiPicture::Batch& batch : picture.batches) {
        if (batch.clip) {
            const Rect& area = *batch.clip;
            auto pixel = [&](float place) { return static_cast<GLint>(std::lround(place * share)); };
            GLint left = pixel(area.x), right = pixel(area.x + area.width);
            GLint bottom = pixel(area.y), top = pixel(area.y + area.height);
            if (right <= left || top <= bottom) continue;
            glScissor(left, bottom, right - left, top - bottom);
        }
        if (cut != batch.clip.has_value()) {
            cut = !cut;
            (cut ? glEnable : glDisable)(GL_SCISSOR_TEST);
        }
        const Program& program =
            surfaces_.Use(batch.material ? *batch.material : *onCanvas_, {.flat = true,
                                                                          .onCanvas = true,
                                                                          .testsDepth = testsDepth,
                                                                          .texture = batch.texture.Get(),
                                                                          .glyphs = batch.glyphs});
        glUniform1i(program.firstInstance, 0);
        glDrawArrays(GL_TRIANGLES, static_cast<GLint>(batch.first), static_cast<GLsizei>(batch.count));
    }
    if (cut) glDisable(GL_SCISSOR_TEST);
}

void Painter::DrawCanvases(std::span<const UiPicture* const> pictures) {
    auto width = static_cast<float>(width_), height = static_cast<float>(height_);
    constexpr float depth = 2 * Canvas::depthWithoutCamera;
    glBindFramebuffer(GL_FRAMEBUFFER, frame_.Name());
    glViewport(0, 0, width_, height_);
    SetView({.toClip = Orthographic(0, width, 0, height, -depth, depth)});
    surfaces_.Forget();
    for (const UiPicture* picture : pictures) {
        if (!picture->camera && !picture->inWorld && !picture->corners.empty()) DrawPicture(*picture, false);
    }
    if (!immediate_.Get().corners.empty()) DrawPicture(immediate_.Get(), false);
}

}  // namespace engine
