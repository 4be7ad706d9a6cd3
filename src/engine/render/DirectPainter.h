// Draws in the middle of a frame, when game code asks for it: the view of a camera, or one texture onto another. The
// window does this. Without a window nothing is drawn, and effects that change pictures switch themselves off.
#pragma once

#include "engine/render/RenderTexture.h"

namespace engine {

class Camera;
class Material;

class DirectPainter {
public:
    virtual ~DirectPainter() = default;

    // Draws the camera's view into its target.
    virtual void Draw(const Camera& camera) = 0;
    virtual void Draw(const Ptr<RenderTexture>& from, const Ptr<RenderTexture>& onto, const Material* material,
                      int32_t pass) = 0;

    // Null while there is no window.
    static DirectPainter* Get();
    static void Set(DirectPainter* painter);
};

// Draws `from` so that it fills `onto`. With a material, `from` is its "_MainTex", and `pass` is the number of a pass
// of its shader. Both textures may be the same. While a camera is drawing, `onto` may be none: then it is the picture
// of this camera.
inline void DrawTexture(const Ptr<RenderTexture>& from, const Ptr<RenderTexture>& onto,
                        const Material* material = nullptr, int32_t pass = 0) {
    if (DirectPainter* painter = DirectPainter::Get(); painter && from) painter->Draw(from, onto, material, pass);
}

}  // namespace engine
