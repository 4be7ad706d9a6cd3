// Roles that the player can turn and touch, for scripts: each touch shows the next of their skills.
#pragma once

#include "engine/ui/PointerHandlers.h"
#include "ui/ShownModel.h"

namespace QEND {

// Shows a role on the image of a panel, with a rig of its own below the panel manager's 3D root.
class RoleDrag : public engine::Component {
public:
    static void Describe(engine::Type<RoleDrag>& type);

    std::string modelParentPath;  // the rig's template
    engine::Ref<engine::SceneObject> CameraObj, modelParent;

    // Shows a model, in the finer form for panels (a template that ends in "_DL") if there is one.
    void SetModel(int32_t modelId);
    void LoadParent();
    bool findAction(const std::string& actionName) const;
    void OnDragEvent(engine::SceneObject* go, engine::PointerEvent* event);
    void OnClickEvent(engine::SceneObject* go);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    ShownModel mRoleModel;
    SkillSequence m_actions{{"skill003", "skill001", "skill002"}};
    int32_t preCreatureDisplayId = 0;  // the model that is shown; 0: none
};

// Turns a model that stands on the stage of the roles already, together with its platform.
class RoleSelectDrag : public engine::Component, public engine::ClickHandler, public engine::DragHandler {
public:
    static void Describe(engine::Type<RoleSelectDrag>& type);

    void SetModel(engine::SceneObject* modelObj);
    void OnDrag(engine::PointerEvent& event) override;
    void OnPointerClick(engine::PointerEvent& event) override;

private:
    ShownModel mRoleModelObj;
    engine::Ref<engine::SceneObject> mPlatformObj;
    double mLastClickTime = -100;
    size_t animationIndex = 0;
};

}  // namespace QEND
