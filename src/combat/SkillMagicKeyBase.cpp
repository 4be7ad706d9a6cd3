/*
 * Shows an artifact skill's effect on its user and announces the skill by name. CreateMagicKey
 * hangs the effect under the character, adds this component to it and calls Init, which schedules
 * the end of the effect from the length in the action row. The announcement goes by the skill's
 * kind alone.
 */
#include "combat/SkillMagicKeyBase.h"

#include "actor/ActorObj.h"
#include "combat/SkillMgr.h"
#include "config/SkillConfig.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "engine/object/Runtime.h"
#include "fx/EfxAttachActionPool.h"

namespace QEND {

void SkillMagicKeyBase::Describe(engine::Type<SkillMagicKeyBase>& type) {
    using Self = SkillMagicKeyBase;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::m_actor, &Self::m_skillDesc, &Self::m_actionEfx, &Self::m_attachEfxObjectlist,
                          &Self::m_skillID>()
        .Statics<&Self::CreateMagicKey>()
        .Methods<&Self::Init, &Self::HideSkillScope, &Self::DestroyEfx, &Self::PlayActionEfxSound>();
}

void SkillMagicKeyBase::CreateMagicKey(ActorObj* attackObj, int32_t skillID) {
    if (!attackObj) return;
    if (ConfigRow action = SkillMgr::GetSkillActon(skillID)) {
        std::string path = action->Get<std::string>("skilleffect");
        if (engine::SceneObject* effect = CommonTools::AddSubChild(&attackObj->Owner(), path))
            effect->GetOrAddComponent<SkillMagicKeyBase>()->Init(attackObj, skillID);
        else
            log::Error("找不到attackEfxPrefab：" + path);
    }
    // This part runs even if the action row is missing or the effect couldn't be created, so the
    // event doesn't depend on anything being visible.
    ConfigRow skill = SkillRow(skillID);
    if (GetSkillKind(skill) != MagicKeySkill) return;
    auto parameter = EventParameter::Get(MagicKeySkill);
    parameter->stringParameter = skill->Get<std::string>("name");
    CoreEntry::gEventMgr()->TriggerEvent(GE_FLY_SKILL, parameter);
}

void SkillMagicKeyBase::Init(ActorObj* attackObj, int32_t skillID) {
    m_actor = attackObj;
    m_skillID = skillID;
    m_attachEfxObjectlist.clear();
    m_skillDesc = attackObj ? SkillRow(skillID) : ConfigRow();
    ConfigRow action = SkillMgr::GetSkillActon(skillID);
    // CreateMagicKey comes here only after it has found an action row, so its effects have an end
    // scheduled.
    if (action) Schedule<&SkillMagicKeyBase::HideSkillScope>(action->Get<float>("skillEfxLength"));
}

// Destroys the whole effect object, and this component along with it.
void SkillMagicKeyBase::HideSkillScope() { engine::Runtime::Current().Destroy(&Owner()); }

void SkillMagicKeyBase::DestroyEfx() {
    if (m_actionEfx) m_actionEfx->DetachObject();
    // The exchange empties the member before the first part is destroyed, so a second call finds
    // nothing left to destroy.
    for (const auto& part : std::exchange(m_attachEfxObjectlist, {})) engine::Runtime::Current().Destroy(part);
}

}  // namespace QEND
