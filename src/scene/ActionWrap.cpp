/*
 * Plays clips on a model that is either found below this object or borrowed through boundModel. A
 * borrowed model is held at this object's place frame by frame, and releaseModel hands it back to
 * its old parent. m_isModelBorrowed tells the two cases apart.
 */
#include "scene/ActionWrap.h"

#include "actor/ActorObj.h"
#include "engine/behavior/BehaviorAgent.h"
#include "motion/BaseTool.h"
#include "ui/UiUtil.h"

namespace QEND {

void ActionWrap::Describe(engine::Type<ActionWrap>& type) {
    using Self = ActionWrap;
    type.Base<engine::Component>()
        .Fields<&Self::m_anim>()
        .ScriptOnlyFields<&Self::oldParent>()
        .Methods<&Self::PlayIdle, &Self::PlayDie001, &Self::PlayAttack001, &Self::PlayAction, &Self::boundModel,
                 &Self::releaseModel>();
}

void ActionWrap::OnCreated() {
    if (m_anim) return;
    m_anim = Owner().FindBelow<engine::ClipPlayer>();
    if (!m_anim) return;
    for (engine::Component* component : m_anim->Owner().Components()) {
        // The player may sit on this very object, so this component must not switch itself off.
        if (!component->IsEngineComponent() && component != this) component->SetEnabled(false);
    }
}

void ActionWrap::PlayAction(const std::string& clip) {
    if (m_anim) m_anim->Play(clip);
}

void ActionWrap::PlayAttack001() {
    if (!m_anim) return;
    m_anim->Play("attack001");
    m_anim->Queue("idle");
}

void ActionWrap::boundModel(engine::SceneObject* model) {
    // Must come first: a model borrowed earlier is a child of this object by now, and would be
    // removed with the other children instead of going back.
    releaseModel();
    UiUtil::ClearAllChild(GetTransform());
    m_anim = model ? model->GetComponent<engine::ClipPlayer>() : nullptr;
    if (!m_anim) return;
    if (auto* agent = model->GetComponent<engine::BehaviorAgent>()) {
        // A running agent could move the model away from its place in the film.
        agent->SetEnabled(false);
        if (auto* player = model->GetComponent<ActorObj>()) player->StopMove(false);
    }
    oldParent = model->GetTransform().Parent();
    m_isModelBorrowed = true;
}

void ActionWrap::OnFrame() {
    if (!m_isModelBorrowed || !m_anim) return;
    engine::Transform& model = m_anim->GetTransform();
    // Done each frame, so that a clip or another component can't carry the model off for long.
    model.SetParent(&GetTransform(), false);
    model.SetLocalPosition({});
    model.SetLocalRotation({});
}

void ActionWrap::releaseModel() {
    CancelAllScheduled();
    // Makes repeated calls harmless, such as switching off followed by destruction. A model that
    // wasn't borrowed stays as it is.
    if (!std::exchange(m_isModelBorrowed, false)) return;
    if (m_anim) {
        m_anim->GetTransform().SetParent(oldParent.Get());
        if (auto* agent = m_anim->GetComponent<engine::BehaviorAgent>()) agent->SetEnabled(true);
    }
    m_anim = nullptr;
    oldParent = nullptr;
}

}  // namespace QEND
