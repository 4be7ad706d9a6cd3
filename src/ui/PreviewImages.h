// The images of panels that show the rigs, and turn what stands there when somebody drags over them.
#pragma once

#include "engine/object/Component.h"
#include "engine/render/Texture.h"
#include "engine/ui/PointerEvent.h"

namespace engine {
class Camera;
}

namespace QEND {

// Shows the picture of a rig on the image of its object, whenever the rig comes.
class RigImage : public engine::Component {
public:
    void OnEnabled() override;
    void OnFrame() override;
    // The panel's script may make the rig right after it opens.
    void DelaySetRaw();

protected:
    virtual engine::Camera* Source() const = 0;

private:
    engine::Ptr<engine::Texture> m_shown;  // of the rig
};

class PlayerModelDragInfo : public RigImage {
public:
    static void Describe(engine::Type<PlayerModelDragInfo>& type);
    bool IsOther = false;  // for authors

    void OnCreated() override;
    void OnDrag(engine::SceneObject* object, engine::PointerEvent* event);

protected:
    engine::Camera* Source() const override;
};

class PlayerModelDrag : public engine::Component {
public:
    static void Describe(engine::Type<PlayerModelDrag>& type);
    bool IsOther = false;  // it turns whom the player inspects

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
    engine::Camera* Source() const override;
};

class TeamModelDrag : public engine::Component {
public:
    static void Describe(engine::Type<TeamModelDrag>& type);
    int32_t Index = 0;

    void OnCreated() override;
    void OnDrag(engine::SceneObject* object, engine::PointerEvent* event);
};

}  // namespace QEND
