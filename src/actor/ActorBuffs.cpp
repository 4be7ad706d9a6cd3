/*
 * Keeps the list of a character's buffs and passes events on to them: entry, end, stealth, death.
 * Add and AddWithParameter put a buff in the list and start it; the removing methods pick buffs by
 * id, kind or mutex group. Some of them only call OnDie, while others take the buff off the list
 * themselves and call OnExit. Since a buff's own code may change the list, the loops that call
 * into buffs go over a copy or over a separate selection.
 */
#include "actor/ActorBuffs.h"
#include "actor/ActorPart.h"
#include "combat/Buff.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "engine/base/Find.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

const ConfigRow& FindBuffRow(int32_t buffType) { return ConfigManager::Instance().Skill().GetBuffConfig(buffType); }

}  // namespace

// The quoted names are the ones by which scripts and scheduled calls reach the methods.
// "RemoveBuff" stands for two of them, which differ in their parameters.
void ActorBuffs::Describe(engine::Type<ActorObj>& type) {
    ActorPart<&ActorObj::Buffs>(type)
        .Field<&ActorBuffs::List>("buffList")
        .Field<&ActorBuffs::DamageTransferPer>("m_BuffDamageTransferPer")
        .Method<&ActorBuffs::Add>("Addbuff")
        .Method<&ActorBuffs::AddWithParameter>("AddbuffWithTempParameter")
        .Method<&ActorBuffs::Find>("GetBuff")
        .Method<&ActorBuffs::FindByConfigID>("GetBuffWithCfgId")
        .Method<&ActorBuffs::Remove>("RemoveBuff")
        .Method<&ActorBuffs::RemoveOldestOfKinds>("RemoveBuff")
        .Method<&ActorBuffs::RemoveRandomOfKind>("RemoveSpecialTypeBuff")
        .Method<&ActorBuffs::RestartSameAndEndMutexBuffs>("ReplaceBuffWithType")
        .Method<&ActorBuffs::IgnoreServerUpdate>("UpdateBuff")
        .Method<&ActorBuffs::AlwaysFalse>("ResetBuffState")
        .Method<&ActorBuffs::EndAllOnDeath>("BuffOnDie")
        .Method<&ActorBuffs::OnStealth>("BuffOnStealth")
        .Method<&ActorBuffs::Clear>("ClearBuff")
        .Method<&ActorBuffs::NoOpDamageReduction>("SetBuffDamageReduction")
        .Method<&ActorBuffs::NoOpDamageReductionEnd>("SetBuffDamageReduction0")
        .Method<&ActorBuffs::RememberDuelOpponent>("SetBuffDuelActor")
        .Method<&ActorBuffs::ForgetDuelOpponent>("SetBuffDuelActorNull")
        .Method<&ActorBuffs::NoOpDamageTransfer>("SetBuffDamageTransfer")
        .Method<&ActorBuffs::NoOpDamageTransferEnd>("SetBuffDamageTransferNull");
}

ActorBuffs::ActorBuffs(ActorObj& actor) : m_actor(&actor) {}
ActorBuffs::~ActorBuffs() = default;
// Starts from a fresh object, so the old list goes without any OnExit call. Clear is the method
// that lets the buffs undo their changes.
void ActorBuffs::Reset() { *this = ActorBuffs(*m_actor); }

// Calls `call` for each buff that is in the list now, whatever comes and goes meanwhile. If one call throws, the others
// are still made.
template <class F>
void ActorBuffs::ForEach(F&& call) {
    // Adding to or erasing from List in a call would invalidate iterators over it, so the loop has
    // a list of its own.
    auto snapshot = List;
    for (const auto& buff : snapshot) {
        engine::RunAndLogFailure("buff", [&] { call(*buff); });
    }
}

void ActorBuffs::Add(const engine::Ptr<BuffData>& data, ActorObj* giver, bool showsName) {
    AddWithParameter(data, giver, 0, showsName);
}

void ActorBuffs::AddWithParameter(const engine::Ptr<BuffData>& data, ActorObj* giver, int32_t tempParameter,
                                  bool showsName) {
    // An instance id of 0 marks no real buff, and a dead character takes no new ones.
    if (!data || data->BufferInstanceID == 0 || m_actor->IsDeath()) return;
    ConfigRow row = FindBuffRow(data->buffType);
    if (!row) return;
    std::string name = row->Get<std::string>("name");
    // The name appears only if the main player gave the buff or receives it; other characters'
    // buffs stay silent.
    if (showsName && !name.empty() && giver && (m_actor->IsMainPlayer() || giver->IsMainPlayer()))
        m_actor->SetFlyText(name, row->Get<int32_t>("buff_type"));
    auto buff = engine::New<Buff>(data, m_actor, giver);
    buff->TempParameter = tempParameter;
    // The buff is in the list before OnEnter, so that code which runs there can already find it.
    List.push_back(buff);
    buff->OnEnter();
}

