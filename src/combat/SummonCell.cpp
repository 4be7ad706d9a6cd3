/*
 * Places helpers around the caster or at the actor whom the skill hit, fits them out as fresh
 * monsters or as copies of him, and ends them later. Init picks the pattern of places, OnUse walks
 * through it, and Summon turns a place into a spawn that SetUp finishes. The caster's
 * m_skillSummonList links this to the static functions: SetUp adds to it only if killBefore is 1,
 * and OnSummonUpdate and OnSummonKillAll take entries out before they hand the entity ids to
 * OnSummonDeath.
 */
#include "combat/SummonCell.h"

#include "actor/ActorMgr.h"
#include "actor/ObjectPoolManager.h"
#include "combat/ActorAgent.h"
#include "combat/SkillBase.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "engine/math/Number.h"
#include "engine/object/Runtime.h"
#include "motion/BaseTool.h"
#include "scene/GameLogicMgr.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr int32_t atHitActor = 6;                 // a "posType"
enum SummonType { Fresh = 1, CopyOfCaster = 2 };  // a "summonType"

// Around, in front of and behind the caster: x to his right, z ahead.
constexpr std::array<std::array<Vec3, 8>, 3> patterns{{
    {{{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}, {1, 0, 1}, {-1, 0, 1}, {1, 0, -1}, {-1, 0, -1}}},
    {{{0, 0, 1}, {1, 0, 1}, {-1, 0, 1}, {0, 0, 2}, {1, 0, 2}, {-1, 0, 2}}},
    {{{0, 0, -1}, {1, 0, -1}, {-1, 0, -1}, {0, 0, -2}, {1, 0, -2}, {-1, 0, -2}}},
}};

}  // namespace

void SummonCell::Describe(engine::Type<SummonCell>& type) {
    type.Base<ISkillCell>()
        .Property("m_summonDesc", &SummonCell::Desc)
        .Methods<&SummonCell::GetSummonPos>()
        .Statics<&SummonCell::OnSummonUpdate, &SummonCell::OnSummonKillAll, &SummonCell::OnSummonDeath>();
}

void SummonCell::Init(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Init(cellData, skillBase);
    // A negative npcPosType turns into a huge number in the cast, so the one comparison below
    // rejects it as well. The list is then all zeros, which means no places.
    auto pattern = m_cellData ? static_cast<size_t>(DescOrDefaults().npcPosType) : patterns.size();
    m_posList = pattern < patterns.size() ? patterns[pattern] : std::array<Vec3, 8>{};
}

Vec3 SummonCell::GetSummonPos(engine::Transform* tran, int32_t posIndex) const {
    auto index = static_cast<size_t>(posIndex);
    // The patterns ahead and behind fill six places, so indices 6 and 7 hold zeros there and end
    // here.
    if (!tran || !m_cellData || index >= m_posList.size() || m_posList[index] == Vec3()) return {};
    // With npcDis 2, {1, 0, 1} is two units to the right of `tran` and two ahead.
    return tran->PointToWorld(m_posList[index] * DescOrDefaults().npcDis);
}

void SummonCell::OnUse() {
    engine::Ref<ActorObj> caster = Caster();
    // A helper calls no helpers of its own, or copies of a caster could go on copying themselves.
    if (caster->m_bSummonMonster) return;
    if (DescOrDefaults().killBefore == 1) {
        // The list is moved out first, so the loop stays valid whatever a death does to the
        // caster's own list. Helpers with another npcID go back in.
        auto oldSummons = std::exchange(caster->m_skillSummonList, {});
        for (const auto& summon : oldSummons) {
            if (summon.SummonID == DescOrDefaults().npcID)
                OnSummonDeath(summon.entityid);
            else
                caster->m_skillSummonList.push_back(summon);
        }
    }
    // An npcCount of 12 gives 8 tries. A place that the pattern leaves out uses up its try, so 8
    // tries ahead of the caster give 6 helpers at most.
    int32_t count = std::min<int32_t>(DescOrDefaults().npcCount, static_cast<int32_t>(m_posList.size()));
    for (int32_t i = 0; i < count && caster; ++i) {
        if (!Summon(*caster, i)) return;
    }
}

bool SummonCell::Summon(ActorObj& caster, int32_t index) {
    Vec3 position;
    if (DescOrDefaults().npcPosType == atHitActor) {
        const auto& hitActor = m_skillBase->m_hitActor;
        if (caster.GetAttackObj() || !hitActor) return false;
        // The index plays no part here: each helper of this cast is aimed at the hit actor's
        // position.
        position = hitActor->GetPosition();
    } else {
        position = GetSummonPos(&caster.GetTransform(), index);
    }
    // True skips just this place; false would end the loop in OnUse.
    if (position == Vec3()) return true;
    auto tool = CoreEntry::gBaseTool();
    // The wall step comes first because the ground must be found under the point that it yields,
    // not under the one wished for.
    Vec3 point = tool->GetGroundPoint(tool->GetWallHitPoint(caster.GetPosition(), position));
    int32_t model = DescOrDefaults().summonType == CopyOfCaster ? caster.resid : DescOrDefaults().npcID;
    CoreEntry::gObjPoolMgr()->PushToPool(model, 10);
    engine::Ref<engine::SceneObject> object;
    CoreEntry::gGameMgr()->SpawnMonster(model, point, object, false);
    auto* summon = object ? object->GetComponent<ActorObj>() : nullptr;
    if (summon) SetUp(caster, *summon);
    return true;
}

