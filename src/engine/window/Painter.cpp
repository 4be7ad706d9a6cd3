/*
 * Draws a whole frame: first the cameras whose pictures others show, then those of the screen,
 * then the UI on top. With a resolution scale below 1 the world goes onto the smaller `world_`,
 * which is stretched over the screen's picture before the first orthographic camera or the UI.
 * `drawTarget_` says where drawing goes at the moment, and is restored after each camera because
 * effects may draw in between. `materialBinder_` remembers what it sent, so direct changes to the
 * card's state are followed or preceded by `InvalidateState`. `Draw` comes first, then
 * `CopyToWindow`, then `ReadPixels`.
 */
#include "engine/window/Painter.h"

#include <cmath>
#include <utility>

#include "engine/object/Runtime.h"
#include "engine/render/ImageEffect.h"
#include "engine/render/WorldQuality.h"
#include "engine/ui/GlyphAtlas.h"
#include "engine/ui/Ui.h"
#include "engine/window/DriverMemory.h"
#include "engine/window/ProgramTexts.h"

namespace engine {
namespace {

constexpr GLsizei shadowPixels = 2048;
constexpr float shadowReach = 45;  // units from the camera
// In units: things up to this far outside the space that has shadows, towards the sun, still throw some into it.
constexpr float sunDistance = 100;

Vec4 ToVec4(const Color& color) { return {color.r, color.g, color.b, color.a}; }
Vec4 ToVec4(const Vec3& point, float w) { return {point.x, point.y, point.z, w}; }

// Limits the next draws to the part of the camera's picture in which the projector's picture can be: the things that it
// falls on may fill all of it.
void ClipToProjection(const Matrix4& projection, const Camera& camera, float resolutionScale) {
    // Takes the corners of the clip cube back into the world. The bits of the index choose the
    // signs: 5 is binary 101 and gives (1, -1, 1).
    Matrix4 toWorld = Inverse(projection);
    std::array<Vec3, 8> corners;
    for (size_t i = 0; i < corners.size(); ++i) {
        Vec4 corner = toWorld * Vec4{i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f, 1};
        corners[i] = camera.WorldToScreen(Xyz(corner) / corner.w);
        // Such a corner has no usable place on the screen. The scissor test stays off, so the
        // whole picture is drawn.
        if (corners[i].z < camera.nearPlane) return;  // it reaches around the camera
        // The camera counts in full pixels, but the target may be smaller.
        corners[i] *= resolutionScale;
    }
    Bounds area = BoundsOf(corners);
    Vec2 size = camera.SizeInPixels() * resolutionScale;
    // Keeps the area within the picture, as `glScissor` refuses negative sizes. An area from 2000
    // to 2100 in a picture 1920 wide becomes empty: both edges are 1920.
    auto pixel = [](float coordinate, float limit) { return static_cast<GLint>(Clamp(coordinate, 0, limit)); };
    GLint left = pixel(area.MinCorner().x, size.x), bottom = pixel(area.MinCorner().y, size.y);
    // One is added so that pixels covered in part are included: from 10.2 to 20.7 the left edge is
    // 10 and the right one 21, which makes a width of 11.
    glScissor(left, bottom, pixel(area.MaxCorner().x + 1, size.x) - left,
              pixel(area.MaxCorner().y + 1, size.y) - bottom);
    glEnable(GL_SCISSOR_TEST);
}

// `range` holds the near distance, one over the depth of the fog, the height of its top and one
// over its height. A second number of 0 means that there is no fog, which `DrawScene` relies on.
struct Fog {
    Vec4 color = {}, lowColor = {}, range = {};
};

// Returns the fog that is set for all materials, which has another colour near the ground; without one, the fog of the
// scene.
Fog FogOf(const LightValues& light) {
    // The lower limit keeps the result finite and above 0 when both ends are equal or swapped. Fog
    // from 10 to 60 gives 1 / 50 = 0.02.
    auto inverseDistance = [](float from, float to) { return 1 / std::max(to - from, 0.01f); };
    const Material& globalMaterial = Shader::GlobalMaterial();
    if (globalMaterial.HasKeyword("_FOG_ON")) {
        Vec4 range = globalMaterial.GetVector("_FogParam");  // top, bottom, near, far
        return {globalMaterial.GetVector("_DistanceFogColor"),
                globalMaterial.GetVector("_HeightFogColor"),
                {range.z, inverseDistance(range.z, range.w), range.x, inverseDistance(range.y, range.x)}};
    }
    if (!light.fog) return {};
    return {ToVec4(light.fogColor),
            ToVec4(light.fogColor),
            {light.fogStart, inverseDistance(light.fogStart, light.fogEnd), 0, 0}};
}

// Calls `call` for each effect on the camera's object. Effects are game code: each may disable or destroy others, and
// the camera, too.
template <class F>
void ForEachEffect(const Ref<Camera>& camera, F&& call) {
    // The camera and the number of components are looked up again in each round, since the call
    // before may have changed them.
    for (size_t i = 0; camera && i < camera->Owner().Components().size(); ++i) {
        auto* effect = dynamic_cast<ImageEffect*>(camera->Owner().Components()[i]);
        if (effect && effect->Running()) RunAndLogFailure(effect->GetType().Name(), [&] { call(*effect); });
    }
}

// True for opaque and cutout surfaces that test and write depth. Pictures and materials without a
// shader count as not hiding it, so they are drawn after the sky.
bool HidesTheSky(const DrawList::Draw& draw) {
    const Shader* shader = draw.picture ? nullptr : draw.material->GetShader().Get();
    return shader && shader->writesDepth && shader->testsDepth && shader->blend != Shader::Blend::Alpha &&
           shader->blend != Shader::Blend::Additive;
}

Ptr<Texture> SmallTexture(int32_t width, int32_t height) {
    auto texture = New<Texture>(width, height);
    texture->SetFilter(Texture::Filter::Mipmaps);
    return texture;
}

}  // namespace

// A kind of mesh that is first shown in the middle of a fight: an effect, or a character who fades or turns to stone.
struct Painter::MeshKind {
    // This passes through `MaterialBinder::Use`, so "lit" is warmed up as the variant that the
    // current settings ask for.
    std::string_view program;
    Shader::Blend blend;
    bool hasTexture = false;
};

Painter::Painter()
    : materialBinder_(textures_),
      canvasMaterial_(New<Material>(Shader::Find("Unlit/Transparent"))),
      copyMaterial_(New<Material>(Shader::Find("Unlit"))),
      sky_("sky", programs::fullScreenVertex, programs::skyFragment) {
    std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    // These are the names of Mesa's renderers that draw on the processor.
    usesSoftwareRenderer_ = renderer.find("llvmpipe") != renderer.npos || renderer.find("softpipe") != renderer.npos;
    glGetIntegerv(GL_MAX_SAMPLES, &maxSamples_);
    if (usesSoftwareRenderer_) memoryThread_ = PrepareHeapForDriver();
    DirectPainter::Set(this);

    // Rows lie without gaps. With the usual alignment of 4, a row of 3 bytes would be read as if
    // it took 4.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    // Equal depth passes too, so a surface can be drawn again over itself.
    glDepthFunc(GL_LEQUAL);
    glCullFace(GL_BACK);

    glBindBuffer(GL_UNIFORM_BUFFER, view_.Name());
    glBufferData(GL_UNIFORM_BUFFER, sizeof(View), nullptr, GL_DYNAMIC_DRAW);
    // The buffer stays at binding point 0. Later only its content changes, through `SetView`.
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, view_.Name());

