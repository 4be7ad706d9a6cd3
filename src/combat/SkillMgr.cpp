/*
 * Links casts, blows and buffs on this client with the server's messages about them. Events enter
 * through EventFunction, which looks up the handler table and calls the matching member; from
 * there casts go to the caster, hits to the target and buffs to the buff manager. Damage travels
 * in pooled records. Stuns wait in m_hitReports until the blow seen here and the server's result
 * have both come. Since nearly every call into a character can run other code, references are
 * checked again afterwards.
 */
#include "combat/SkillMgr.h"

#include <limits>

#include "actor/ActorCasts.h"
#include "actor/ActorForcedMotion.h"
#include "actor/ActorHealth.h"
#include "actor/ActorHits.h"
#include "actor/ActorHolds.h"
#include "actor/ActorMgr.h"
#include "combat/ArenaMgr.h"
#include "combat/AutoAIMgr.h"
#include "combat/Buff.h"
#include "combat/BuffMgr.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/PlayerData.h"
#include "data/TaskMgr.h"
#include "engine/math/Number.h"
#include "engine/object/Runtime.h"
#include "engine/text/Numbers.h"
#include "motion/AnimationCurveBase.h"
#include "motion/BaseTool.h"
#include "motion/ControlParams.h"
#include "motion/CurveData.h"
#include "motion/ServerMoveAgent.h"
#include "net/msg/Skill.h"
#include "res/ResourceLoader.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr int32_t testerBonusDamage = 1000000;
constexpr float barSeconds = 5;
constexpr double reminderInterval = 60;  // seconds between two notes about the mode
constexpr double reportTimeout = 1;      // seconds between a blow and the server's word on it
constexpr size_t maxReports = 64;
constexpr const char* friendRing = "Effect/common/fx_select_lv";

ActorObj* FindActor(int64_t serverID) { return CoreEntry::gActorMgr()->GetActorByServerID(serverID); }

engine::Ptr<BuffData> MakeBuffData(int64_t instance, int32_t kind, int32_t life) {
    auto data = engine::New<BuffData>();
    data->BufferInstanceID = instance;
    data->buffType = kind;
    data->Life = life;
    data->Count = 1;
    return data;
}

}  // namespace

// --- Events

struct SkillMgr::Handler {
    // Takes the event in the type that belongs to the method's own record, so an event paired with
    // a method for another record doesn't compile.
    template <auto method>
    static constexpr Handler Of(EventWith<typename detail::Handler<method>::Record> event) {
        return {event, EventHandler<method>};
    }

    GameEvent event;
    void (SkillMgr::*handle)(GameEvent ge, EventParameter* parameter);
};

// Both the subscription in OnFirstFrame and the lookup in EventFunction read this table, so a new
// message needs just an entry here. An event may stand here once only: the lookup stops at the
// first match.
const SkillMgr::Handler SkillMgr::handlers[] = {
    Handler::Of<&SkillMgr::OnCastRequested>(GE_NOTIFY_CAST_SKILL),
    Handler::Of<&SkillMgr::OnShowSkillScope>(GE_NOTIFY_SHOW_SKILL_SCOPE),
    Handler::Of<&SkillMgr::OnHideSkillScope>(GE_NOTIFY_HIDE_SKILL_SCOPE),
    Handler::Of<&SkillMgr::OnCastEffect>(GE_SC_SKILLEFFECT),
    Handler::Of<&SkillMgr::OnKnockBack>(GE_SC_KNOCKBACK),
    Handler::Of<&SkillMgr::OnAddBuff>(GE_SC_ADDBUFF),
    Handler::Of<&SkillMgr::OnUpdateBuff>(GE_SC_UPDATEBUFF),
    Handler::Of<&SkillMgr::OnDelBuff>(GE_SC_DELBUFF),
    Handler::Of<&SkillMgr::OnAddBuffList>(GE_SC_ADDBUFFList),
    Handler::Of<&SkillMgr::OnCastBegan>(GE_SC_OTHER_CASTSKILL_BEGIN),
    Handler::Of<&SkillMgr::OnCastEnd>(GE_SC_OTHER_CASTSKILL_END),
    Handler::Of<&SkillMgr::OnCastMoveEffect>(GE_SC_CAST_MOVE_EFFECRT),
};

