/*
 * Keeps an owner for the id of a buff and passes what comes in about that buff to the owner's
 * Buffs(). Adding a buff writes the map entry that UpdateBuff later needs to find the character,
 * while RemoveBuff is told the character by its caller.
 */
#include "combat/BuffMgr.h"

#include "actor/ActorBuffs.h"
#include "actor/ActorMgr.h"
#include "actor/PlayerObj.h"
#include "combat/Buff.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "engine/base/Find.h"

namespace QEND {

void BuffMgr::Describe(engine::Type<BuffMgr>& type) {
    type.Base<engine::Component>()
        .ScriptOnlyFields<&BuffMgr::buffList>()
        .Methods<&BuffMgr::Init, &BuffMgr::AddBuff, &BuffMgr::RemoveBuff, &BuffMgr::UpdateBuff>();
}

void BuffMgr::AddBuff(const engine::Ptr<BuffData>& buffData, ActorObj* TargetObj) {
    if (!buffData || !TargetObj || !ConfigManager::Instance().Skill().GetBuffConfig(buffData->buffType)) return;
    // The server does not report the end of buffs that end by their time or with their owner.
    std::erase_if(buffList, [](const auto& each) { return !each.second || !each.second->Buffs().Find(each.first); });
    // Asked before Add, so that TargetObj is not touched any more once the buff has taken effect.
    const bool isMainPlayer = CoreEntry::gActorMgr()->IsMainPlayer(TargetObj->ServerID);
    buffList[buffData->BufferInstanceID] = TargetObj;
    TargetObj->Buffs().Add(buffData, TargetObj, true);
    if (!isMainPlayer) return;
    auto eventParameter = EventParameter::Get();
    eventParameter->longParameter = buffData->buffType;
    CoreEntry::gEventMgr()->TriggerEvent(GE_CC_ADDBUFF, eventParameter);
}

void BuffMgr::AddBuffToNewBody(const engine::Ptr<BuffData>& buff, ActorObj* newBody) {
    if (!buff || !newBody) return;
    buffList[buff->BufferInstanceID] = newBody;
    newBody->Buffs().Add(buff, newBody, false);
}

// With a null TargetObj the entry stays. A later AddBuff sweeps it out once its owner is gone or
// no longer has the buff.
void BuffMgr::RemoveBuff(int64_t buffId, ActorObj* TargetObj) {
    if (!TargetObj) return;
    buffList.erase(buffId);
    TargetObj->Buffs().Remove(buffId);
}

void BuffMgr::UpdateBuff(const engine::Ptr<BuffData>& buff) {
    // A null buff, or an id without an owner, is passed over.
    const auto owner = buff ? engine::Find(buffList, buff->BufferInstanceID) : nullptr;
    if (owner) owner->Buffs().IgnoreServerUpdate(buff);
}

}  // namespace QEND
