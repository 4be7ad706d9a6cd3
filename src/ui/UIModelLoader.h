// A role that scripts put on the stage of the role scene. It plays its entrance, then stands, and from then on turns
// under the finger.
#pragma once

#include "ui/ShownModel.h"

namespace QEND {

class UIModelLoader : public engine::Component {
public:
    static void Describe(engine::Type<UIModelLoader>& type);

    std::string Path = "UIRoot3D/RoleUI/cs_juese_pingtai001/modelParent";  // the object on which the role stands
    engine::Ref<engine::SceneObject> mModelDragUI;                         // the part of the UI that takes the touches
    std::string standy = "enter001_standby";

    // Shows a role with its weapon and wings, by their models. `audioID` is the sound of the choice, `enterAudioID`
    // that of the entrance; `bIsDL` adds a light. Touches show the skills in `showSkills`, such as "1011#1012", one
    // after the other.
    void SetModel(const std::string& showSkills, int32_t mainModelID, int32_t weaponModelId, int32_t wingModelID,
                  bool doubleBlade, int32_t audioID, int32_t enterAudioID, bool bIsDL);
    void Do3DModleStandbyAni();
    engine::SceneObject* Body() const { return mRoleModel.body.Get(); }
    void OnDragEvent(engine::SceneObject* go, engine::PointerEvent* event);
    void OnClickEvent(engine::SceneObject*) { m_actions.PlayNextUnlessPlaying(mRoleModel); }

    void OnCreated() override;

private:
    // A model's object, with its number and path for the log.
    struct LoggedModel {
        engine::SceneObject* object;
        int32_t model;
        std::string path;
    };

    engine::Transform* FindAnchor() const;
    void AttachWeapon(const LoggedModel& body, const LoggedModel& weapon, bool hasTwoHalves);
    void PlayEnterAnimation();
    void AttachGlow(const std::string& path);
    void ShowShadow();
    void PlayEnterSound(int32_t audioID);

    ShownModel mRoleModel;
    SkillSequence m_actions{{}};
    double m_enterFinishTime = 0;
    engine::Ref<engine::SceneObject> shadowPro;
};

}  // namespace QEND
