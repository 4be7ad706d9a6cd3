/*
 * Carries a character through its stays in a body that is used again and again. OnCreated readies
 * the body and records the values to go back to, Init begins a stay, OnFrame drives it, and
 * RecycleObj ends it and cleans the body for the next. Init and RecycleObj both go through
 * ResetForReuse, which relies on what OnCreated recorded. The plain fields are listed in
 * ActorFields.def, which is expanded with different macros to register, start and reset them.
 * Buffs, casts, hits and the like live in helper objects that the character owns and resets along
 * with itself.
 */
#include "actor/ActorObj.h"

#include "actor/ActorBuffs.h"
#include "actor/ActorCasts.h"
#include "actor/ActorCooldowns.h"
#include "actor/ActorEventDispatcher.h"
#include "actor/ActorForcedMotion.h"
#include "actor/ActorHealth.h"
#include "actor/ActorHits.h"
#include "actor/ActorHolds.h"
#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "combat/Buff.h"
#include "combat/SkillBase.h"
#include "combat/SummonCell.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/GameDBMgr.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/audio/AudioSource.h"
#include "engine/behavior/BehaviorAgent.h"
#include "engine/navigation/NavigationObstacle.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "fx/BlobShadow.h"
#include "fx/SceneEfxPool.h"
#include "hud/HeadTypeLogo.h"
#include "motion/AnimationCurveBase.h"
#include "motion/AnimationMgr.h"
#include "motion/AttackState.h"
#include "motion/BehitState.h"
#include "motion/ControlParams.h"
#include "motion/IMove.h"
#include "motion/IMoveAgent.h"
#include "motion/RunToAttackState.h"
#include "net/msg/Growth.h"
#include "net/msg/Player.h"
#include "res/GameObjPoolMgr.h"