engine::Ptr<Buff> ActorBuffs::Find(int64_t instanceID) const { return engine::Find(List, instanceID, &Buff::mBuffId); }

engine::Ptr<Buff> ActorBuffs::FindByConfigID(int32_t configID) const {
    return engine::Find(List, configID, &Buff::mBuffType);
}

bool ActorBuffs::Remove(int64_t instanceID) {
    // The server may have reported its end twice.
    bool found = false;
    // Each buff with this id is told to end by OnDie; this method itself takes nothing off the
    // list.
    ForEach([&](Buff& buff) {
        if (buff.mBuffId != instanceID) return;
        found = true;
        buff.OnDie();
    });
    return found;
}

bool ActorBuffs::RemoveOldestOfKinds(int32_t kindMask, int32_t countAfterFirst) {
    bool isDone = false;
    ForEach([&](Buff& buff) {
        int32_t type = Column<int32_t>(buff.desc, "buff_type");
        // A mask of 6 accepts the types 2, 4 and 6, but not 3, whose lowest bit is outside the
        // mask.
        if (isDone || (type & kindMask) != type) return;
        // The count is compared before it goes down. With `countAfterFirst` 2, the three matching
        // buffs see 2, 1 and 0; the third sets `isDone` and still ends below, and later ones are
        // skipped.
        isDone = countAfterFirst-- <= 0;
        buff.OnDie();
    });
    return isDone;
}

bool ActorBuffs::RemoveRandomOfKind(BuffActionType kind, int32_t maxCount) {
    std::vector<engine::Ptr<Buff>> matching;
    for (const auto& buff : List) {
        if (buff->desc && buff->desc->Get<int32_t>("buff_type") == static_cast<int8_t>(kind)) matching.push_back(buff);
    }
    std::ranges::shuffle(matching, engine::Random::OfThread());
    // The cut comes after the shuffle, which makes the choice random. It can only shorten the
    // list: 5 matches with `maxCount` 2 leave 2, and a negative `maxCount` leaves none.
    matching.resize(std::min<size_t>(matching.size(), std::max(maxCount, 0)));
    for (const auto& buff : matching) buff->OnDie();
    return !matching.empty();
}

bool ActorBuffs::RestartSameAndEndMutexBuffs(int32_t configID, ActorObj*, int32_t tempParameter) {
    ConfigRow row = FindBuffRow(configID);
    if (!row) return false;
    int32_t mutex = row->Get<int32_t>("mutex");
    bool restarted = false;
    std::vector<engine::Ptr<Buff>> ended;
    // Goes over a copy, as the calls on a buff may change List.
    for (const auto& buff : std::vector(List)) {
        if (!buff->desc || buff->desc->Get<int32_t>("buff_type") != row->Get<int32_t>("buff_type")) continue;
        if (buff->desc->Get<int32_t>("id") == row->Get<int32_t>("id")) {
            buff->Stacking();
            buff->ReplaceBuff();
            buff->TempParameter = tempParameter;
            restarted = true;
        } else if (mutex > 0 && buff->desc->Get<int32_t>("mutex") == mutex) {
            // The order in the list decides the result: the same buff followed by a mutex one
            // gives false, the reverse gives true. A "mutex" of 0 or less excludes nothing.
            ended.push_back(buff);
            restarted = false;
        }
    }
    for (const auto& buff : ended) {
        // The buff leaves the list before OnExit, so code that runs there no longer finds it.
        std::erase(List, buff);
        buff->OnExit();
    }
    return restarted;
}

void ActorBuffs::EndAllOnDeath() {
    ForEach([&](Buff& buff) {
        buff.OnDie();
        // A buff that OnDie has not finished stays in the list.
        if (!buff.IsFinished()) return;
        std::erase(List, engine::Ptr<Buff>(&buff));
        buff.OnExit();
    });
}

void ActorBuffs::OnStealth(bool) {
    // The parameter is not used: each buff gets the character's present state, and an invisible
    // character counts as hidden too.
    ForEach([&](Buff& buff) { buff.OnStealth(m_actor->m_bStealthState || !m_actor->Visiable); });
}

void ActorBuffs::Clear() {
    // The list is empty before the first OnExit runs. A buff that is added meanwhile goes to the
    // new list and is not ended here, and a failing OnExit does not keep the others from theirs.
    auto ended = std::exchange(List, {});
    for (const auto& buff : ended) engine::RunAndLogFailure("buff", [&] { buff->OnExit(); });
}

void ActorBuffs::RememberDuelOpponent(engine::SceneObject* opponent, float seconds) {
    DuelOpponent = opponent;
    // This is the name under which Describe registers ForgetDuelOpponent. Without an opponent, the
    // field is simply cleared and nothing is scheduled.
    if (opponent) m_actor->Reschedule("SetBuffDuelActorNull", seconds);
}

}  // namespace QEND