    // The shadow map is bound to its own unit here and stays there.
    glActiveTexture(GL_TEXTURE0 + Program::shadowsUnit);
    glBindTexture(GL_TEXTURE_2D, shadows_.Name());
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT24, shadowPixels, shadowPixels, 0, GL_DEPTH_COMPONENT,
                 GL_UNSIGNED_INT, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    // A lookup compares depths instead of returning one, and the linear filter then blends the
    // outcomes, which softens the edge.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glBindFramebuffer(GL_FRAMEBUFFER, shadowFrame_.Name());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, shadows_.Name(), 0);
    // The frame has only a depth surface, so drawing and reading colour are switched off for it.
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE);
    // The lists are still empty, but this gives both buffers storage and binds them to their units
    // before anything is drawn.
    UploadInstances();
}

Painter::~Painter() { DirectPainter::Set(nullptr); }

void Painter::Resize(int32_t width, int32_t height) {
    const WorldQuality& quality = Shared<WorldQuality>();
    // Multisampling is used only at full resolution, and on the processor only from 4 samples on:
    // with 2 wanted, it gets 0 there and the card gets 2 if it can.
    const bool isSmooth = quality.resolutionScale >= 1 && quality.samples >= (usesSoftwareRenderer_ ? 4 : 2);
    const int32_t samples = isSmooth ? std::min(quality.samples, maxSamples_) : 0;
    if (width_ == width && height_ == height && worldResolutionScale_ == quality.resolutionScale && samples_ == samples)
        return;
    width_ = width;
    height_ = height;
    worldResolutionScale_ = quality.resolutionScale;
    samples_ = samples;
    warmedUpCount_ = 0;  // the driver has programs for each kind of surface
    // Attaches to whichever frame is bound, so the frame has to be bound before the call.
    auto createSurface = [&](GLuint renderbuffer, GLenum format, GLenum attachment, GLsizei samples) {
        glBindRenderbuffer(GL_RENDERBUFFER, renderbuffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, renderbuffer);
    };
    glBindFramebuffer(GL_FRAMEBUFFER, singleSampleFrame_.Name());
    createSurface(singleSampleColor_.Name(), GL_RGBA8, GL_COLOR_ATTACHMENT0, 0);
    glBindFramebuffer(GL_FRAMEBUFFER, frame_.Name());
    createSurface(color_.Name(), GL_RGBA8, GL_COLOR_ATTACHMENT0, samples_);
    createSurface(depth_.Name(), GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT, samples_);

    auto scaled = [&](int32_t whole) {
        // Never less than one pixel: 1080 at a scale of 0.5 gives 540, but 1 at 0.3 would round to
        // 0.
        return std::max(int32_t(std::lround(float(whole) * worldResolutionScale_)), 1);
    };
    world_ = worldResolutionScale_ < 1 ? New<RenderTexture>(scaled(width), scaled(height)) : nullptr;
}

