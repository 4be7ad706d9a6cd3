// Holds a model that plays a part in a film (PlayAction).
#pragma once

#include <string>

#include "engine/animation/ClipPlayer.h"
#include "engine/object/SceneObject.h"

namespace QEND {

class ActionWrap : public engine::Component {
public:
    static void Describe(engine::Type<ActionWrap>& type);

    // The clip player of the model. If none is set, the first one at or below this object is taken, and the game's
    // other components on its object are switched off.
    engine::Ref<engine::ClipPlayer> m_anim;
    engine::Ref<engine::Transform> oldParent;  // the parent that a borrowed model had before; null if it had none

    void PlayIdle() { PlayAction("idle"); }
    void PlayDie001() { PlayAction("die001"); }
    void PlayAttack001();
    void PlayAction(const std::string& clip);

    // Removes the children of this object and shows `model`, which needs a ClipPlayer, in their place, until
    // releaseModel is called or this object is switched off.
    void boundModel(engine::SceneObject* model);
    void releaseModel();

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override { releaseModel(); }
    void OnDestroyed() override { releaseModel(); }

private:
    bool m_isModelBorrowed = false;
};

}  // namespace QEND