void SkillMgr::Describe(engine::Type<SkillMgr>& type) {
    using Self = SkillMgr;
    type.Base<engine::Component>()
        .ScriptOnlyFields<&Self::m_bMiaoGuai, &Self::m_bWuShang, &Self::m_bShowSkillScope, &Self::m_selectType,
                          &Self::m_beSelectTagObj, &Self::m_beSelectTagFriend>()
        .Methods<&Self::EventFunction, &Self::OnSkillDamage, &Self::OnBuffDamage, &Self::IsSkillDamageRange>()
        .Statics<&Self::GetSkillActon, &Self::GetSkillEffect>()
        .Methods<&Self::GetSelectTag, &Self::HideSelectTag, &Self::Log>();
    // Two overloads share this name, so their signatures are spelled out; the bare address would
    // be ambiguous.
    type.Static<float, BaseAttr*, BaseAttr*>("getElementAdd", &Self::getElementAdd)
        .Static<float, int32_t, int32_t>("getElementAdd", &Self::getElementAdd);
}

void SkillMgr::OnFirstFrame() {
    for (const Handler& handler : handlers)
        CoreEntry::gEventMgr()->AddListener(handler.event, {this, &SkillMgr::EventFunction});
    // Creates the ring ahead of its first use and hides it, so later calls of GetNpcRing find it
    // ready.
    engine::SceneObject* ring = GetNpcRing();
    if (!ring) return;
    ring->GetTransform().SetLocalPosition({});
    ring->SetActive(false);
}

void SkillMgr::EventFunction(GameEvent ge, EventParameter* parameter) {
    const auto* handler = std::ranges::find(handlers, ge, &Handler::event);
    // An event without a parameter ends here, which is why the handlers use theirs without a
    // check.
    if (handler != std::end(handlers) && parameter) (this->*handler->handle)(ge, parameter);
}

// --- The player

namespace {

ActorObj* FindCaster(const EventParameter* parameter) {
    return parameter->goParameter ? parameter->goParameter->GetComponent<ActorObj>() : nullptr;
}

}  // namespace

void SkillMgr::OnCastRequested(GameEvent, EventParameter* parameter) {
    // Held as a reference that notices destruction, because choosing a target runs other code. The
    // check before the cast relies on it.
    engine::Ref<ActorObj> caster = FindCaster(parameter);
    int32_t skillID = parameter->intParameter;
    if (!caster) return;
    // Without a target he casts all the same.
    if (auto* player = dynamic_cast<PlayerObj*>(caster.Get()); player && player->IsMainPlayer())
        engine::RunAndLogFailure("the target of a skill", [&] {
            // A friend may still be selected, whom this attack isn't meant for: the player gets another target.
            ActorObj* chosen = player->m_SelectTargetObject.Get();
            if (chosen && !player->Casts().IsValidTarget(skillID, *chosen)) player->SelectTarget(nullptr);
            player->CheckSkillTarget();
        });
    if (caster) caster->Casts().CastOrRunToTarget(skillID);
}

void SkillMgr::OnShowSkillScope(GameEvent, EventParameter* parameter) {
    if (ActorObj* caster = FindCaster(parameter)) caster->Casts().ShowSkillScope(parameter->intParameter);
}

void SkillMgr::OnHideSkillScope(GameEvent, EventParameter* parameter) {
    if (ActorObj* caster = FindCaster(parameter)) caster->Casts().HideSkillScope(parameter->intParameter);
}

// --- Messages of the server

void SkillMgr::OnCastBegan(const MsgData_sCastBegan& msg) {
    ActorObj* caster = FindActor(msg.CasterID);
    if (!caster || caster->IsMainPlayer()) return;  // the main player's casts begin here, not by the server
    // The position comes before the cast, so that the caster already knows where the server has
    // him when the skill begins.
    caster->SetServerPosition({static_cast<float>(msg.CasterPosX), static_cast<float>(msg.CasterPosY)});
    caster->Casts().CastFromServer(msg.SkillID, msg.CasterID, msg.TargetID, msg.PosX, msg.PosY);
}

void SkillMgr::OnCastEnd(const MsgData_sCastEnd& msg) {
    // Unlike the beginning of a cast, its end is handled for the main player too.
    if (ActorObj* caster = FindActor(msg.CasterID)) caster->Casts().HandleCastEnd(msg.SkillID);
}

namespace {

// A dash or a throw takes the character to this place. If it ends elsewhere, the character walks there.
void SetExpectedPosition(const ActorObj& actor, double x, double z) {
    // Characters moved by another kind of agent have no expected position and are left alone.
    if (auto* walker = dynamic_cast<ServerMoveAgent*>(actor.m_move.Get()))
        walker->SetExpectedPosition({static_cast<float>(x), static_cast<float>(z)});
}

}  // namespace

