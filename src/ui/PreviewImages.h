// The images of panels that show the preview rigs, and turn the models there when the player drags over them.
#pragma once

#include "engine/object/Component.h"
#include "engine/render/Texture.h"
#include "engine/ui/PointerEvent.h"

namespace engine {
class Camera;
}

namespace QEND {

// Shows the picture of a rig on the image of its object, as soon as there is a rig.
class RigImage : public engine::Component {
public:
    void OnEnabled() override;
    void OnFrame() override;
    // Called a moment after the image is enabled: the panel's script may make the rig only then.
    void DelaySetRaw();

protected:
    virtual engine::Camera* FindRigCamera() const = 0;

private:
    engine::Ptr<engine::Texture> m_shownTexture;  // the rig's picture that the image shows
};

class PlayerModelDragInfo : public RigImage {
public:
    static void Describe(engine::Type<PlayerModelDragInfo>& type);
    bool IsOther = false;  // templates may have this field; it has no effect

    void OnCreated() override;
    void OnDrag(engine::SceneObject* object, engine::PointerEvent* event);

protected:
    engine::Camera* FindRigCamera() const override;
};

class PlayerModelDrag : public engine::Component {
public:
    static void Describe(engine::Type<PlayerModelDrag>& type);
    bool IsOther = false;  // turns the player whom one inspects, not oneself

    void OnCreated() override;
    void OnDrag(engine::SceneObject* object, engine::PointerEvent* event);
};

class RideModelDrag : public RigImage {
public:
    static void Describe(engine::Type<RideModelDrag>& type);

    void OnCreated() override;
    void OnDrag(engine::SceneObject* object, engine::PointerEvent* event);
    void OnClick(engine::SceneObject*);

protected:
    engine::Camera* FindRigCamera() const override;
};

class TeamModelDrag : public engine::Component {
public:
    static void Describe(engine::Type<TeamModelDrag>& type);
    int32_t Index = 0;

    void OnCreated() override;
    void OnDrag(engine::SceneObject* object, engine::PointerEvent* event);
};

}  // namespace QEND
