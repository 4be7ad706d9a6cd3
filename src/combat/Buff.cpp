#include "combat/Buff.h"

#include "actor/ActorObj.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "engine/object/Runtime.h"

namespace QEND {

void BuffData::Describe(engine::Type<BuffData>& type) {
    type.Constructor<>()
        .State("TargetID", &BuffData::TargetID)
        .State("buffType", &BuffData::buffType)
        .State("BufferInstanceID", &BuffData::BufferInstanceID)
        .State("Life", &BuffData::Life)
        .State("Count", &BuffData::Count)
        .State("Param", &BuffData::Param);
}

void Buff::Describe(engine::Type<Buff>& type) {
    type.State("mAttack", &Buff::mAttack)
        .State("mTarget", &Buff::mTarget)
        .State("mBuffType", &Buff::mBuffType)
        .State("mBuffId", &Buff::mBuffId)
        .State("mLife", &Buff::mLife)
        .State("BuffLife", &Buff::BuffLife)
        .State("TempParameter", &Buff::TempParameter)
        .State("desc", &Buff::desc)
        .Method("SetFinished", &Buff::SetFinished)
        .Method("IsFinished", &Buff::IsFinished);
}

Buff::Buff(const engine::Ptr<BuffData>& buffData, ActorObj* attack, ActorObj* targetObj)
    : mAttack(attack),
      mTarget(targetObj),
      mBuffType(buffData->buffType),
      mBuffId(buffData->BufferInstanceID),
      desc(ConfigManager::Instance().Skill().GetBuffConfig(mBuffType)) {
    if (desc) mLife = BuffLife = buffData->Life;
}

void Buff::Update() {
    if (mLife <= 0 || !mAttack) return;
    BuffLife -= static_cast<int32_t>(mAttack->GetBehaviorDeltaTime() * 1000);
    if (BuffLife <= 0) SetFinished();
}

void Buff::OnBuffUpdateAll(ActorObj* acotr) {
    // Each may take others along.
    for (size_t i = 0; i < acotr->buffList.size();) {
        engine::Ptr<Buff> buff = acotr->buffList[i];
        engine::Guard("buff", [&] { buff->Update(); });
        if (buff->IsFinished()) {
            std::erase(acotr->buffList, buff);
            engine::Guard("buff", [&] { buff->OnExit(); });
        } else {
            ++i;
        }
    }
}

}  // namespace QEND
