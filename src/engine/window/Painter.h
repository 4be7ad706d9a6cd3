// Draws the game as it stands: every camera with the things it sees, and the canvases over them. Needs a current OpenGL
// context. Internal to the window.
#pragma once

#include "engine/render/SceneLight.h"
#include "engine/window/CardMeshes.h"
#include "engine/window/DrawList.h"
#include "engine/window/ImmediatePicture.h"
#include "engine/window/Surfaces.h"

namespace engine {

class Painter {
public:
    Painter();
    ~Painter();

    // Onto a picture of its own of this size, which stays until the next call.
    void Draw(int32_t width, int32_t height);
    // One camera into its target, also in the middle of a frame of the game.
    void DrawNow(const Camera& camera);
    // Copies that picture into the whole window.
    void Show(int32_t windowWidth, int32_t windowHeight);
    // Its pixels, with rows from the bottom up.
    std::vector<Pixel> Read();
    int32_t Width() const { return width_; }
    int32_t Height() const { return height_; }

private:
    // The block `View` of the programs.
    struct View {
        Matrix4 toClip = {}, fromClip = {}, toShadow = {};
        Vec4 eye = {}, toSun = {}, sun = {}, ambient = {}, sky = {}, horizon = {};
        Vec4 fogColor = {}, lowFogColor = {}, fogRange = {};
    };
    using Draws = std::span<const DrawList::Draw>;

    void Resize(int32_t width, int32_t height);
    void DrawCamera(const Camera& camera, std::span<const UiPicture* const> pictures);
    // By the effects of the camera's object.
    void Rework(const Camera& camera, const GlFrame& frame);
    std::pair<int32_t, int32_t> WorldSize() const;
    float ShareOf(const Camera& camera) const { return drawsWorld_ && !camera.target ? worldShare_ : 1; }
    // Its picture, into the large one.
    void EnlargeWorld();
    void DrawCanvases(std::span<const UiPicture* const> pictures);
    // Where the sun's picture has to lie to cover what is near the camera.
    Matrix4 FitShadow(const Camera& camera, const LightValues& light) const;
    void DrawShadows(const Matrix4& toSun);
    void ClearFor(const Camera& camera, const LightValues& light);
    void UploadList();
    void SetView(const View& view);

    void DrawMeshes(Draws draws);
    void DrawMesh(const DrawList::Draw& draw, const Program& program);
    void DrawProjection(const DrawList::Projection& projection, const Camera& camera);
    void DrawPicture(const UiPicture& picture, bool testsDepth);

    CardTextures textures_;
    CardMeshes meshes_;
    Surfaces surfaces_;
    DrawList list_;
    ImmediatePicture immediate_;
    Ptr<Material> onCanvas_;  // of pictures without one

    int32_t width_ = 0, height_ = 0;
    bool byProcessor_ = false;
    int32_t mostSamples_ = 0, samples_ = 0;
    GlFrame frame_, smooth_;  // what is drawn onto, and the same with one sample a pixel
    GlSurface color_, depth_, smoothColor_;
    // The world while it has fewer pixels.
    float worldShare_ = 1;
    GlFrame worldFrame_;
    GlSurface worldColor_, worldDepth_;
    bool drawsWorld_ = false;
    // A copy of what was drawn so far, for effects that rework it.
    GlFrame pictureFrame_;
    GlTexture picture_;
    std::pair<int32_t, int32_t> pictureSize_;

    GlFrame shadowFrame_;
    GlTexture shadows_;
    Program sky_;
    GlCorners nothing_;
    GlBuffer view_, poses_, instances_;
    GlTexture posesView_, instancesView_;
};

}  // namespace engine