namespace QEND {
namespace {

template <class T>
std::vector<engine::Ref<T>> FindParts(const engine::SceneObject& body) {
    auto found = body.FindAllBelow<T>();
    return {found.begin(), found.end()};
}

// The blend between flat and spatial sound is left to OnCreated, which sets it on sources it finds
// as well.
engine::AudioSource* AddSoundSource(engine::SceneObject& body) {
    auto* source = body.AddComponent<engine::AudioSource>();
    source->playOnStart = false;
    source->leastDistance = 2.1f;
    source->greatestDistance = 50;
    return source;
}

// Subtracts `step` from the time that is left. Returns true in the call in which it runs out.
bool CountDown(float& left, float step) {
    // With 0.05 left and steps of 0.033, the first call leaves 0.017 and returns false, the second
    // returns true and leaves 0, and later ones stop at this line.
    if (left <= 0) return false;
    left -= step;
    if (left > 0) return false;
    left = 0;
    return true;
}

}  // namespace

void ActorObj::SummonData::Describe(engine::Type<SummonData>& type) {
    type.Constructor<>()
        .ScriptOnlyFields<&SummonData::SummonID, &SummonData::entityid, &SummonData::lifeTime, &SummonData::startTime,
                          &SummonData::deadthToKill>();
}

void ActorObj::Describe(engine::Type<ActorObj>& type) {
    using Self = ActorObj;
    type.Base<Entity>();
// The life given in the list picks the kind of registration: TEMPLATE entries go through Field,
// STAY and BODY entries through ScriptOnlyField.
#define ACTOR_STAY ScriptOnlyField
#define ACTOR_BODY ScriptOnlyField
#define ACTOR_TEMPLATE Field
#define ACTOR_FIELD(life, name, ...) type.ACTOR_##life(#name, &Self::name);
#include "actor/ActorFields.def"
#undef ACTOR_STAY
#undef ACTOR_BODY
#undef ACTOR_TEMPLATE
    // Other names for the same fields, for scripts.
    type.ScriptOnlyField("TeamType", &Self::m_TeamType)
        .ScriptOnlyField("NavIndex", &Self::m_nNavIndex)
        .ScriptOnlyField("behitState", &Self::m_BehitState)
        .ScriptOnlyField("NormaAttackNum", &Self::normaAttackNum)
        .ScriptOnlyField("InInFight", &Self::m_IsInFight);
    type.ScriptOnlyFields<&Self::mBaseAttr>()
        .Property("m_gameDBMgr", &Self::gameDBMgr)
        .Properties<&Self::gEventMgr, &Self::mActorBase>()
        .Property<&Self::curHp, &Self::SetcurHp>()
        .Property<&Self::maxHp, &Self::SetmaxHp>()
        .Properties<&Self::bHitTurn>()
        .Methods<&Self::OnPostInit, &Self::IsMainPlayer>()
        .Method("IsLocalPlayer", &Self::IsMainPlayer)
        .Methods<&Self::GetOwnObject>()
        .Method("OnDestroy", &Self::OnDestroyed)
        .Methods<&Self::RegisterEvent, &Self::UnRegisterEvent>()
        .Method("RemoveEvent", &Self::UnRegisterEvent)
        .Methods<&Self::EventFunction, &Self::OnChangeGrphicQuality, &Self::UpdateAttr, &Self::UpdatePetAttr,
                 &Self::OnUpdateOtherAttr>()
        .Method("Recover", static_cast<void (ActorObj::*)(bool)>(&Self::Recover))
        .Method("Recover", static_cast<void (ActorObj::*)()>(&Self::Recover))
        .Methods<&Self::DisableInWorld, &Self::EnableInWorld, &Self::SetToRecycle, &Self::SetToRecycleDelay,
                 &Self::BeginRecycleSelf, &Self::EndRecycleSelf>();
    // The helpers describe themselves on the type of the character, not on types of their own.
    DescribeStates(type);
    DescribeMoves(type);
    DescribeClips(type);
    DescribeTargets(type);
    DescribeLooks(type);
    ActorBuffs::Describe(type);
    ActorCasts::Describe(type);
    ActorCooldowns::Describe(type);
    ActorHits::Describe(type);
    ActorHolds::Describe(type);
    ActorOutfit::Describe(type);
    ActorForcedMotion::Describe(type);
}

// The helpers get a reference to a character whose listed fields have no start values yet; those
// follow in the body. Their constructors must not read these fields.
ActorObj::ActorObj()
    : m_buffs(std::make_unique<ActorBuffs>(*this)),
      m_casts(std::make_unique<ActorCasts>(*this)),
      m_cooldowns(std::make_unique<ActorCooldowns>()),
      m_hits(std::make_unique<ActorHits>(*this)),
      m_holds(std::make_unique<ActorHolds>(*this)),
      m_outfit(std::make_unique<ActorOutfit>(*this)),
      m_forcedMotion(std::make_unique<ActorForcedMotion>(*this)),
      m_AnimationMgr(engine::New<AnimationMgr>()) {
// Here the life does not matter: each listed field gets its start value, while ResetForReuse
// repeats this for STAY entries alone.
#define ACTOR_FIELD(life, name, start, ...) name = start;
#define ACTOR_OWN(life, name, start, ...) name = start;
#include "actor/ActorFields.def"
}
// Stands here because the unique_ptr members need the complete helper types to delete them.
ActorObj::~ActorObj() = default;

// Tries the root of the hierarchy first, then the object of the component itself, for a body that
// hangs below something else. Null if neither has a character.
ActorObj* ActorObj::FindByBodyPart(const engine::Component& component) {
    auto* actor = component.Owner().Root().GetComponent<ActorObj>();
    return actor ? actor : component.GetComponent<ActorObj>();
}

engine::Ref<GameDBMgr> ActorObj::gameDBMgr() const { return CoreEntry::gGameDBMgr(); }
engine::Ref<EventMgr> ActorObj::gEventMgr() const { return CoreEntry::gEventMgr(); }

// --- The body

void ActorObj::OnCreated() {
    engine::SceneObject& body = Owner();
    // Both sources may remain from the character that had the body before.
    auto sources = body.GetComponents<engine::AudioSource>();
    // The list was taken before anything is added. With no source in it two are added, with one it
    // becomes AudioSource1 and the other is added, and with two both are used again, unless E_top
    // brings its own.
    AudioSource1 = sources.empty() ? AddSoundSource(body) : sources[0];
    engine::Transform* top = GetChildTransform("E_top");
    AudioSourceBody = top ? top->GetComponent<engine::AudioSource>() : nullptr;
    if (!AudioSourceBody) AudioSourceBody = sources.size() > 1 ? sources[1] : AddSoundSource(body);
    AudioSource1->spatialBlend = AudioSourceBody->spatialBlend = 1;
    // ResetForReuse puts these volumes back, by the same index: 0 for AudioSource1, 1 for
    // AudioSourceBody.
    m_volumes = {AudioSource1->volume, AudioSourceBody->volume};

    m_AttackState = body.GetOrAddComponent<AttackState>();
    m_BehitState = body.GetOrAddComponent<BehitState>();
    m_BehitState->m_actor = this;  // it may be thrown back before the first blow
    ForcedMotion().AddMotionComponents();
    ChestSocket = GetChildTransform("E_Spine");
    CenterSocket = CommonTools::DeepFindChild(GetTransform(), "Bip001");
    // Walks from the actual type up to Entity, without Entity itself, so members of derived types
    // are recorded too. ResetForReuse writes these values back for each new stay.
    for (const engine::TypeInfo* type = &GetType(); type != &engine::TypeOf<Entity>(); type = type->Base()) {
        for (const auto& member : type->Members()) {
            if (member->isSettableInContent)
                m_templateValues.emplace_back(member.get(), member->Read(static_cast<engine::Object*>(this)));
        }
    }
}

// Takes the character out of the places that would go on referring to it: the dispatcher, the list
// of actors, the health bar and the logos above heads.
void ActorObj::OnDestroyed() {
    UnRegisterEvent();
    if (auto actors = CoreEntry::gActorMgr()) actors->Unlist(*this);
    if (Health) Health->OnRemoveHPBar(true);
    if (HeadTypeLogo* logos = HeadTypeLogo::Instance()) logos->OnModelRemoveUpdate(this);
}

// --- The stay

void ActorObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    // No event may reach the character while it is half set up; it registers again near the end.
    UnRegisterEvent();
    // Comes before anything is filled in, since it would wipe the new values.
    ResetForReuse();
    m_skinnedMeshRenderer = FindParts<engine::SkinnedMeshRenderer>(Owner());
    m_materials.clear();
    // One entry for each renderer, in the same order as m_skinnedMeshRenderer.
    for (const auto& part : m_skinnedMeshRenderer) m_materials.push_back(part->SharedMaterials());
    ModelConfig = ConfigManager::Instance().Common().GetModelConfig(resID);
    if (ModelConfig) {
        enterAction = ModelConfig->Get<std::string>("san_born");
        mActorType = ResolveType(static_cast<ActorType>(ModelConfig->Get<int32_t>("type")));
        // The table holds the size in ten-thousandths: 15000 gives a scale of 1.5. Without a row
        // in the table the scale stays as it is.
        float size = ModelConfig->Get<float>("size") / 10000;
        GetTransform().SetLocalScale({size, size, size});
        Casts().SetOneAttackStepIfUnset();
    }
    // If the character is listed already, it has to be found by its new ids.
    const bool wasListed = CoreEntry::gActorMgr()->Unlist(*this);
    // Entity::Init takes the width of the shadow from the body, so the body has its size before.
    Entity::Init(resID, configID, serverID, strEnterAction, isNpc);
    // Goes back on the list only if it was there; otherwise adding it is left to others.
    if (wasListed) CoreEntry::gActorMgr()->AddActorObj(this);
    mSpeedScale = 1;
    // RecycleObj drops the attributes, so a body from the pool gets a fresh set here.
    if (!mBaseAttr) mBaseAttr = engine::New<BaseAttr>();
    m_bUseBehitColor = !m_skinnedMeshRenderer.empty() && mActorType != AT_BROKED && Owner().Tag() != "broked";
    IsUpperAndBasePart = HasTwoPartBody();
    if (IsUpperAndBasePart) {
        UpperPart = GetChildTransform("upper");
        BasePart = GetChildTransform("base");
    }
    // Plays clips on two parts only if the upper one has clips of its own.
    m_AnimationMgr->IsUpperAndBasePart = UpperPart && UpperPart->GetComponent<engine::ClipPlayer>();
    // The parts are handed over before the manager's Init, along with the answer whether both
    // play.
    m_AnimationMgr->UpperPart = UpperPart;
    m_AnimationMgr->BasePart = BasePart;
    m_AnimationMgr->Init(this);
    ForcedMotion().InitForSpawn();
    for (auto* obstacle : Owner().FindAllBelow<engine::NavigationObstacle>()) obstacle->SetEnabled(true);