void Painter::Draw(int32_t width, int32_t height, bool fitsWindow) {
    Resize(width, height);
    // Where the processor draws, a window keeps its picture, so that it can be read later.
    drawsOntoWindow_ = fitsWindow && usesSoftwareRenderer_ && worldResolutionScale_ < 1;
    // New glyphs may move those with which the canvases were built.
    uint32_t glyphGeneration = Shared<GlyphAtlas>().Generation();
    immediate_.Build();
    // Has to happen before `PaintPictures`, or the canvases would be painted with the old places
    // of their glyphs.
    if (glyphGeneration != Shared<GlyphAtlas>().Generation()) Shared<Ui>().UpdateLayoutsAndMeshes();
    const UiPictures& pictures = Shared<Ui>().PaintPictures();
    // Kept for the length of the frame, so that a camera drawn by game code in between uses the
    // same pictures.
    pictures_ = &pictures;
    const auto& cameras = Camera::TakeCamerasToDraw();

    // Cameras whose pictures others show come first.
    for (const auto& camera : cameras) {
        if (camera && camera->target) DrawCamera(camera, pictures);
    }
    // Set only after the cameras with targets of their own; from here on `TargetOf` sends cameras
    // to the smaller picture.
    drawsOntoWorldPicture_ = worldResolutionScale_ < 1;
    BindTarget(drawsOntoWorldPicture_ ? TargetOf(*world_) : ScreenTarget());
    materialBinder_.InvalidateState();
    glDepthMask(GL_TRUE);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    // Cameras whose picture a later camera clears are not drawn.
    size_t first = 0;
    for (size_t i = 0; i < cameras.size(); ++i) {
        const auto& camera = cameras[i];
        // Ends at the last such camera: if those at 0 and 2 of five clear the picture, drawing
        // starts at 2. If none does, it starts at 0.
        if (camera && !camera->target.Stored() && camera->clear <= Camera::Clear::Color) first = i;
    }
    for (const auto& camera : std::span(cameras).subspan(first)) {
        // Checked again, since effects of an earlier camera may have destroyed this one. A camera
        // whose target was released is left out and doesn't end up on the screen.
        if (!camera || camera->target.Stored()) continue;
        // Orthographic cameras show things that lie over the world.
        if (camera->orthographic) UpscaleWorldPicture();
        DrawCamera(camera, pictures);
    }
    // Does nothing if an orthographic camera has already caused it.
    UpscaleWorldPicture();
    DrawScreenUi(pictures);
    if (usesSoftwareRenderer_) WarmUpNextProgram();
    pictures_ = nullptr;

    textures_.DropUnusedTargets();
    // It takes a moment to look through all the other copies, so this isn't done in each frame.
    constexpr uint64_t framesBetweenCleanups = 60;
    if (++frames_ % framesBetweenCleanups != 0) return;
    textures_.DropUnusedCopies();
    meshes_.DropUnusedCopies();
    materialBinder_.DropOutdatedValues();
}

void Painter::UpscaleWorldPicture() {
    // Taking the flag back at once makes later calls in the same frame do nothing, and sends the
    // cameras that follow to the screen.
    if (!std::exchange(drawsOntoWorldPicture_, false)) return;
    // `Draw` without a texture to draw onto uses `drawTarget_`, so this has to be set first.
    drawTarget_ = ScreenTarget();
    Draw(world_, nullptr, nullptr, 0);
    // `glClear` obeys the depth mask, which the copy has switched off or may have. The screen's
    // depth holds nothing of the world, so what follows starts with it empty.
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
}