void SkillMgr::OnCastMoveEffect(const MsgData_sCastMoveEffect& msg) {
    ActorObj* caster = FindActor(msg.caseterID);
    ConfigRow action = GetSkillActon(msg.skillID);
    // Coordinates that are infinite or not a number are dropped before they can reach a transform.
    // The main player is left out here, but not in OnKnockBack.
    if (!caster || caster->IsMainPlayer() || !action || !std::isfinite(msg.posX) || !std::isfinite(msg.posY)) return;
    if (!caster->GetComponent<AnimationCurveData>())
        return log::Error(caster->Owner().Name() +
                          " has no AnimationCurveBase, skill id:" + std::to_string(msg.skillID));
    // The message's Y is depth, not height. For posX 10 and posY 20 on ground 3 high, the
    // character moves to (10, 3, 20).
    engine::Vec2 to{static_cast<float>(msg.posX), static_cast<float>(msg.posY)};
    SetExpectedPosition(*caster, msg.posX, msg.posY);
    caster->ForcedMotion().StartCurveMove(action->Get<std::string>("animation"),
                                          {to.x, CommonTools::GetTerrainHeight(to), to.y}, nullptr);
}

void SkillMgr::OnKnockBack(const MsgData_sKnockBack& msg) {
    ActorObj *target = FindActor(msg.TargetID), *attacker = FindActor(msg.CasterID);
    if (!target || !attacker || !std::isfinite(msg.PosX) || !std::isfinite(msg.PosY)) return;
    SetExpectedPosition(*target, msg.PosX, msg.PosY);
    target->ForcedMotion().KnockBack(attacker, msg.MotionSpeed, msg.PosX, msg.PosY, msg.MotionTime);
}

void SkillMgr::OnCastEffect(const MsgData_sCastEffect& msg) {
    // Comes before the checks on the actors, since a report needs only their IDs. The stun length
    // 0 marks it as the server's half of the pair; a miss or an immune target counts as no hit.
    StunOnceBothReported({msg.CasterID, msg.TargetID, msg.SkillID, GameTime(), 0,
                          msg.DamagaType != DDT_MISS && msg.DamagaType != DDT_IMMUNE});
    auto damage = NewDamage(msg.SkillID, FindActor(msg.CasterID), FindActor(msg.TargetID));
    damage->Flags = msg.Flags;
    damage->DamagaType = msg.DamagaType;
    damage->Damage = engine::ToInt(msg.Damage);
    damage->IsClient = false;
    if (!damage->attackActor) return;
    // Blows of others are applied in full by OnSkillDamage. For the player's own, only the damage
    // events and the health bar follow, so that a hit isn't applied twice.
    if (!damage->attackActor->IsMainPlayer()) return OnSkillDamage(damage);

    // The player's own hits were shown when they landed here. This message only brings how much health they have taken.
    engine::Ref<ActorObj> target = damage->behitActor;
    if (!target || target->IsDeath()) return;
    auto hit = m_hitPool.GetUnusedOrAdd();
    hit->hp = damage->Damage;
    hit->displayType = static_cast<DamageDisplayType>(msg.DamagaType);
    hit->damgageInfo = damage;
    target->Hits().RaiseDamageEvents(hit->hp, msg.SkillID, hit);
    if (target && target->Health) target->Health->ShowHPBar(barSeconds);
}

void SkillMgr::OnAddBuff(const MsgData_sAddBuffer& msg) {
    ActorObj* target = FindActor(msg.TargetID);
    if (!target) return;
    auto data = MakeBuffData(msg.BufferInstanceID, msg.BufferTemplateID, msg.Life);
    data->Param[0] = msg.Param;
    CoreEntry::gBuffMgr()->AddBuff(data, target);
}

void SkillMgr::OnAddBuffList(const MsgData_sAddBufferList& msg) {
    engine::Ref<ActorObj> target = FindActor(msg.TargetID);
    for (const auto& buff : msg.BufferList) {
        // Checked for each buff, because adding the one before may have removed the target. A buff
        // that fails is logged and the next one still gets its turn.
        if (!target) return;
        engine::RunAndLogFailure("a buff", [&] {
            CoreEntry::gBuffMgr()->AddBuff(MakeBuffData(buff->BufferInstanceID, buff->BufferTemplateID, buff->Life),
                                           target.Get());
        });
    }
}

