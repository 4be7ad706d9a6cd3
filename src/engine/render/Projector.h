// Throws a picture onto everything in front of it: round shadows, marks on the ground.
#pragma once

#include "engine/object/SceneObject.h"
#include "engine/render/Material.h"

namespace engine {

class Projector : public Component {
public:
    static void Describe(Type<Projector>& type);

    static const std::vector<Projector*>& AllEnabled();

    void OnEnabled() override;
    void OnDisabled() override;

    // Returns the matrix from the world into a cube from -1 to 1, in which the picture fills x and y.
    Matrix4 ViewProjection() const;

    Ptr<Material> material;
    bool orthographic = true;
    float size = 10;         // half the height of the orthographic picture
    float fieldOfView = 60;  // the vertical angle of the picture in degrees, if it isn't orthographic
    float aspect = 1;        // width divided by height
    float nearPlane = 0.1f, farPlane = 100;
    int32_t ignoredLayers = 0;  // bit n: the picture doesn't fall on objects of layer n
};

}  // namespace engine