void Painter::CopyToWindow(int32_t windowWidth, int32_t windowHeight) {
    if (drawsOntoWindow_) return;
    DrawTarget picture = ScreenTarget();
    // OpenGL cannot merge samples and change the size in one blit, so the samples are merged at
    // the same size first and the result is then stretched.
    if (samples_ > 0) {
        const DrawTarget singleSample{singleSampleFrame_.Name(), width_, height_};
        // The exchange hands over the old picture as the source and leaves the merged one for the
        // copy below.
        CopyAndBindTarget(std::exchange(picture, singleSample), singleSample, GL_COLOR_BUFFER_BIT);
    }
    CopyAndBindTarget(picture, {0, windowWidth, windowHeight}, GL_COLOR_BUFFER_BIT);
}

// With multisampling this reads the merged picture, which `CopyToWindow` fills, so that has to run
// first. The rows come from the bottom up, as OpenGL stores them.
std::vector<Pixel> Painter::ReadPixels() {
    std::vector<Pixel> pixels(size_t(width_) * height_);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, samples_ > 0 ? singleSampleFrame_.Name() : ScreenTarget().frame);
    glReadPixels(0, 0, width_, height_, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return pixels;
}

// --- One camera

Matrix4 Painter::FindShadowMatrix(const Camera& camera, const LightValues& light) const {
    Vec2 pixels = camera.SizeInPixels();
    // Only the part of the view up to this distance gets shadows, which spends the pixels of the
    // map on what is near.
    float reach = std::min(camera.farPlane, shadowReach);
    std::array<Vec3, 8> corners;
    for (size_t i = 0; i < corners.size(); ++i) {
        corners[i] = camera.ScreenToWorld(
            {i & 1 ? pixels.x : 0, i & 2 ? pixels.y : 0, i & 4 ? reach : std::min(camera.nearPlane, reach)});
    }
    Vec3 middle = BoundsOf(corners).center;
    float radius = 1;
    // A sphere around the corners fits the view however the sun is turned.
    for (const Vec3& corner : corners) radius = std::max(radius, Distance(corner, middle));
    // Rounding up keeps the size, and so the step below, the same through small changes: 37.2 and
    // 37.9 both become 38.
    radius = std::ceil(radius);

    // Moves in whole pixels of the sun's picture, so that the edges of shadows stand still.
    Quat rotation = FromEuler(light.sunAngles);
    // The width of one pixel of the map: a radius of 32 gives 64 / 2048 = 0.03125 units.
    float step = 2 * radius / shadowPixels;
    // The rounding has to happen along the axes of the sun's picture, so the middle is turned into
    // them and back. Depth needs no rounding.
    Vec3 turned = Inverse(rotation) * middle;
    turned = {std::round(turned.x / step) * step, std::round(turned.y / step) * step, turned.z};
    Vec3 sun = rotation * (turned - Vec3{0, 0, radius + sunDistance});
    // With a radius of 40 the sun stands 140 before the middle, and the sphere reaches from 100 to
    // 180, which is just the far end of 2 * 40 + 100.
    return Orthographic(-radius, radius, -radius, radius, 0, 2 * radius + sunDistance) * ViewMatrix(sun, rotation);
}

Painter::DrawTarget Painter::TargetOf(const RenderTexture& texture) {
    return {textures_.GetOrCreateFramebuffer(texture), texture.Width(), texture.Height(), 1};
}

Painter::DrawTarget Painter::TargetOf(const Camera& camera) {
    if (camera.target) return TargetOf(*camera.target);
    if (!drawsOntoWorldPicture_) return ScreenTarget();
    DrawTarget target = TargetOf(*world_);
    // The camera goes on counting in full pixels. This factor brings scissor areas down to the
    // smaller picture.
    target.resolutionScale = worldResolutionScale_;
    return target;
}

Painter::DrawTarget Painter::ScreenTarget() const { return {drawsOntoWindow_ ? 0 : frame_.Name(), width_, height_, 1}; }

void Painter::BindTarget(const DrawTarget& target) {
    // Only a change of frame needs the wait, and only where the processor draws.
    if (std::exchange(lastFramebuffer_, target.frame) != target.frame && usesSoftwareRenderer_) {
        // The driver throws a picture's lock away once it sees that the picture is ready, though the thread that has
        // just finished it may still hold the lock. Waiting for the picture here takes the lock after that thread.
        GLsync picture = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
        glWaitSync(picture, 0, GL_TIMEOUT_IGNORED);
        glDeleteSync(picture);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, target.frame);
    glViewport(0, 0, target.width, target.height);
}

void Painter::Draw(const Camera& camera) {
    // Within a frame the pictures are already painted; outside of one they have to be painted for
    // this call.
    if (pictures_) return DrawCamera(const_cast<Camera*>(&camera), *pictures_);
    DrawCamera(const_cast<Camera*>(&camera), Shared<Ui>().PaintPictures());
}