void SkillMgr::OnUpdateBuff(const MsgData_sUpdateBuffer& msg) {
    auto data = MakeBuffData(msg.BufferInstanceID, 0, msg.Life);
    data->Count = msg.Count;
    // The record's Param must have room for all values of the message; the copy doesn't check.
    std::ranges::copy(msg.Param, data->Param.begin());
    CoreEntry::gBuffMgr()->UpdateBuff(data);
}

void SkillMgr::OnDelBuff(const MsgData_sDelBuffer& msg) {
    engine::Ref<ActorObj> target = FindActor(msg.TargetID);
    if (!target) return;
    CoreEntry::gBuffMgr()->RemoveBuff(msg.BufferInstanceID, target.Get());
    // The event is for the main player alone and follows the removal, so listeners no longer find
    // the buff. It carries the template's ID, while the removal went by the instance.
    if (!target || !target->IsMainPlayer()) return;
    auto eventParameter = EventParameter::Get();
    eventParameter->longParameter = msg.BufferTemplateID;
    CoreEntry::gEventMgr()->TriggerEvent(GE_CC_DELEBUFF, eventParameter);
}

// --- Hits

void SkillMgr::StunOnConfirmedHit(const ActorObj& caster, const ActorObj& target, int32_t skillID, float seconds) {
    // Written this way round, the test also turns away a value that is not a number. A length of 0
    // must not get further: StunOnceBothReported would take it for the server's half.
    if (!(seconds > 0)) return;
    const bool isDecidedHere = ArenaMgr::Instance().IsArenaFight();  // this client decides that fight
    const HitReport stun{caster.ServerID, target.ServerID, skillID, GameTime(), seconds, isDecidedHere};
    // In the arena fight the hit counts as confirmed and the stun starts at once. Elsewhere hasHit
    // is false here, and only the server's report can make it true.
    isDecidedHere ? ApplyStun(stun) : StunOnceBothReported(stun);
}

// The blow is seen here, and the server says whether it has hit, in any order. Carries out the stun once both have
// come.
void SkillMgr::StunOnceBothReported(const HitReport& report) {
    // Old halves go first, so a blow can't be paired with the answer to an earlier one of the same
    // skill more than a second ago.
    std::erase_if(m_hitReports, [](const HitReport& each) { return GameTime() - each.time > reportTimeout; });
    auto other = std::ranges::find_if(m_hitReports, [&](const HitReport& each) {
        // The last condition pairs only opposite halves, one with a stun length and one without.
        // Two server reports for the same blow therefore don't match each other.
        return each.casterID == report.casterID && each.targetID == report.targetID && each.skillID == report.skillID &&
               (each.stunSeconds > 0) != (report.stunSeconds > 0);
    });
    if (other == m_hitReports.end()) {
        // Server reports for skills without a stun find no partner and stay until they time out.
        // The limit keeps many of them from piling up; the oldest gives way.
        if (m_hitReports.size() == maxReports) m_hitReports.erase(m_hitReports.begin());
        m_hitReports.push_back(report);
        return;
    }
    HitReport matched = report;
    // One of the two lengths is 0, so the sum is the other. A local half of 1.5 seconds and a
    // server half that has hit give a stun of 1.5; if the server said miss, both halves are simply
    // dropped.
    matched.stunSeconds += other->stunSeconds;
    matched.hasHit |= other->hasHit;
    m_hitReports.erase(other);
    if (matched.hasHit) ApplyStun(matched);
}

void SkillMgr::ApplyStun(const HitReport& stun) {
    // Looked up by ID only now, as the target may have gone while the halves waited for each
    // other.
    ActorObj* target = FindActor(stun.targetID);
    if (!target) return;
    auto param = engine::New<DizzyParam>();
    param->keepTime = stun.stunSeconds;
    target->Holds().EnterStun(param);
}

// Fills in only the skill and the two actors; OnCastEffect sets the amount, type and flags itself.
engine::Ptr<DamageParam> SkillMgr::NewDamage(int32_t skillID, ActorObj* attacker, ActorObj* target) {
    auto damage = m_damagePool.GetUnusedOrAdd();
    damage->skillID = skillID;
    damage->attackActor = attacker;
    damage->behitActor = target;
    return damage;
}

