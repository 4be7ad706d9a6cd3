// Throws a picture onto whatever lies in front of it: blob shadows, marks on the ground.
#pragma once

#include "engine/object/SceneObject.h"
#include "engine/render/Material.h"

namespace engine {

class Projector : public Component {
public:
    static void Describe(Type<Projector>& type);

    // Those that throw their picture in this frame.
    static const std::vector<Projector*>& Drawing();

    void OnEnabled() override;
    void OnDisabled() override;

    // From the projector into the cube from -1 to 1, in which the picture fills x and y.
    Matrix4 Projection() const;

    Ptr<Material> material;
    bool orthographic = true;
    float size = 10;         // half the height of the orthographic picture
    float fieldOfView = 60;  // else its angle
    float aspect = 1;
    float nearPlane = 0.1f, farPlane = 100;
    int32_t ignoredLayers = 0;  // bit n: nothing falls on objects of layer n
};

}  // namespace engine