void Painter::DrawCamera(const Ref<Camera>& camera, const UiPictures& pictures) {
    // Remembered so that a camera drawn from within an effect doesn't change where the outer one
    // draws.
    DrawTarget before = std::exchange(drawTarget_, TargetOf(*camera));
    ForEachEffect(camera, [](ImageEffect& effect) { effect.OnBeforeDrawing(); });
    // Game code has just run, so the camera may be gone or its target lost. The target is also
    // looked up again, as it may be another one now.
    if (camera && !camera->HasLostTarget()) {
        drawTarget_ = TargetOf(*camera);
        DrawScene(*camera, pictures);
        // Comes before the effects, whose programs read this depth in `Draw`.
        if (camera->depthMode != Camera::DepthMode::None) CopyDepthForEffects();
        ApplyEffects(camera);
    }
    drawTarget_ = before;
}

void Painter::DrawScene(const Camera& camera, const UiPictures& pictures) {
    const LightValues& light = SceneLight::Current();
    Matrix4 toSun = FindShadowMatrix(camera, light);
    Frustum shadowSpace(toSun);
    list_.Collect(camera, pictures, Shared<WorldQuality>().shadows ? &shadowSpace : nullptr);
    // Has to follow `Collect` and precede all draws, the shadow map's included: draws find their
    // matrices by their position in these lists.
    UploadInstances();
    if (!list_.ShadowCasters().empty()) DrawShadowMap(toSun);

    Vec3 eye = camera.GetTransform().Position();
    Matrix4 toClip = camera.Projection() * camera.View();
    Fog fog = camera.orthographic ? Fog() : FogOf(light);  // panels and maps lie far away without being behind air
    // Lets the binder choose the program without fog. It has to be set before the first mesh of
    // this camera.
    materialBinder_.foggy = fog.range.y != 0;
    // Moves clip space, from -1 to 1, to texture space, from 0 to 1: -1 gives -0.5 + 0.5 = 0.
    constexpr Matrix4 toTexture{{0.5f, 0, 0, 0}, {0, 0.5f, 0, 0}, {0, 0, 0.5f, 0}, {0.5f, 0.5f, 0.5f, 1}};
    // Comes after the shadow map, which sets a view of its own. The fourth number of `toSun` is 0
    // without shadow casters, since the map isn't redrawn then and may still hold an older
    // picture.
    SetView({.toClip = toClip,
             .fromClip = Inverse(toClip),
             .toShadow = toTexture * toSun,
             .eye = ToVec4(eye, 1),
             .toSun = ToVec4(-(FromEuler(light.sunAngles) * axis::Forward), list_.ShadowCasters().empty() ? 0.f : 1.f),
             .sun = ToVec4(light.sun),
             .ambient = ToVec4(light.ambient),
             .sky = ToVec4(light.sky),
             .horizon = ToVec4(light.horizon),
             .fogColor = fog.color,
             .lowFogColor = fog.lowColor,
             .fogRange = fog.range});

    BindTarget(drawTarget_);
    ClearFor(camera, light);
    const Draws solid = list_.Solid();
    // The sky is not painted where something stands before it.
    const auto others = std::ranges::find_if_not(solid, HidesTheSky);
    DrawMeshesAndPictures({solid.begin(), others});
    if (camera.clear == Camera::Clear::Sky && !camera.orthographic) DrawSky();
    DrawMeshesAndPictures({others, solid.end()});
    // Projected pictures lie on solid things, so they need those drawn already. What is
    // transparent comes last and blends with all of it.
    for (const auto& projection : list_.Projections()) DrawProjection(projection, camera);
    DrawMeshesAndPictures(list_.Transparent());
}

void Painter::ApplyEffects(const Ref<Camera>& camera) {
    Ptr<RenderTexture> source;
    ForEachEffect(camera, [&](ImageEffect& effect) {
        if (!effect.ChangesPicture()) return;
        // Borrowed once, and only if an effect changes the picture at all.
        if (!source) source = RenderTexture::Borrow(drawTarget_.width, drawTarget_.height);
        // Copied anew for each effect, so that it sees what the one before has drawn onto
        // `drawTarget_`.
        CopyAndBindTarget(drawTarget_, TargetOf(*source), GL_COLOR_BUFFER_BIT);
        effect.OnImagePass(source);
    });
    RenderTexture::GiveBack(source);
}

void Painter::CopyDepthForEffects() {
    // The depth of the camera before is held until here, so that later passes can still read it.
    RenderTexture::GiveBack(depths_);
    depths_ = RenderTexture::Borrow(drawTarget_.width, drawTarget_.height, 0, RenderTexture::Format::Depth);
    CopyAndBindTarget(drawTarget_, TargetOf(*depths_), GL_DEPTH_BUFFER_BIT);
}