void SkillMgr::OnSkillDamage(const engine::Ptr<DamageParam>& damageParam) {
    if (!damageParam) return;
    // The arena takes the damage over completely, so neither the tester switches nor the reactions
    // of a hurt player below apply there.
    if (ArenaMgr::Instance().IsArenaFight()) return ArenaMgr::Instance().OnSkillDamage(damageParam);
    engine::Ref<ActorObj> attacker = damageParam->attackActor, target = damageParam->behitActor;
    if (!attacker || !target || target->IsDeath()) return;
    auto hit = m_hitPool.GetUnusedOrAdd();
    hit->displayType = DDT_NORMAL;
    hit->hp = damageParam->Damage;
    hit->damgageInfo = damageParam;
    if (attacker->IsMainPlayer()) {
        // For the player's own hits the first switch wins over the second: 300 becomes 1000300
        // with m_bMiaoGuai and 1 with m_bWuShang alone. Hits on the player also become 1 with
        // m_bWuShang, whoever strikes.
        if (m_bMiaoGuai)
            hit->hp += testerBonusDamage;
        else if (m_bWuShang)
            hit->hp = 1;
    }
    if (m_bWuShang && target->IsMainPlayer()) hit->hp = 1;
    // Copied before the record is handed over, because ApplyHit and what it sets off may change
    // it.
    int32_t hp = hit->hp;
    target->Hits().ApplyHit(hit);
    if (!attacker || !target) return;
    if (attacker->IsMainPlayer() && target->Health) target->Health->ShowHPBar(barSeconds);
    // A hit of 0 doesn't count as being hurt, so it brings no note and no counter-attack.
    if (hp > 0 && target->IsMainPlayer()) OnPlayerHurt(*target, *attacker);
}

void SkillMgr::OnPlayerHurt(ActorObj& player, ActorObj& attacker) {
    // The dialog, the new target and the event below can each remove one of the two, so both are
    // checked again before each later use.
    engine::Ref<ActorObj> hurt = &player, other = &attacker;
    if (attacker.mActorType == AT_REMOTE_PLAYER) {
        PlayerData& data = PlayerData::Instance();
        double now = RealTime();
        // A time of 0 means that no note was shown yet. With the last one at 100, an attack at 130
        // brings none, and one at 160 does.
        bool reminded = data.LastNoteSwitchPKTime > 0 && now - data.LastNoteSwitchPKTime < reminderInterval;
        if (data.CurPKMode == PKMode::PK_MODE_PEACE && !reminded) {
            engine::RunAndLogFailure("a note",
                                     [] { CoreEntry::gMainPanelMgr()->ShowDialog("TipSwitchPKNote", true, 0); });
            // Set even if the dialog failed, so a failing one is not tried again at each hit.
            data.LastNoteSwitchPKTime = static_cast<float>(now);
        }
        // A target the player already has stays selected; the attacker only fills an empty place.
        if (hurt && other && !hurt->m_SelectTargetObject) hurt->SelectTarget(other.Get());
        auto eventParameter = EventParameter::Get();
        eventParameter->objParameter = engine::ToValue(other.Get());
        CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_PK_HURT, eventParameter);
    }
    if (hurt && other) StrikeBackIfIdle(*other);
}

void SkillMgr::StrikeBackIfIdle(ActorObj& attacker) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    auto fights = CoreEntry::gAutoAIMgr();
    // Automatic fighting, a running task or automatic walking already steers the player, and a
    // counter-attack would interfere.
    if (!player || fights->AutoFight() || TaskMgr::RunTaskType() != 0 || player->AutoPathFind()) return;
    // No attack on somebody whom the player may not attack, as in peace mode.
    float reach = std::numeric_limits<float>::max();
    // The list holds the attacker alone, so this asks whether he qualifies rather than who is
    // nearest. With the greatest float as reach, distance doesn't rule him out.
    if (!player->GetNearestActor({&attacker}, reach)) return;
    double idle = RealTime() - fights->LastOPTime();
    const auto& options = fights->Config();
    // With a gap of 5 seconds, a player whose last input was 3 seconds ago keeps control, and
    // after 8 seconds the counter-attack starts.
    if (options->AutoStrikeBack() && idle > options->StrikeBackGapWithIdle()) fights->StartStrikingBack();
}

void SkillMgr::OnBuffDamage(const engine::Ptr<DamageParam>& damageParam, float, float, float, int32_t) {
    // No attacker is required, unlike in OnSkillDamage, so a buff goes on hurting after the one
    // who caused it has gone. The arguments after the record are ignored.
    if (!damageParam || !damageParam->behitActor || damageParam->behitActor->IsDeath()) return;
    auto hit = m_hitPool.GetUnusedOrAdd();
    hit->displayType = DDT_BUFF;
    hit->damgageInfo = damageParam;
    if (m_bMiaoGuai && damageParam->attackActor && damageParam->attackActor->IsMainPlayer())
        hit->hp += testerBonusDamage;
    damageParam->behitActor->Hits().ApplyHit(hit);
}