    Health = engine::New<ActorHealth>(this);
    // From here on EventFunction may be called, so the ids, the attributes and the helpers have to
    // be ready.
    RegisterEvent();
    Stand();
    CoreEntry::gEventMgr()->TriggerEvent(GE_ACTOR_CAN_BEHIT, EventParameter::Get(EntityID));
    if (HeadTypeLogo* logos = HeadTypeLogo::Instance()) logos->OnModelEventUpdate(this);
}

// Undoes what the last stay left on the body, then sets the fields back. The order matters: the
// bar, the parts and the looks are taken down through fields that the second half overwrites.
void ActorObj::ResetForReuse() {
    // A call still pending from the last stay would otherwise strike the next character in this
    // body.
    CancelAllScheduled();
    Buffs().Clear();
    if (Health) Health->OnRemoveHPBar(true);
    if (HeadTypeLogo* logos = HeadTypeLogo::Instance()) logos->OnModelRemoveUpdate(this);
    Outfit().RemoveAllParts();
    RestoreLooks();
    const std::array sources{AudioSource1, AudioSourceBody};
    for (size_t i = 0; i < sources.size(); ++i) {
        if (!sources[i]) continue;
        sources[i]->Stop();
        sources[i]->volume = m_volumes[i];
    }
    Casts().HideSkillScope(0);

// Only STAY fields are set here. BODY fields keep their values, since they belong to the body and
// not to the stay, and TEMPLATE fields get theirs from m_templateValues below.
#define ACTOR_STAY(name, start) name = start;
#define ACTOR_BODY(name, start)
#define ACTOR_TEMPLATE(name, start)
#define ACTOR_FIELD(life, name, start, ...) ACTOR_##life(name, start)
#define ACTOR_OWN(life, name, start, ...) ACTOR_##life(name, start)
#include "actor/ActorFields.def"
#undef ACTOR_STAY
#undef ACTOR_BODY
#undef ACTOR_TEMPLATE
    Buffs().Reset();
    Casts().Reset();
    Cooldowns() = {};
    Hits().Reset();
    Holds().Reset();
    ForcedMotion().EndAllMotion();
    // Comes last, so the recorded values win over whatever the resets before have written.
    for (const auto& [member, value] : m_templateValues) member->Write(static_cast<engine::Object*>(this), value);
}

