/*
 * Lists the enabled projectors for `AllEnabled` and builds the matrix that maps the world into a
 * projector's picture, from its lens fields and the pose of its object.
 */
#include "engine/render/Projector.h"

#include "engine/object/ComponentList.h"

namespace engine {

void Projector::Describe(Type<Projector>& type) {
    type.Base<Component>()
        .Fields<&Projector::material, &Projector::orthographic>()
        .Field("orthographicSize", &Projector::size)
        .Fields<&Projector::fieldOfView, &Projector::aspect, &Projector::nearPlane, &Projector::farPlane,
                &Projector::ignoredLayers>();
}

const std::vector<Projector*>& Projector::AllEnabled() { return Shared<ComponentList<Projector>>().Items(); }

void Projector::OnEnabled() { Shared<ComponentList<Projector>>().Add(*this); }
void Projector::OnDisabled() { Shared<ComponentList<Projector>>().Remove(*this); }

Matrix4 Projector::ViewProjection() const {
    const Transform& transform = GetTransform();
    // With size 10 and aspect 2, the picture is 40 units wide and 20 high.
    Matrix4 projection = orthographic ? Orthographic(-size * aspect, size * aspect, -size, size, nearPlane, farPlane)
                                      : Perspective(fieldOfView, aspect, nearPlane, farPlane);
    // The view matrix applies first; it takes only position and rotation, so the object's scale
    // isn't passed in.
    return projection * ViewMatrix(transform.Position(), transform.Rotation());
}

}  // namespace engine