void Painter::CopyAndBindTarget(const DrawTarget& from, const DrawTarget& onto, GLbitfield buffers) {
    BindTarget(onto);
    // `BindTarget` binds the frame for drawing and for reading, so the source has to be bound
    // after it.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.frame);
    // Depth may only be copied with `GL_NEAREST`, which holds because `CopyDepthForEffects` passes
    // equal sizes.
    bool isSameSize = from.width == onto.width && from.height == onto.height;
    glBlitFramebuffer(0, 0, from.width, from.height, 0, 0, onto.width, onto.height, buffers,
                      isSameSize ? GL_NEAREST : GL_LINEAR);
}

void Painter::Draw(const Ptr<RenderTexture>& from, const Ptr<RenderTexture>& onto, const Material* material,
                   int32_t pass) {
    // A released texture tests like none at all. Without this check the picture would land on
    // `drawTarget_`.
    if (onto.Stored() && !onto) return;  // it was released
    const DrawTarget target = onto ? TargetOf(*onto) : drawTarget_;
    if (target.width == 0 || (material && !material->GetShader())) return;
    Ptr<RenderTexture> source = from;
    // If there is no texture to draw onto, `from` has to be set, as the two would otherwise be
    // equal and its size is read here.
    if (from == onto) {
        // The card cannot read what it draws onto.
        source = RenderTexture::Borrow(from->Width(), from->Height(), 0, from->GetFormat());
        CopyAndBindTarget(target, TargetOf(*source), GL_COLOR_BUFFER_BIT);
    }
    materialBinder_.InvalidateState();
    const Program& program = materialBinder_.UseProgram(material ? material->GetShader()->ProgramForPass(pass) : "copy",
                                                        material ? *material : *copyMaterial_,
                                                        {.showsBothSides = true, .testsDepth = false});
    // Replaces the main texture that the material has just bound.
    if (program.mainTexture >= 0) textures_.Bind(program.mainTexture, source.Get(), true);
    if (program.depthTexture >= 0) textures_.Bind(program.depthTexture, depths_.Get(), true);
    BindTarget(target);
    // No corners are stored: the vertex program places them by their number. OpenGL still wants a
    // vertex array bound.
    glBindVertexArray(emptyVertexArray_.Name());
    glDrawArrays(GL_TRIANGLES, 0, 3);
    // The units now hold other textures than the binder remembers.
    materialBinder_.InvalidateState();
    if (from == onto) RenderTexture::GiveBack(source);
}

void Painter::UploadInstances() {
    // Where the processor draws, the driver compiles a program anew when the size of such a list becomes a power of two
    // or stops being one, and when the second byte of the size becomes 0 or stops being so. Here neither ever is.
    constexpr size_t step = 1 << 16;
    auto upload = [](const GlBuffer& buffer, const GlTexture& view, int unit, GLenum format, const auto& content) {
        const size_t size = content.size() * sizeof(content[0]);
        glBindBuffer(GL_TEXTURE_BUFFER, buffer.Name());
        // No content takes 65536 + 16384 = 81920 bytes, 70000 bytes take 2 * 65536 + 16384 =
        // 147456. Fresh storage each time also lets the card finish with the old content.
        glBufferData(GL_TEXTURE_BUFFER, static_cast<GLsizeiptr>((size / step + 1) * step + step / 4), nullptr,
                     GL_STREAM_DRAW);
        glBufferSubData(GL_TEXTURE_BUFFER, 0, static_cast<GLsizeiptr>(size), content.data());
        glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
        glBindTexture(GL_TEXTURE_BUFFER, view.Name());
        glTexBuffer(GL_TEXTURE_BUFFER, format, buffer.Name());
    };
    upload(poses_, posesView_, Program::posesUnit, GL_RGBA32F, list_.InstanceMatrixRows());
    upload(instances_, instancesView_, Program::instancesUnit, GL_R32UI, list_.InstanceFirstRows());
}

void Painter::SetView(const View& view) {
    glBindBuffer(GL_UNIFORM_BUFFER, view_.Name());
    glBufferSubData(GL_UNIFORM_BUFFER, 0, sizeof view, &view);
}