// Keeps one pending call for each method, and the latest delay counts. HoldFor and LetGo use this
// to move the end of a hold both forwards and back.
void ActorObj::Reschedule(std::string_view method, double delay) {
    CancelScheduled(method);
    Schedule(method, delay);
}

// Ends the stay. Skills end first, while the character is still whole, and Entity::RecycleObj
// comes after everything else is off the body.
void ActorObj::RecycleObj() {
    // Skill objects and effects on this body would go into its pool with it, and show on its next user.
    for (auto* skill : Owner().FindAllBelow<SkillBase>()) skill->SkillEnd();
    UnRegisterEvent();
    ResetForReuse();
    if (auto effects = CoreEntry::gGameObjPoolMgr()) effects->RecycleInstancesBelow(Owner());
    // Recover, UpdateAttr and the setters of health test for this null and do nothing, so a late
    // message finds no figures to change.
    mBaseAttr = nullptr;
    // A body in the pool must not be found.
    if (auto actors = CoreEntry::gActorMgr()) actors->Unlist(*this);
    Entity::RecycleObj();
}

// For the dead everything here stands still, the countdowns included.
void ActorObj::OnFrame() {
    if (IsDeath()) return;
    float step = FrameTime();
    if (m_IActorState) m_IActorState->FrameUpdate();
    m_BehitState->FrameUpdate();
    ForcedMotion().CurveMotion->UpdateFrame();
    if (!Buffs().List.empty()) Buff::OnBuffUpdateAll(this);
    if (!m_skillSummonList.empty()) SummonCell::OnSummonUpdate(this);
    if (Health) Health->Update(step);

    // The countdown runs only during a fight, and the fight ends in the frame in which it runs
    // out.
    if (m_IsInFight && CountDown(m_OutFightCD, step)) {
        m_IsInFight = false;
        // The wish to mount again is cleared as it is read, so one fight leads to one request at
        // most.
        if (std::exchange(m_RideOnOutFight, false)) ReqRideHorse();
    }
    // Without wings the countdown waits and goes on once he has them.
    if (m_FlyCD > 0 && Outfit().HasWing() && CountDown(m_FlyCD, step)) {
        m_IsInFly = true;
        Outfit().MoveHealthBar();
        // m_IsInFly is already set, so asking for "run" again lets PlayAction swap the running
        // clip for the flying one.
        if (IsPlayingAction("run")) PlayAction("run", true);
    }
}