void SummonCell::SetUp(ActorObj& caster, ActorObj& summon) {
    summon.GetTransform().SetLocalRotation(caster.GetTransform().LocalRotation());
    // npcID is stored even for a copy, whose model is caster.resid, because OnUse looks for old
    // helpers by npcID.
    if (DescOrDefaults().killBefore == 1)
        caster.m_skillSummonList.push_back({DescOrDefaults().npcID, summon.EntityID, DescOrDefaults().lifeTime,
                                            GameTime(), DescOrDefaults().deadthToKill});
    summon.m_bSummonMonster = true;
    if (caster.mActorType == AT_PVP_PLAYER) summon.mActorType = AT_PVP_PLAYER;
    summon.m_TeamType = caster.IsMainPlayer() ? 1 : 3;
    if (summon.mActorType == AT_BOSS) summon.mActorType = AT_AVATAR;
    if (DescOrDefaults().summonType == Fresh) {
        summon.SetcurHp(summon.maxHp());
    } else if (DescOrDefaults().summonType == CopyOfCaster) {
        // Read before mBaseAttr is replaced, so that the new attributes can be given the same
        // maximum.
        int64_t maxHealth = summon.maxHp();
        summon.mBaseAttr = engine::New<BaseAttr>();
        summon.SetmaxHp(maxHealth);
        // A copy is as wounded as its caster: at 300 of 1200 he gives 0.25, and a helper with a
        // maximum of 800 starts with 200. The casts keep the division from being cut to 0.
        double healthShare =
            caster.maxHp() > 0 ? static_cast<double>(caster.curHp()) / static_cast<double>(caster.maxHp()) : 0;
        summon.SetcurHp(engine::ToInt<int64_t>(healthShare * static_cast<double>(summon.maxHp())));
        summon.SetMaterialColor("RapnoMobile/CharacterColor", "_BobyColor",
                                {67 / 255.0f, 146 / 255.0f, 223 / 255.0f, 205 / 255.0f});
        summon.m_bNoDieAction = true;
    } else {
        return;
    }
    // The monster's own behaviour goes before PlayerAgent is added, so that the two don't both
    // steer it. Without followMe it gets no agent here.
    if (auto* agent = summon.GetComponent<engine::BehaviorAgent>()) engine::Runtime::Current().Destroy(agent);
    if (!DescOrDefaults().followMe) return;
    summon.Owner().AddComponent<PlayerAgent>();
    summon.SetEnabled(true);
    summon.SetSpeed(summon.GetSpeed());
}

// --- Afterwards

void SummonCell::OnSummonDeath(int32_t entityid) {
    // Leaves m_skillSummonList alone; callers remove the entry themselves.
    engine::Ref<ActorObj> summon = CoreEntry::gActorMgr()->GetActorByEntityID(entityid);
    if (!summon || summon->IsDeath()) return;
    summon->FallDead();
    // Tested again, since FallDead may have ended the object.
    if (summon) CoreEntry::gActorMgr()->RemoveActor(summon.Get());
}

void SummonCell::OnSummonUpdate(ActorObj* actor) {
    if (!actor || actor->m_skillSummonList.empty()) return;
    double now = GameTime();
    auto expired = std::ranges::find_if(actor->m_skillSummonList, [&](const ActorObj::SummonData& summon) {
        // The largest float means no time limit. Otherwise a helper called at 100 with a lifeTime
        // of 10 is over once the time is past 110.
        return summon.lifeTime != std::numeric_limits<float>::max() && summon.startTime + summon.lifeTime < now;
    });
    if (expired == actor->m_skillSummonList.end()) return;
    // Copied out because erasing makes `expired` invalid.
    int32_t id = expired->entityid;
    actor->m_skillSummonList.erase(expired);
    OnSummonDeath(id);
}

void SummonCell::OnSummonKillAll(ActorObj* actor) {
    if (!actor) return;
    // The ids are gathered and their entries erased before anyone dies, so no death can disturb a
    // walk through the list.
    std::vector<int32_t> dying;
    for (const auto& summon : actor->m_skillSummonList) {
        if (summon.deadthToKill) dying.push_back(summon.entityid);
    }
    std::erase_if(actor->m_skillSummonList, [](const auto& summon) { return summon.deadthToKill; });
    for (int32_t id : dying) OnSummonDeath(id);
}

}  // namespace QEND
