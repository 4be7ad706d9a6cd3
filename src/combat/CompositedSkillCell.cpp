/*
 * Init copies the list of further skills, and OnFrame casts those whose delay is over and strikes
 * them off. Cast hides the running skill from the caster's attack state for a moment, starts the
 * other one and then puts the running one back. The chain of skills that led to a cast is handed
 * on to the new one, and both Init and Preload use it to leave out skills that would lead back to
 * themselves.
 */
#include "combat/CompositedSkillCell.h"

#include "actor/ActorCasts.h"
#include "actor/ActorObj.h"
#include "combat/SkillBase.h"
#include "config/GameDBMgr.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "motion/AttackState.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

// Returns whether this skill has led to the present cast. It isn't cast again then: skills that cast each other would
// never end.
bool HasLedToCast(int32_t skillID, const SkillBase* parentCast) {
    return parentCast && engine::Contains(parentCast->m_castChain, skillID);
}

}  // namespace

void CompositedSkillCell::Describe(engine::Type<CompositedSkillCell>& type) {
    type.Base<ISkillCell>()
        .Property("cellDesc", &CompositedSkillCell::Desc)
        .ScriptOnlyFields<&CompositedSkillCell::SkillList, &CompositedSkillCell::timer>()
        .Methods<&CompositedSkillCell::IsWaiting>();
}

void CompositedSkillCell::Init(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Init(cellData, skillBase);
    SkillList.clear();
    // A copy, because entries are erased from it while the description must stay whole for later
    // casts.
    if (m_cellData) SkillList = DescOrDefaults().SkillList;
    std::erase_if(SkillList, [&](const auto& sub) { return HasLedToCast(sub->SkillId, skillBase); });
    timer = 0;
}

bool CompositedSkillCell::IsWaiting(int32_t skillID) const {
    return std::ranges::any_of(SkillList, [&](const auto& sub) { return sub->SkillId == skillID; });
}

void CompositedSkillCell::OnFrame() {
    if (SkillList.empty() || !Caster() || m_skillBase->m_onlyShowSkillScope) return;
    // Taken from the skill rather than added up, so a slow frame loses nothing: at 0.6, delays of
    // 0.2 and 0.5 are both cast in this frame, in list order.
    timer = m_skillBase->SecondsSinceCast();
    for (size_t i = 0; i < SkillList.size();) {
        if (SkillList[i]->DelayTime > timer) {
            ++i;
            continue;
        }
        // Copied first, since the cast may end this skill and empty the list.
        int32_t skillID = SkillList[i]->SkillId;
        // A failure is only logged, and the entry is still erased below, so it isn't tried again
        // every frame.
        engine::RunAndLogFailure("a skill within another", [&] { Cast(skillID); });
        if (SkillList.empty()) return;  // the cast has ended the whole
        SkillList.erase(SkillList.begin() + static_cast<ptrdiff_t>(i));
    }
}

void CompositedSkillCell::Cast(int32_t skillID) {
    engine::Ref<ActorObj> caster = Caster();
    // The server reports what other players cast, also this.
    if (caster->mActorType == AT_REMOTE_PLAYER) return;
    engine::Ref<SkillBase> parentCast = m_skillBase;
    engine::Ref<AttackState> attack = caster->m_AttackState;
    // The ID and the chain are copied now because the parent may be gone or changed after the
    // cast.
    int32_t parentSkillID = parentCast->m_skillID;
    const std::vector<int32_t> parentChain = parentCast->m_castChain;
    // The new cast must neither be refused nor end this one.
    if (attack) {
        attack->EndEndure();
        attack->m_curSkillBase = nullptr;
    }
    if (caster->IsMainPlayer())
        caster->Casts().Cast(skillID);
    else
        caster->Casts().CastLocally(skillID);  // the server plays this one, and need not be asked
    // If the cast has removed the caster or this skill, there is nothing to put back.
    if (!caster || !parentCast) return;
    caster->Casts().CurrentSkillID = parentSkillID;
    if (!attack) return;
    // Whatever the attack state holds now is the new cast. If none was started it is null, and
    // only the parent is restored.
    if (const auto& subCast = attack->m_curSkillBase) {
        subCast->SubSkill = true;
        subCast->m_castChain.insert(subCast->m_castChain.end(), parentChain.begin(), parentChain.end());
    }
    // Has to follow the block above, whose subCast is a reference to this very field.
    attack->m_curSkillBase = parentCast;
    attack->m_curSkillID = parentSkillID;
}

void CompositedSkillCell::Preload(const Data& cellData, SkillBase* skillBase) {
    SkillCell::Preload(cellData, skillBase);
    if (!m_cellData) return;
    for (const auto& sub : DescOrDefaults().SkillList) {
        if (HasLedToCast(sub->SkillId, skillBase)) continue;
        ConfigRow row = SkillRow(sub->SkillId);
        // A skill without a row, display, prefab or SkillBase is passed over, and the rest are
        // still loaded.
        auto display =
            row ? CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(row->Get<int32_t>("skillDisplayID")) : nullptr;
        engine::SceneObject* object =
            display ? CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase(display->prefabPath) : nullptr;
        auto* skill = object ? object->GetComponent<SkillBase>() : nullptr;
        if (!skill) continue;
        // Set before the preload, so that cells like this one in the other skill can stop a circle
        // of skills that name each other.
        if (skillBase) skill->m_castChain = skillBase->m_castChain;
        skill->PreloadThenRecycleSelf(sub->SkillId);
    }
}

}  // namespace QEND
