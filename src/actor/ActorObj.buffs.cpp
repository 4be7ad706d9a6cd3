// The buffs of a character. One that ends gives back all that it took: by its own time, by the server's word, at death
// and when the body goes.
#include "actor/ActorObj.h"
#include "combat/Buff.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

const ConfigRow& RowOf(int32_t buffType) { return ConfigManager::Instance().Skill().GetBuffConfig(buffType); }

}  // namespace

// The template arguments pick the overload of RemoveBuff: one takes an instance id, the other a
// type and a count. The names that the setters at the end pass to Reschedule are registered here,
// too, and must stay the same in both places.
void ActorObj::DescribeBuffs(engine::Type<ActorObj>& type) {
    type.Method("Addbuff", &ActorObj::Addbuff)
        .Method("AddbuffWithTempParameter", &ActorObj::AddbuffWithTempParameter)
        .Method("GetBuff", &ActorObj::GetBuff)
        .Method("GetBuffWithCfgId", &ActorObj::GetBuffWithCfgId)
        .Method<ActorObj, bool, int64_t>("RemoveBuff", &ActorObj::RemoveBuff)
        .Method<ActorObj, bool, int32_t, int32_t>("RemoveBuff", &ActorObj::RemoveBuff)
        .Method("RemoveSpecialTypeBuff", &ActorObj::RemoveSpecialTypeBuff)
        .Method("ReplaceBuffWithType", &ActorObj::ReplaceBuffWithType)
        .Method("UpdateBuff", &ActorObj::UpdateBuff)
        .Method("ResetBuffState", &ActorObj::ResetBuffState)
        .Method("BuffOnDie", &ActorObj::BuffOnDie)
        .Method("BuffOnStealth", &ActorObj::BuffOnStealth)
        .Method("ClearBuff", &ActorObj::ClearBuff)
        .Method("SetFlyText", &ActorObj::SetFlyText)
        .Method("SetBuffDamageReduction", &ActorObj::SetBuffDamageReduction)
        .Method("SetBuffDamageReduction0", &ActorObj::SetBuffDamageReduction0)
        .Method("SetBuffDuelActor", &ActorObj::SetBuffDuelActor)
        .Method("SetBuffDuelActorNull", &ActorObj::SetBuffDuelActorNull)
        .Method("SetBuffDamageTransfer", &ActorObj::SetBuffDamageTransfer)
        .Method("SetBuffDamageTransferNull", &ActorObj::SetBuffDamageTransferNull);
}

// Calls with each buff that is there now, whatever comes and goes meanwhile. One that fails stops none of the others.
template <class F>
void ActorObj::ForEachBuff(F&& call) {
    // The copy also keeps each buff alive: BuffOnDie erases a buff from buffList and still calls
    // it afterwards. Buffs added during the walk are not called.
    auto now = buffList;
    for (const auto& buff : now) {
        engine::Guard("buff", [&] { call(*buff); });
    }
}

void ActorObj::Addbuff(const engine::Ptr<BuffData>& buffdata, ActorObj* target, bool isShowTip) {
    AddbuffWithTempParameter(buffdata, target, 0, isShowTip);
}

// Does not look for an earlier buff with the same id or type; the new one is put beside it.
// ReplaceBuffWithType is what settles such conflicts.
void ActorObj::AddbuffWithTempParameter(const engine::Ptr<BuffData>& buffdata, ActorObj* target, int32_t tempParameter,
                                        bool isShowTip) {
    // An instance id of 0 counts as no buff, and the dead get none.
    if (!buffdata || buffdata->BufferInstanceID == 0 || IsDeath()) return;
    ConfigRow row = RowOf(buffdata->buffType);
    if (!row) return;
    std::string name = row->Get<std::string>("name");
    if (isShowTip && !name.empty() && target && (IsMainPlayer() || target->IsMainPlayer()))
        SetFlyText(name, row->Get<int32_t>("buff_type"));
    auto buff = engine::New<Buff>(buffdata, this, target);
    // Parameter and list entry come before OnEnter, so that the buff can already read the one and
    // be found in the other when it starts.
    buff->TempParameter = tempParameter;
    buffList.push_back(buff);
    buff->OnEnter();
}

void ActorObj::SetFlyText(const std::string& text, int32_t isGood) {
    auto told = EventParameter::Get(4);
    told->intParameter2 = isGood;
    told->goParameter = &Owner();
    told->objParameter = engine::ToValue(text);
    CoreEntry::gEventMgr()->TriggerEvent(GE_FLYTEXT, told);
}

// Buffs are appended, so of several with one id the oldest is returned; null if there is none.
engine::Ptr<Buff> ActorObj::GetBuff(int64_t buffId) const {
    auto found = std::ranges::find(buffList, buffId, [](const auto& buff) { return buff->mBuffId; });
    return found == buffList.end() ? nullptr : *found;
}

engine::Ptr<Buff> ActorObj::GetBuffWithCfgId(int32_t configId) const {
    auto found = std::ranges::find(buffList, configId, [](const auto& buff) { return buff->mBuffType; });
    return found == buffList.end() ? nullptr : *found;
}

bool ActorObj::RemoveBuff(int64_t iBuffId) {
    // The server may have told of it twice.
    bool found = false;
    ForEachBuff([&](Buff& buff) {
        if (buff.mBuffId != iBuffId) return;
        // Set before OnDie, so the result is true even if that call fails and the guard ends it.
        found = true;
        buff.OnDie();
    });
    return found;
}

