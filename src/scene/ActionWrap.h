// Holds a model that plays a part in a film (PlayAction).
#pragma once

#include <string>

#include "engine/animation/ClipPlayer.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class ActionWrap : public engine::Component {
public:
    static void Describe(engine::Type<ActionWrap>& type);

    engine::Ref<engine::ClipPlayer> m_anim;    // the first one below, unless set; what else moves it is switched off
    engine::Ref<engine::Transform> oldParent;  // of a borrowed model; none at the root of the scene

    void PlayIdle() { PlayAction("idle"); }
    void PlayDie001() { PlayAction("die001"); }
    void PlayAttack001();
    void PlayAction(const std::string& clip);

    // Borrows somebody's model, which stands here until it is given back or the film is over.
    void boundModel(engine::SceneObject* model);
    void releaseModel();

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override { releaseModel(); }
    void OnDestroyed() override { releaseModel(); }

private:
    bool m_borrows = false;
};

}  // namespace QEND