void ActorObj::DisableInWorld() {
    HideBlobShadow();
    CoreEntry::gActorMgr()->RemoveActor(this);
}

void ActorObj::EnableInWorld() {
    ShowBlobShadow();
    CoreEntry::gActorMgr()->AddActorObj(this);
}

void ActorObj::SetToRecycle() {
    DisableInWorld();
    // The next one with this body is nobody's target yet.
    auto player = CoreEntry::gActorMgr()->MainPlayer;
    // Has to happen while the selection still points at this character, before the body is reset.
    if (player && player->m_SelectTargetObject == this) player->SelectTarget(nullptr);
    RecycleObj();
}

// The shadow goes at once and the body with it, but the character leaves the list of actors a
// second later, in SetToRecycle.
void ActorObj::SetToRecycleDelay() {
    HideBlobShadow();
    BeginRecycleSelf();
}

void ActorObj::BeginRecycleSelf() {
    HideBody();
    // ResetForReuse cancels this call, so a body that is set up anew within the second is not
    // recycled by it.
    Schedule<&ActorObj::EndRecycleSelf>(1);
}

void ActorObj::EndRecycleSelf() {
    // The body has to be visible again before it goes into the pool, or its next user would start
    // out hidden.
    ShowBody();
    SetToRecycle();
}

// Brings the character back with full health. Without attributes, as after RecycleObj, it does
// nothing.
void ActorObj::Recover(bool needResetPos) {
    if (!mBaseAttr) return;
    // He may have been taken off the list in the meantime.
    CoreEntry::gActorMgr()->AddActorObj(this);
    SetcurHp(maxHp());
    Hits().RaiseDieEventAtZeroHealth();
    if (IsMainPlayer()) {
        // A map's file may have way points only.
        auto spawnPoint = CoreEntry::gGameDBMgr()->PlayerSpawnPoint();
        // A position of all zeros counts as no spawn point, and he comes back where he is.
        if (needResetPos && spawnPoint && spawnPoint->pos != engine::Vec3())
            SetPosition(CoreEntry::gGameDBMgr()->GetSpawnPlayerPos()[0]->pos);
        CoreEntry::gEventMgr()->TriggerEvent(GE_UPDATE_CAMERA_POSITION_IMMEDIATE);
        if (m_actorAI) m_actorAI->SetEnabled(false);
    }
    auto parameter = EventParameter::Get(-1);
    parameter->goParameter = &Owner();
    parameter->objParameter = engine::ToValue(this);
    CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_REBORN, parameter);
}

// Changes no figures; it just makes the bar show the present ones.
void ActorObj::ForceToRevive() {
    if (Health) Health->OnHPChange();
}

// Just what is seen of a rebirth, the clip and the effect. Health and position are left to
// Recover.
void ActorObj::ForceToRebirth() {
    PlayAction("rebirth", true);
    SceneEfxPool::Play("Effect/skill/buff/fx_buff_fuhuo", GetPosition(), 2);
}

// --- Its figures

void ActorObj::SetcurHp(int64_t value) {
    if (mBaseAttr) mBaseAttr->SetCurHP(value);
}
void ActorObj::SetmaxHp(int64_t value) {
    if (mBaseAttr) mBaseAttr->SetMaxHP(value);
}

