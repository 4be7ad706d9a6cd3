// A role that scripts put on the stage of the role scene: it comes in, stands, and turns under the finger once it
// stands.
#pragma once

#include "ui/ShownModel.h"

namespace QEND {

class UIModelLoader : public engine::Component {
public:
    static void Describe(engine::Type<UIModelLoader>& type);

    std::string Path = "UIRoot3D/RoleUI/cs_juese_pingtai001/modelParent";  // where it stands
    engine::Ref<engine::SceneObject> mModelDragUI;                         // takes the touches
    std::string standy = "enter001_standby";

    // With what it wears, by models; the sounds are of the choice and of its entrance; `bIsDL`: with a light. Touches
    // show these skills, "1011#1012", one after the other.
    void SetModel(const std::string& showSkills, int32_t mainModelID, int32_t weaponModelId, int32_t wingModelID,
                  bool doubleBlade, int32_t audioID, int32_t enterAudioID, bool bIsDL);
    void Do3DModleStandbyAni();
    engine::SceneObject* Body() const { return mRoleModel.body.Get(); }
    void OnDragEvent(engine::SceneObject* go, engine::PointerEvent* event);
    void OnClickEvent(engine::SceneObject*) { m_actions.PlayNext(mRoleModel); }

    void OnCreated() override;

private:
    // A model that is made, with its names for the log.
    struct Piece {
        engine::SceneObject* object;
        int32_t model;
        std::string path;
    };

    engine::Transform* Anchor() const;
    void Arm(const Piece& body, const Piece& weapon, bool doubleBlade);
    void ComeIn();
    void ShowLight(const std::string& path);
    void ShowShadow();
    void PlayEnterSound(int32_t id);

    ShownModel mRoleModel;
    ShowActions m_actions{{}};
    double m_enterFinishTime = 0;
    engine::Ref<engine::SceneObject> shadowPro;
};

}  // namespace QEND
