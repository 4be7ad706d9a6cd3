// A small world with everything that a window has to draw, made in code: a lit ground with walking bodies, effects,
// labels, and panels over it.
#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/object/Runtime.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace engine {

class DemoScene {
public:
    DemoScene(int bodies, int32_t width, int32_t height);

    // Moves the bodies in circles and their bars with them, then runs a frame of the game.
    void Step(double seconds = 1.0 / 60);
    void AddEffects();
    void AddPanels();

    Runtime runtime;
    Camera* camera = nullptr;
    Camera* uiCamera = nullptr;

private:
    struct Body {
        SceneObject* object;
        RectTransform* bar;
    };

    MeshRenderer* AddShape(Mesh::Shape shape, const Vec3& position, const Vec3& scale, const Color& color);
    void AddBody(int number);
    Canvas* AddCanvas(const char* name, int32_t order);
    RectTransform& AddRect(Transform& parent, Vec2 anchor, Vec2 position, Vec2 size);
    Image* AddImage(Transform& parent, Vec2 anchor, Vec2 position, Vec2 size, const Color& color);
    Text* AddText(Transform& parent, Vec2 position, Vec2 size, const char* text, float fontSize);
    void AddButton(Transform& parent, Vec2 position, const char* text, const Color& color);
    void AddList(Transform& parent);
    void AddPreview(Transform& parent);

    Ptr<Mesh> bodyMesh_;
    Ptr<AnimationClip> walk_;
    Ptr<Material> bodyMaterial_;
    std::vector<Body> bodies_;
    Canvas* bars_ = nullptr;
};

}  // namespace engine
