/*
 * Builds a chain of targets for each strike and leaves the hits to the lightning effect. The first
 * CalculateDamage collects living candidates, sorts them by distance and hands the chain to an
 * EfxLightningChain, which calls the second one for each hit. m_chains remembers these effects, so
 * that OnUseEnd can stop them before the cell serves another cast.
 */
#include "combat/LightningChainCell.h"

#include "actor/ActorMgr.h"
#include "combat/SkillBase.h"
#include "combat/SkillMgr.h"
#include "core/CoreEntry.h"
#include "engine/object/Runtime.h"
#include "fx/EfxLightningChain.h"
#include "fx/SceneEfxPool.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

const std::string chainEffect = "Effect/scence/fx_shandianlian", leapEffect = "Effect/scence/fx_shandian",
                  frameStop = "Skill/Cell/frameStop";

}  // namespace

void LightningChainCell::Describe(engine::Type<LightningChainCell>& type) {
    type.Base<DamageCell>()
        .Method<LightningChainCell, void>("CalculateDamage", &LightningChainCell::CalculateDamage)
        .Method<LightningChainCell, void, engine::SceneObject*>("CalculateDamage",
                                                                &LightningChainCell::CalculateDamage);
}

void LightningChainCell::CalculateDamage() {
    CancelScheduled("CalculateDamage");
    ActorObj* caster = Caster();
    const ConfigRow& skill = m_skillBase ? m_skillBase->m_skillDesc : ConfigRow();
    if (!caster || !m_cellData || !skill) return;
    // Comes before the search, so that a strike which finds nobody doesn't stop the blows that
    // follow.
    ScheduleNextBlow();
    struct Near {
        float distance;
        // Decides between equal distances: the defaulted comparison goes field by field, and since
        // no two indices are equal, it never gets as far as the pointers.
        size_t index;
        ActorObj* actor;
        auto operator<=>(const Near&) const = default;
    };
    auto& nearby = engine::Shared<std::vector<Near>>();  // strikes are too many for a new one each time
    nearby.clear();
    auto add = [&](ActorObj* actor) {
        if (actor && !actor->IsDeath())
            nearby.push_back({engine::Distance(caster->GetPosition(), actor->GetPosition()), nearby.size(), actor});
    };
    for (const auto& monster : CoreEntry::gActorMgr()->GetAllMonsterActors()) add(monster.Get());
    add(FindAttackedPlayer());
    std::ranges::sort(nearby);

    auto& chain = engine::Shared<EfxLightningChain::Objects>();
    chain.assign(1, &caster->Owner());
    auto factionLimit = skill->Get<int8_t>("faction_limit");
    int32_t effect = skill->Get<int32_t>("effect_1");
    // Goes through the candidates once, by their distance from the caster, but measures reach from
    // the last link. With A, B and C at 3, 5 and 6, if B is out of reach from A, it is left out
    // for good and C is tried from A.
    for (const Near& candidate : nearby) {
        if (caster->IsSkillAim(factionLimit, *candidate.actor) &&
            CoreEntry::gSkillMgr()->IsSkillDamageRange(effect, &chain.back()->GetTransform(),
                                                       &candidate.actor->GetTransform(),
                                                       candidate.actor->GetColliderRadius()))
            chain.push_back(&candidate.actor->Owner());
    }
    // The caster is the first link, so a chain of one has no target.
    if (chain.size() < 2) return;
    engine::SceneObject* lightning = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(chainEffect);
    if (!lightning) return;
    m_chains.push_back(lightning->GetOrAddComponent<EfxLightningChain>());
    m_chains.back()->Init(this, chain);
    lightning->GetOrAddComponent<SceneEfxPool>()->Init({}, 2);
}

void LightningChainCell::CalculateDamage(engine::SceneObject* target) {
    engine::Ref<ActorObj> actor = target ? target->GetComponent<ActorObj>() : nullptr;
    // The cast may be over before its last leap.
    if (!actor || !Caster() || !m_cellData) return;
    HitTarget(*actor);
    // The hit may have removed the target or ended the cast, so both are checked again.
    if (!actor || !m_skillBase || (actor->mActorType != AT_MONSTER && actor->mActorType != AT_MECHANICS)) return;
    m_isHadLoadFrameStop = true;
    AddFrameStopCell(frameStop, *actor);
}

void LightningChainCell::OnUseEnd() {
    // The list is emptied before the calls, so nothing they set off can change it during the loop.
    // An effect may be gone by now, which leaves a null reference.
    for (const auto& lightning : std::exchange(m_chains, {})) {
        if (lightning) lightning->StopDamageFrom(this);
    }
    DamageCell::OnUseEnd();
}

void LightningChainCell::Preload(const Data& cellData, SkillBase* skillBase) {
    DamageCell::Preload(cellData, skillBase);
    CoreEntry::gGameObjPoolMgr()->CreateInAdvance(chainEffect);
    CoreEntry::gGameObjPoolMgr()->CreateInAdvance(leapEffect);
}

}  // namespace QEND