void Painter::DrawShadowMap(const Matrix4& toSun) {
    BindTarget({shadowFrame_.Name(), shadowPixels, shadowPixels});
    materialBinder_.InvalidateState();
    // Needed for the clear, which leaves depth alone while the mask is off.
    glDepthMask(GL_TRUE);
    glClear(GL_DEPTH_BUFFER_BIT);
    // The members not named here fall back to their defaults, so the camera's view has to be set
    // in full afterwards.
    SetView({.toClip = toSun});
    glEnable(GL_POLYGON_OFFSET_FILL);
    // Pushes the stored depth a little away from the sun, so that surfaces don't throw shadows on
    // themselves.
    glPolygonOffset(2, 4);
    for (const auto& draw : list_.ShadowCasters())
        DrawMesh(draw, materialBinder_.UseProgram("shadow", *draw.material, {.mirrored = draw.mirrored}));
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void Painter::ClearFor(const Camera& camera, const LightValues& light) {
    // Stands before the early return, so that the draws of this camera start afresh even if it
    // clears nothing.
    materialBinder_.InvalidateState();
    if (camera.clear == Camera::Clear::Nothing) return;
    glDepthMask(GL_TRUE);
    GLbitfield buffers = GL_DEPTH_BUFFER_BIT;
    if (camera.clear == Camera::Clear::Color) {
        const Color& color = camera.background;
        glClearColor(color.r, color.g, color.b, color.a);
        buffers |= GL_COLOR_BUFFER_BIT;
    }
    glClear(buffers);
    // A perspective camera gets its sky from `DrawSky`, so its colour needs no clearing. An
    // orthographic one gets an even colour instead.
    if (camera.clear != Camera::Clear::Sky || !camera.orthographic) return;
    glClearColor(light.sky.r, light.sky.g, light.sky.b, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Painter::DrawSky() {
    glDepthMask(GL_FALSE);
    // The sky is tested against depth but writes none, so it fills only what solid things have
    // left free.
    glEnable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_BLEND);
    sky_.Use();
    glBindVertexArray(emptyVertexArray_.Name());
    glDrawArrays(GL_TRIANGLES, 0, 3);
    materialBinder_.InvalidateState();
}

// --- Single things

void Painter::DrawMesh(const DrawList::Draw& draw, const Program& program) {
    meshes_.Bind(*draw.mesh);
    // The number of an instance starts at 0 in each draw, so the program adds this to find its
    // place in the uploaded lists.
    glUniform1i(program.firstInstance, static_cast<GLint>(draw.firstInstance));
    // The offset counts in bytes: a part that starts at index 300 begins at 300 * 4 = 1200.
    glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(draw.part.count), GL_UNSIGNED_INT,
                            reinterpret_cast<const void*>(size_t{draw.part.first} * sizeof(uint32_t)),
                            static_cast<GLsizei>(draw.instances));
}

void Painter::DrawMeshesAndPictures(Draws draws) {
    for (const auto& draw : draws) {
        if (draw.picture)
            DrawPicture(*draw.picture, true);
        else
            DrawMesh(draw, materialBinder_.Use(*draw.material, {.mirrored = draw.mirrored,
                                                                .showsBothSides = draw.mesh->normals.empty()}));
    }
}

void Painter::DrawProjection(const DrawList::Projection& projection, const Camera& camera) {
    // Draws the things below the projector a second time with its material. The scissor only saves
    // work.
    Matrix4 toPicture = projection.projector->ViewProjection();
    ClipToProjection(toPicture, camera, drawTarget_.resolutionScale);
    glEnable(GL_POLYGON_OFFSET_FILL);
    // Pulls the picture a little towards the camera, so that it wins against the same surface
    // drawn before.
    glPolygonOffset(-1, -1);
    for (const auto& draw : list_.DrawsUnder(projection)) {
        const Program& program =
            materialBinder_.UseProgram("projector", *projection.projector->material, {.mirrored = draw.mirrored});
        // Uniforms belong to the current program, so this has to follow `UseProgram`.
        glUniformMatrix4fv(program.toPicture, 1, GL_FALSE, &toPicture.x.x);
        DrawMesh(draw, program);
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
    glDisable(GL_SCISSOR_TEST);
}

void Painter::DrawPicture(const UiPicture& picture, bool testsDepth) {
    meshes_.Bind(picture);
    // Follows whether the scissor test is on. It has to be off on entry, and is off again at the
    // end.
    bool clips = false;
    for (const UiPicture::Batch& batch : picture.batches) {
        if (batch.clip) {
            const Rect& area = *batch.clip;
            auto pixel = [&](float coordinate) {
                return static_cast<GLint>(std::lround(coordinate * drawTarget_.resolutionScale));
            };
            // Both edges are rounded, not the width, so that neighbours meet without a gap: 10.4
            // with a width of 5.3 reaches from 10 to 16.
            GLint left = pixel(area.x), right = pixel(area.x + area.width);
            GLint bottom = pixel(area.y), top = pixel(area.y + area.height);
            // Nothing of the batch would show, and `glScissor` refuses negative sizes.
            if (right <= left || top <= bottom) continue;
            glScissor(left, bottom, right - left, top - bottom);
        }
        if (clips != batch.clip.has_value()) {
            clips = !clips;
            (clips ? glEnable : glDisable)(GL_SCISSOR_TEST);
        }
        const Program& program = materialBinder_.Use(batch.material ? *batch.material : *canvasMaterial_,
                                                     {.showsBothSides = true,
                                                      .onCanvas = true,
                                                      .testsDepth = testsDepth,
                                                      .texture = batch.texture.Get(),
                                                      .usesGlyphAtlas = batch.usesGlyphAtlas});
        // The program may be shared with meshes, whose last draw could have left another number
        // here.
        glUniform1i(program.firstInstance, 0);
        glDrawArrays(GL_TRIANGLES, static_cast<GLint>(batch.first), static_cast<GLsizei>(batch.count));
    }
    if (clips) glDisable(GL_SCISSOR_TEST);
}

void Painter::DrawScreenUi(const UiPictures& pictures) {
    auto width = static_cast<float>(width_), height = static_cast<float>(height_);
    constexpr float depth = 2 * Canvas::depthWithoutCamera;
    BindTarget(ScreenTarget());
    // One unit is one pixel, with the origin at the bottom left.
    SetView({.toClip = Orthographic(0, width, 0, height, -depth, depth)});
    materialBinder_.foggy = false;
    materialBinder_.InvalidateState();
    for (const UiPicture* picture : pictures) {
        // Pictures with a camera or in the world are left to the passes of the cameras.
        if (!picture->camera && !picture->inWorld && !picture->corners.empty()) DrawPicture(*picture, false);
    }
    // Drawn last, so that diagnostics lie over the UI.
    if (!immediate_.Get().corners.empty()) DrawPicture(immediate_.Get(), false);
}

// Draws one kind of surface in each frame without showing it, so that the driver compiles its
// programs now and not when it first appears. `Resize` starts the round again.
void Painter::WarmUpNextProgram() {
    using enum Shader::Blend;
    constexpr MeshKind meshKinds[] = {
        {"unlit", Additive, true},  {"unlit", Alpha, true},  {"unlit", Alpha},     {"unlit", Opaque},
        {"effect", Additive, true}, {"effect", Alpha, true}, {"lit", Alpha, true}, {"lit", Alpha},
        {"stone", Opaque}};
    constexpr int pictureKindCount = 6;
    // 6 pictures and 9 meshes make 15 kinds, which in 4 places take 60 frames.
    constexpr int kindCount = pictureKindCount + static_cast<int>(std::size(meshKinds));
    enum Place { onCanvas, overAll, inWorld, inFog, placeCount };
    if (warmedUpCount_ == placeCount * kindCount) return;
    // A count of 17 means place 1, `overAll`, and kind 2.
    const int place = warmedUpCount_ / kindCount, kind = warmedUpCount_ % kindCount;
    ++warmedUpCount_;
    // At full resolution there is no smaller picture, and the world is drawn onto the screen's.
    BindTarget(place >= inWorld && world_ ? TargetOf(*world_) : ScreenTarget());
    materialBinder_.foggy = place == inFog;
    if (kind < pictureKindCount)
        WarmUpPictureKind(kind, place != overAll);
    else
        WarmUpMeshKind(meshKinds[kind - pictureKindCount]);
}

void Painter::WarmUpPictureKind(int kind, bool testsDepth) {
    // Kinds 0 to 3 are textures of 2 by 2, 3 by 2, 2 by 3 and 3 by 3; 4 is glyphs and 5 has no
    // texture.
    constexpr int glyphKind = 4;  // plain colours are the last
    UiPicture picture;
    picture.version = 1;
    picture.corners.resize(3);  // at one point, so that nothing is seen
    UiPicture::Batch& batch = picture.batches.emplace_back();
    batch.count = 3;
    batch.usesGlyphAtlas = kind == glyphKind;
    // The driver has different programs for textures whose width or height is a power of two.
    if (kind < glyphKind) batch.texture = SmallTexture(2 + kind % 2, 2 + kind / 2);
    DrawPicture(picture, testsDepth);
}

void Painter::WarmUpMeshKind(const MeshKind& kind) {
    auto shader = New<Shader>();
    shader->program = kind.program;
    shader->blend = kind.blend;
    shader->writesDepth = kind.blend == Shader::Blend::Opaque;
    // The property has to be declared, or `MaterialBinder::Resolve` would pass over the material's
    // texture.
    shader->properties = {{"_MainTex", Shader::Property::Kind::Texture, {}}};
    auto material = New<Material>(shader);
    if (kind.hasTexture) material->SetMainTexture(SmallTexture(2, 2));
    auto mesh = New<Mesh>();
    // All three corners lie at one point, so no pixel is covered. Without normals the mesh is
    // drawn with both sides.
    mesh->positions.resize(3);
    mesh->triangles = {0, 1, 2};
    const DrawList::Draw draw{.mesh = mesh.Get(), .material = material.Get(), .part = {0, 3}};
    DrawMeshesAndPictures({&draw, 1});
}

}  // namespace engine
