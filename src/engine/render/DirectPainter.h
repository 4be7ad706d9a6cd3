// Draws at once when game code asks for it, in the middle of a frame: what a camera sees, and one texture into another.
// The window does it. Without one nothing is drawn, and effects that rework pictures switch themselves off.
#pragma once

#include "engine/render/RenderTexture.h"

namespace engine {

class Camera;
class Material;

class DirectPainter {
public:
    virtual ~DirectPainter() = default;

    // Into the camera's target.
    virtual void Draw(const Camera& camera) = 0;
    virtual void Draw(const Ptr<RenderTexture>& from, const Ptr<RenderTexture>& onto, const Material* material,
                      int32_t pass) = 0;

    // None while there is no window.
    static DirectPainter* Get();
    static void Set(DirectPainter* painter);
};

// Fills `onto` with `from`, through a material if given: there `from` is "_MainTex", and `pass` is one of its shader's.
// Both may be the same texture. While a camera is at work, `onto` may be none: then it is what this camera draws onto.
inline void DrawTexture(const Ptr<RenderTexture>& from, const Ptr<RenderTexture>& onto,
                        const Material* material = nullptr, int32_t pass = 0) {
    if (DirectPainter* painter = DirectPainter::Get(); painter && from) painter->Draw(from, onto, material, pass);
}

}  // namespace engine
