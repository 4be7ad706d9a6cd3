// Draws the game as it stands: every camera with the things it sees, and the canvases over them. Needs a current OpenGL
// context. Internal to the window.
#pragma once

#include <thread>

#include "engine/render/DirectPainter.h"
#include "engine/render/SceneLight.h"
#include "engine/window/DrawList.h"
#include "engine/window/GpuMeshes.h"
#include "engine/window/ImmediatePicture.h"
#include "engine/window/MaterialBinder.h"

namespace engine {

class Painter : private DirectPainter {
public:
    Painter();
    ~Painter() override;

    // Draws a frame onto a picture of this size, which stays until the next call. If the window has the same size
    // (`fitsWindow`) and that is cheaper, draws straight onto the window.
    void Draw(int32_t width, int32_t height, bool fitsWindow = false);
    // Copies the picture into the whole window, unless it was drawn there.
    void CopyToWindow(int32_t windowWidth, int32_t windowHeight);
    // Returns the picture's pixels, with rows from the bottom up.
    std::vector<Pixel> ReadPixels();
    int32_t Width() const { return width_; }
    int32_t Height() const { return height_; }

private:
    // The values of the uniform block `View`, which all programs have.
    struct View {
        Matrix4 toClip = {}, fromClip = {}, toShadow = {};
        Vec4 eye = {}, toSun = {}, sun = {}, ambient = {}, sky = {}, horizon = {};
        Vec4 fogColor = {}, lowFogColor = {}, fogRange = {};
    };
    using Draws = std::span<const DrawList::Draw>;
    using UiPictures = std::vector<const UiPicture*>;
    // A framebuffer that is drawn onto, and its size in pixels.
    struct DrawTarget {
        GLuint frame = 0;
        int32_t width = 0, height = 0;
        float resolutionScale = 1;  // its size as a share of the size that the game reckons with
    };

    void Draw(const Camera& camera) override;
    void Draw(const Ptr<RenderTexture>& from, const Ptr<RenderTexture>& onto, const Material* material,
              int32_t pass) override;

    void Resize(int32_t width, int32_t height);
    // Draws a camera with the image effects on its object.
    void DrawCamera(const Ref<Camera>& camera, const UiPictures& pictures);
    void DrawScene(const Camera& camera, const UiPictures& pictures);
    void ApplyEffects(const Ref<Camera>& camera);
    // Keeps the depths in the picture of the present camera, for effects.
    void CopyDepthForEffects();
    // Copies colours or depths. The next draws go onto the copy, until the next `BindTarget`.
    void CopyAndBindTarget(const DrawTarget& from, const DrawTarget& onto, GLbitfield buffers);
    DrawTarget TargetOf(const RenderTexture& texture);
    DrawTarget TargetOf(const Camera& camera);
    // Returns the target for everything that lies over the world.
    DrawTarget ScreenTarget() const;
    // Makes the next draws go onto this target.
    void BindTarget(const DrawTarget& target);
    // Copies the finished picture of the world, if it has fewer pixels, into the large one.
    void UpscaleWorldPicture();
    void DrawScreenUi(const UiPictures& pictures);
    // Returns the matrix from the world into the shadow map, which covers everything near the camera.
    Matrix4 FindShadowMatrix(const Camera& camera, const LightValues& light) const;
    void DrawShadowMap(const Matrix4& toSun);
    void ClearFor(const Camera& camera, const LightValues& light);
    void DrawSky();
    void UploadInstances();
    void SetView(const View& view);

    void DrawMeshesAndPictures(Draws draws);
    void DrawMesh(const DrawList::Draw& draw, const Program& program);
    void DrawProjection(const DrawList::Projection& projection, const Camera& camera);
    void DrawPicture(const UiPicture& picture, bool testsDepth);
    // Where the processor draws, the driver compiles a program for each kind of picture and mesh that is shown for the
    // first time, and the game stands still meanwhile. So this draws each kind once, unseen, one in each frame: from
    // the start of the game on, and again when the picture gets another size or other samples.
    void WarmUpNextProgram();
    void WarmUpPictureKind(int kind, bool testsDepth);
    struct MeshKind;
    void WarmUpMeshKind(const MeshKind& kind);

    GpuTextures textures_;
    GpuMeshes meshes_;
    MaterialBinder materialBinder_;
    DrawList list_;
    ImmediatePicture immediate_;
    Ptr<Material> canvasMaterial_;          // for pictures without a material
    Ptr<Material> copyMaterial_;            // for textures that are drawn without a material
    Ptr<RenderTexture> depths_;             // of the last camera that keeps them
    const UiPictures* pictures_ = nullptr;  // of the frame that is being drawn
    DrawTarget drawTarget_;                 // of the present camera
    GLuint lastFramebuffer_ = 0;            // the framebuffer that was last drawn onto
    uint64_t frames_ = 0;                   // number of frames so far

    int32_t width_ = 0, height_ = 0;
    bool usesSoftwareRenderer_ = false, drawsOntoWindow_ = false;
    std::jthread memoryThread_;  // gets memory ready for the driver
    int warmedUpCount_ = 0;
    int32_t maxSamples_ = 0, samples_ = 0;
    GlFramebuffer frame_, singleSampleFrame_;  // the picture, and a copy of it with one sample per pixel
    GlRenderbuffer color_, depth_, singleSampleColor_;
    // For a world that is drawn with fewer pixels than the screen.
    float worldResolutionScale_ = 1;
    Ptr<RenderTexture> world_;
    bool drawsOntoWorldPicture_ = false;

    GlFramebuffer shadowFrame_;
    GlTexture shadows_;
    Program sky_;
    GlVertexArray emptyVertexArray_;
    GlBuffer view_, poses_, instances_;
    GlTexture posesView_, instancesView_;
};

}  // namespace engine