// Applies a batch of attributes first and tells the others once afterwards, so the bar does not
// change for each single value.
void ActorObj::UpdateAttr(const std::vector<engine::Ptr<MsgData_sClientAttr>>& attrs) {
    if (!mBaseAttr) return;
    // Taken before the loop overwrites them; the comparisons at the end decide what to do with the
    // bar.
    const int32_t level = mBaseAttr->Level(), vip = mBaseAttr->VIPLevel(), lord = mBaseAttr->Lord;
    // The values that the bar shows. Somebody who dies meanwhile may come back with other attributes.
    auto readBarValues = [attr = mBaseAttr] {
        return std::tuple(attr->CurHP(), attr->MaxHP(), attr->BossShieldValue(), attr->BossShieldLeftTime());
    };
    const auto oldBarValues = readBarValues();
    for (const auto& attr : attrs) {
        if (!attr) continue;
        BasicAttrEnum type = BaseAttr::GetBasicAttrTypeFromStatType(attr->AttrType);
        // Types that BaseAttr does not know go to OnUpdateOtherAttr and are not dropped.
        if (type != BasicAttrEnum::Unkonw)
            mBaseAttr->SetBasicAttrValue(type, attr->AttrValue);
        else
            OnUpdateOtherAttr(attr->AttrType, attr->AttrValue);
    }
    // Compared with the value before the batch, so a message that leaves his health alone raises
    // nothing.
    if (curHp() != std::get<0>(oldBarValues)) Hits().RaiseDieEventAtZeroHealth();
    if (!Health) return;
    const bool newName = mBaseAttr->Level() != level || mBaseAttr->VIPLevel() != vip;
    const bool newRank = mBaseAttr->Lord != lord;
    // A new level or VIP level builds the bar anew, which makes a refresh needless. Level 10 to 11
    // with more health leads to OnCreateHPBar and MoveHealthBar, a change of health alone to
    // OnHPChange. A new rank builds the bar anew without moving it.
    if (!newName && readBarValues() != oldBarValues) Health->OnHPChange();
    if (newName || newRank) Health->OnCreateHPBar();
    if (newName) Outfit().MoveHealthBar();
}

// --- What it hears of

void ActorObj::RegisterEvent() { ActorEventDispatcher::Instance().Add(*this); }
void ActorObj::UnRegisterEvent() { ActorEventDispatcher::Instance().Remove(*this); }

// Needs neither the event nor its parameter, so EventFunction can pass on a null one.
void ActorObj::OnChangeGrphicQuality(GameEvent, EventParameter*) {
    if (m_blodShadow) m_blodShadow->ChangeShow(m_shadowType);
}

void ActorObj::EventFunction(GameEvent ge, EventParameter* parameter) {
    // Comes before the test for null, because this event may arrive without a parameter.
    if (ge == GE_CC_GameGraphicSetting) return OnChangeGrphicQuality(ge, parameter);
    if (!parameter) return;
    engine::Ref<engine::SceneObject> subject = parameter->goParameter;
    switch (ge) {
        case GE_ACTOR_MOVE_STOP:
        case GE_ACTOR_MOVE_END:
        case GE_PLAYER_MOVE_STOP:
        case GE_PLAYER_MOVE_END:
            // These events tell of whoever stopped; the others' are ignored.
            if (subject != &Owner()) break;
            // Having arrived, he goes on with the skill that he ran for. The test also makes the
            // cast to RunToAttackState valid.
            if (IsRunningToAttack())
                Casts().CastOrRunToTarget(static_cast<RunToAttackState*>(m_IActorState.Get())->m_curSkillID);
            else
                Stand();
            break;
        case GE_PLAYER_MOVE_BEGIN:
            // For monsters and mechanics a player's move makes the stored index out of date; -1
            // clears it.
            if (mActorType == AT_MONSTER || mActorType == AT_MECHANICS) m_nNavIndex = -1;
            break;
        case GE_MONSTER_DEATH:
        case GE_PLAYER_DEATH: {
            ActorObj* target = GetAttackObj();
            // A monster's death is matched by entity id, a player's by the body in goParameter.
            bool isTarget = ge == GE_MONSTER_DEATH ? target && target->EntityID == parameter->intParameter
                                                   : target && subject == &target->Owner();
            if (isTarget) m_nNavIndex = -1;
            bool isOwnDeath = parameter->intParameter == EntityID;
            // The opponent is matched by body, so an event without one leaves the duel as it is.
            if ((isOwnDeath || ge == GE_PLAYER_DEATH) && subject && Buffs().DuelOpponent == subject)
                Buffs().ForgetDuelOpponent();
            if (isOwnDeath) Casts().HideSkillScope(0);
            break;
        }
        default:
            break;
    }
}

}  // namespace QEND