bool ActorObj::RemoveBuff(int32_t iType, int32_t count) {
    bool enough = false;
    ForEachBuff([&](Buff& buff) {
        int32_t type = Column<int32_t>(buff.desc, "buff_type");
        // All bits of the buff's type must be in iType: a mask of 6 matches the types 2, 4 and 6,
        // but not 3, whose bit 1 is missing in it.
        if (enough || (type & iType) != type) return;
        enough = count-- <= 0;
        buff.OnDie();
    });
    return enough;
}

// Ends up to `num` buffs of exactly this type, chosen at random. With five matches and a num of 2,
// the list is shuffled and cut to two. Returns false if nothing was ended.
bool ActorObj::RemoveSpecialTypeBuff(BuffActionType type, int32_t num) {
    std::vector<engine::Ptr<Buff>> matching;
    for (const auto& buff : buffList) {
        if (buff->desc && buff->desc->Get<int32_t>("buff_type") == static_cast<int8_t>(type)) matching.push_back(buff);
    }
    std::ranges::shuffle(matching, engine::Random::OfThread());
    // Without the bound of 0, a num of -1 would become a huge size_t and every match would end.
    matching.resize(std::min<size_t>(matching.size(), std::max(num, 0)));
    for (const auto& buff : matching) buff->OnDie();
    return !matching.empty();
}

// Makes room for a buff of this row. One with the same row id is refreshed in place; one of the
// same buff_type from another row goes if both share a mutex above 0. True means that a running
// buff was refreshed.
bool ActorObj::ReplaceBuffWithType(int32_t iBuffId, ActorObj*, int32_t tempParameter) {
    ConfigRow row = RowOf(iBuffId);
    if (!row) return false;
    int32_t mutex = row->Get<int32_t>("mutex");
    bool refreshed = false;
    std::vector<engine::Ptr<Buff>> replaced;
    // Walks a copy, since the calls into the buffs may change buffList.
    for (const auto& buff : std::vector(buffList)) {
        if (!buff->desc || buff->desc->Get<int32_t>("buff_type") != row->Get<int32_t>("buff_type")) continue;
        if (buff->desc->Get<int32_t>("id") == row->Get<int32_t>("id")) {
            buff->Stacking();
            buff->ReplaceBuff();
            buff->TempParameter = tempParameter;
            refreshed = true;
        } else if (mutex > 0 && buff->desc->Get<int32_t>("mutex") == mutex) {
            replaced.push_back(buff);
            // A buff to be replaced outweighs a refresh earlier in the list; a refresh after it
            // sets the result to true again.
            refreshed = false;
        }
    }
    for (const auto& buff : replaced) {
        // Taken off the list before OnExit, so that nothing called from there finds it among the
        // running buffs. OnDie is not called for it.
        std::erase(buffList, buff);
        buff->OnExit();
    }
    return refreshed;
}

// Uses the data just to find the buff; the values in it are not passed on. An unknown id is
// ignored.
void ActorObj::UpdateBuff(const engine::Ptr<BuffData>& buffdata) {
    if (auto buff = buffdata ? GetBuff(buffdata->BufferInstanceID) : nullptr) buff->ResetBuffState();
}

// Stops at the first buff that returns true; those after it are not asked.
bool ActorObj::ResetBuffState() {
    return std::ranges::any_of(std::vector(buffList), [](const auto& buff) { return buff->ResetBuffState(); });
}

void ActorObj::BuffOnDie() {
    ForEachBuff([&](Buff& buff) {
        buff.OnDie();
        if (!buff.IsFinished()) return;
        // Buffs that are not finished after OnDie stay in the list. The copy in ForEachBuff holds
        // this one until its OnExit is done.
        std::erase(buffList, engine::Ptr<Buff>(&buff));
        buff.OnExit();
    });
}

// Ignores its argument and goes by the character's own state: one that is merely invisible counts
// as hidden, too.
void ActorObj::BuffOnStealth(bool) {
    ForEachBuff([&](Buff& buff) { buff.OnStealth(m_bStealthState || !Visiable); });
}

void ActorObj::ClearBuff() {
    // The list is empty before the first OnExit runs, so a buff that is added by such a call lands
    // in the new list and is not lost.
    auto ended = std::exchange(buffList, {});
    for (const auto& buff : ended) engine::Guard("buff", [&] { buff->OnExit(); });
}

// --- What a buff links it with

void ActorObj::SetBuffDamageReduction(int32_t reduction, float time) {
    // The newest value replaces the old one; reductions do not add up. A value of 0 ends the
    // reduction at once and needs no timer. The two setters below treat a null actor in the same
    // way.
    m_BuffDamageReduction = reduction;
    if (reduction != 0) Reschedule("SetBuffDamageReduction0", time);
}

void ActorObj::SetBuffDuelActor(engine::SceneObject* actor, float time) {
    m_BuffDuelActor = actor;
    if (actor) Reschedule("SetBuffDuelActorNull", time);
}

void ActorObj::SetBuffDamageTransfer(engine::SceneObject* actor, float time) {
    m_BuffDamageTransfer = actor;
    if (actor) Reschedule("SetBuffDamageTransferNull", time);
}

}  // namespace QEND
