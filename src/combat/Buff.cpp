/*
 * Runs a buff from its beginning to its removal and passes what happens to it on to its effects.
 * OnEnter creates the effect that the row names; OnBuffUpdateAll then calls Update, which counts
 * BuffLife down. A buff is removed when bFinished is set and its effects are finished, too, so the
 * ways to end it just set these marks and leave the removal to OnBuffUpdateAll.
 */
#include "combat/Buff.h"

#include "actor/ActorBuffs.h"
#include "actor/ActorObj.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"

namespace QEND {

void BuffData::Describe(engine::Type<BuffData>& type) {
    type.Constructor<>()
        .ScriptOnlyFields<&BuffData::TargetID, &BuffData::buffType, &BuffData::BufferInstanceID, &BuffData::Life,
                          &BuffData::Count, &BuffData::Param>();
}

void Buff::Describe(engine::Type<Buff>& type) {
    // Scripts know owner as mAttack and giver as mTarget.
    type.Constructor<const engine::Ptr<BuffData>&, ActorObj*, ActorObj*>()
        .ScriptOnlyFields<&Buff::mIstacking>()
        .ScriptOnlyField("mAttack", &Buff::owner)
        .ScriptOnlyField("mTarget", &Buff::giver)
        .ScriptOnlyFields<&Buff::mBuffType, &Buff::mBuffId, &Buff::mLife, &Buff::BuffLife, &Buff::mCount, &Buff::mParam,
                          &Buff::bFinished, &Buff::TempParameter, &Buff::effects, &Buff::desc>()
        .Methods<&Buff::OnEnter, &Buff::Update, &Buff::OnDie, &Buff::OnExit, &Buff::OnStealth, &Buff::ReplaceBuff,
                 &Buff::Stacking, &Buff::PauseBuff, &Buff::ResumeBuff, &Buff::Preload, &Buff::ResetBuffState,
                 &Buff::SetFinished, &Buff::FinishEffect, &Buff::IsFinished, &Buff::RemoveEffect, &Buff::AddEffect>()
        .Method("GetBuffEffect", &Buff::FindEffect)
        .Statics<&Buff::OnBuffUpdateAll>();
}

// mBuffType is declared before desc and so is already set when desc looks up its row.
Buff::Buff(const engine::Ptr<BuffData>& buffData, ActorObj* owner, ActorObj* giver)
    : owner(owner),
      giver(giver),
      mBuffType(buffData ? buffData->buffType : 0),
      mBuffId(buffData ? buffData->BufferInstanceID : 0),
      desc(ConfigManager::Instance().Skill().GetBuffConfig(mBuffType)) {
    // Without a row or data mLife stays 0, and Update doesn't count the buff down.
    if (desc && buffData) mLife = BuffLife = buffData->Life;
}

Buff::~Buff() {
    // An effect may outlive its buff in another Ptr, and ownerBuff is a plain pointer that would
    // dangle.
    for (const auto& effect : effects) effect->ownerBuff = nullptr;
}

template <class F>
void Buff::ForEachEffect(F&& call) const {
    // Works on a copy, because an effect may add or remove effects while it is called. Those added
    // meanwhile aren't called in this round.
    auto snapshot = effects;
    for (const auto& effect : snapshot) engine::RunAndLogFailure("buff effect", [&] { call(*effect); });
}

void Buff::OnEnter() {
    if (Column<int32_t>(desc, "buff_type") != 0) {
        if (auto effect = BuffEffect::CreateBuffEffect(desc, this)) effects.push_back(effect);
    }
    ForEachEffect([&](BuffEffect& effect) {
        if (effect.buffdelayTime <= 0) effect.OnEnter(this);
    });
}

void Buff::Update() {
    const float elapsed = owner ? owner->GetBehaviorDeltaTime() * 1000 : 0;
    if (mLife > 0 && !bFinished) {
        m_uncountedMilliseconds += elapsed;
        // BuffLife is a whole number, so fractions are carried over: with frames of 16.7 ms the
        // first takes 16 and keeps 0.7, the second takes 17 and keeps 0.4.
        const auto wholeMilliseconds = static_cast<int32_t>(m_uncountedMilliseconds);
        BuffLife -= wholeMilliseconds;
        m_uncountedMilliseconds -= static_cast<float>(wholeMilliseconds);
        if (BuffLife <= 0) {
            ForEachEffect([](BuffEffect& effect) { effect.OnTimeOut(); });
            bFinished = true;
        }
    }
    if (!IsFinished()) return;
    ForEachEffect([&](BuffEffect& effect) {
        if (effect.buffdelayTime <= 0) effect.Update(elapsed);
    });
}

void Buff::OnDie() {
    ForEachEffect([](BuffEffect& effect) { effect.OnDie(); });
    bFinished = true;
}

void Buff::OnExit() {
    ForEachEffect([](BuffEffect& effect) { effect.OnExit(); });
}

void Buff::OnStealth(bool bStealth) {
    ForEachEffect([&](BuffEffect& effect) { effect.OnStealth(bStealth); });
}

void Buff::ReplaceBuff() {
    BuffLife = mLife;
    ForEachEffect([](BuffEffect& effect) { effect.ReplaceBuff(); });
}

engine::Ptr<BuffData> Buff::MakeRemainingData() const {
    auto data = engine::New<BuffData>();
    data->BufferInstanceID = mBuffId;
    data->buffType = mBuffType;
    // With 1200 of 5000 ms left Life is 1200; a buff without a time keeps its 0 or negative value.
    data->Life = mLife > 0 ? BuffLife : mLife;
    data->Count = mCount;
    data->Param = mParam;
    return data;
}

void Buff::FinishEffect() {
    bFinished = true;
    for (const auto& effect : effects) effect->SetFinished();
}

bool Buff::IsFinished() const {
    // For a buff without effects bFinished alone decides.
    return bFinished && std::ranges::all_of(effects, [](const auto& effect) { return effect->IsFinished(); });
}

void Buff::RemoveEffect(const engine::Ptr<BuffEffect>& effect) {
    // Holds the effect by itself, because the argument may refer to an element of the list that is
    // erased here.
    engine::Ptr<BuffEffect> removed = effect;
    if (std::erase(effects, removed) == 0) return;
    // OnExit comes before ownerBuff is cleared, because effects read the buff's duration there.
    engine::RunAndLogFailure("buff effect", [&] { removed->OnExit(); });
    removed->SetFinished();
    removed->ownerBuff = nullptr;
}

void Buff::AddEffect(int32_t) {
    auto effect = BuffEffect::CreateBuffEffect(desc, this);
    if (!effect) return;
    effects.push_back(effect);
    effect->OnEnter(this);
}

BuffEffect* Buff::FindEffect(const engine::TypeInfo& type) const {
    return engine::FindIf(effects, [&](const auto& effect) { return effect->RuntimeType()->Is(type); }).Get();
}

void Buff::OnBuffUpdateAll(ActorObj* actor) {
    if (!actor) return;
    // Goes by index: a buff that ends may remove others from the list.
    for (size_t i = 0; i < actor->Buffs().List.size();) {
        engine::Ptr<Buff> buff = actor->Buffs().List[i];
        engine::RunAndLogFailure("buff", [&] { buff->Update(); });
        if (buff->IsFinished()) {
            // Leaves the list before OnExit, so effects that look there for another buff of their
            // kind don't find this one. The index stays, as the next buff has moved into its
            // place.
            std::erase(actor->Buffs().List, buff);
            engine::RunAndLogFailure("buff", [&] { buff->OnExit(); });
        } else {
            ++i;
        }
    }
}

}  // namespace QEND