bool SkillMgr::IsSkillDamageRange(int32_t effectID, engine::Transform* srcTransform, engine::Transform* dstTransform,
                                  float dstRadius) const {
    ConfigRow effect = EffectRow(effectID);
    if (!effect || !srcTransform || !dstTransform) return false;
    auto tool = CoreEntry::gBaseTool();
    Vec3 from = srcTransform->Position(), to = dstTransform->Position();
    float distance = effect->Get<float>("distance"), angle = effect->Get<float>("angle");
    switch (effect->Get<int32_t>("range")) {
        // All three are circles around the source transform. The caller decides whether that is
        // the caster or the target.
        case SingleTarget:
        case AroundTarget:
        case AroundCaster:
            return tool->IsPointInCircleXZ(from, to, distance, dstRadius);
        case Fan:
            return tool->PointInFunXZ(from, srcTransform->Angles(), angle, distance, to, dstRadius);
        case RectangleArea:
            // This test takes no radius, so the target counts as a point: if its middle lies
            // outside the rectangle, it isn't in range even if its body reaches in.
            return tool->IsPointInRectangleXZ(from, srcTransform->Angles(), angle, distance, to);
        default:
            return false;
    }
}

// --- Rows that belong to a skill

ConfigRow SkillMgr::GetSkillActon(int32_t nSkillID) {
    ConfigRow skill = SkillRow(nSkillID);
    // The column holds text. If it is empty or no number, the result is 0, which like a negative
    // number means that the skill has no action.
    int32_t action = skill ? engine::ParseOr<int32_t>(skill->Get<std::string>("skill_action"), 0) : 0;
    return action > 0 ? ConfigManager::Instance().Skill().GetSkillActionConfig(action) : ConfigRow();
}

ConfigRow SkillMgr::GetSkillEffect(int32_t nSkillID, int32_t nIndex) {
    ConfigRow skill = SkillRow(nSkillID);
    int32_t kind = Column<int32_t>(skill, "e_type_1");
    // Only these two kinds of skill have effect rows here. The index counts from 1, so 2 reads the
    // column "effect_2", and 0 or 4 gives an empty row.
    if ((kind != AreaEffect && kind != MoveEffect) || nIndex < 1 || nIndex > 3) return {};
    return EffectRow(skill->Get<int32_t>("effect_" + std::to_string(nIndex)));
}

// --- The mark

engine::SceneObject* SkillMgr::GetSelectTag(bool isEnemy) {
    int32_t type = isEnemy ? 1 : 2;
    // The mark is reused while the same kind is asked for. A change from enemy to friend destroys
    // it and loads the other, so there is never more than one.
    if (m_beSelectTagObj && m_selectType == type) return m_beSelectTagObj.Get();
    engine::Runtime::Current().Destroy(m_beSelectTagObj);
    // If the template can't be loaded, the member stays null and the next call tries again.
    m_beSelectTagObj = CoreEntry::gResLoader()->ClonePre(isEnemy ? "Effect/common/fx_select" : friendRing);
    m_selectType = type;
    return m_beSelectTagObj.Get();
}

// Kept apart from the selection mark although both can use the same template, so the two can be
// visible at the same time.
engine::SceneObject* SkillMgr::GetNpcRing() {
    if (!m_beSelectTagFriend) m_beSelectTagFriend = CoreEntry::gResLoader()->ClonePre(friendRing);
    return m_beSelectTagFriend.Get();
}

void SkillMgr::HideSelectTag() {
    if (!m_beSelectTagObj) return;
    // Taken off the character first, so that the hidden mark doesn't perish with him and can be
    // used again.
    m_beSelectTagObj->GetTransform().SetParent(nullptr);
    m_beSelectTagObj->SetActive(false);
}

void SkillMgr::DetachSelectTags(const engine::SceneObject& body) {
    for (const auto& mark : {m_beSelectTagObj, m_beSelectTagFriend}) {
        // Only marks that hang directly on this body are taken off; one that has moved to another
        // character stays visible there.
        if (!mark || mark->GetTransform().Parent() != &body.GetTransform()) continue;
        mark->GetTransform().SetParent(nullptr);
        mark->SetActive(false);
    }
}

}  // namespace QEND
