// A character in the world: a player, a monster, somebody to talk to, a pet. Whoever wants something of it asks here:
// that it walks, casts, is hit, puts something on. What it keeps stands in ActorFields.def, but for that of its parts.
//
// It is always in one state (IActorState), an agent walks it, and it wears models that come one by one. The body is out
// of a pool: `Init` begins a stay in the world, `RecycleObj` ends it, and nothing goes over to the next one.
#pragma once

#include "actor/BaseAttr.h"
#include "actor/Entity.h"
#include "config/ConfigTables.h"

namespace engine {
class AudioSource;
class BehaviorAgent;
class ClipPlayer;
class LineRenderer;
}  // namespace engine

namespace QEND {

class ActorBuffs;
class ActorCasts;
class ActorCooldowns;
class ActorHealth;
class ActorHits;
class ActorHolds;
class ActorOutfit;
class ActorThrows;
class AnimationMgr;
class AttackState;
class BehitState;
class EventMgr;
class EventParameter;
class GameDBMgr;
class IActorState;
class IMove;
class IMoveAgent;
class MaterialSetting;
struct MsgData_sClientAttr;
struct MsgData_sSceneObjHoneYanLevel;
struct StateParameter;
enum ACTOR_STATE : int32_t;
enum GameEvent : int32_t;

// In which of ActorMgr's lists a character stands.
enum class ActorList : uint8_t { None, Players, Monsters, NPCs, Pets };

class ActorObj : public Entity {
public:
    // Somebody whom a skill has called.
    struct SummonData {
        static void Describe(engine::Type<SummonData>& type);

        int32_t SummonID = 0;
        int32_t entityid = 0;
        float lifeTime = 0;  // seconds; the greatest float: for good
        double startTime = 0;
        bool deadthToKill = false;
    };
    struct ShareCDData;  // how long a group of skills cools down

    static void Describe(engine::Type<ActorObj>& type);
    ActorObj();
    ~ActorObj() override;

    // Whose part this is, a collider for example; none when it is nobody's.
    static ActorObj* Of(const engine::Component& part);

#define ACTOR_FIELD(life, name, start, ...) __VA_ARGS__ name;
#include "actor/ActorFields.def"

    engine::Ptr<BaseAttr> mBaseAttr;  // from the first Init on

    // --- Its parts. Each has a header of its own; scripts call what they do on the character.

    ActorBuffs& Buffs() const { return *m_buffs; }
    ActorCasts& Casts() const { return *m_casts; }
    ActorCooldowns& Cooldowns() const { return *m_cooldowns; }
    ActorHits& Hits() const { return *m_hits; }
    ActorHolds& Holds() const { return *m_holds; }
    ActorOutfit& Outfit() const { return *m_outfit; }
    ActorThrows& Throws() const { return *m_throws; }
    AnimationMgr& Clips() const { return *m_AnimationMgr; }

    // --- Its stay in the world

    void OnCreated() override;
    void OnDestroyed() override;
    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void OnFrame() override;
    void RecycleObj() override;
    virtual ActorList ListedAs() const { return ActorList::None; }
    bool IsMainPlayer() const { return mActorType == AT_LOCAL_PLAYER; }
    // Whether its model has an upper and a lower part that turn on their own.
    virtual bool IsSplit() const { return false; }

    // Out of the world for a while, and back.
    void DisableInWorld();
    void EnableInWorld();
    // Back to the pool: at once, or after a second without a body.
    void SetToRecycle();
    void SetToRecycleDelay();
    void BeginRecycleSelf();
    void EndRecycleSelf();

    using Entity::Recover;
    // Alive again, with all its health. The main player may start from where players appear.
    void Recover(bool needResetPos);
    void ForceToRevive() override;
    void ForceToRebirth() override;

    // What the server says of its figures.
    virtual void UpdateAttr(const std::vector<engine::Ptr<MsgData_sClientAttr>>& attrs);
    virtual void UpdatePetAttr(const MsgData_sSceneObjHoneYanLevel& attrs) { (void)attrs; }
    virtual void OnUpdateOtherAttr(int8_t type, double value) { (void)type, (void)value; }
    int64_t curHp() const { return mBaseAttr ? mBaseAttr->CurHP() : 0; }
    void SetcurHp(int64_t value);
    int64_t maxHp() const { return mBaseAttr ? mBaseAttr->MaxHP() : 0; }
    void SetmaxHp(int64_t value);

    // Calls a method once, so long from now, whatever was asked of it before.
    void Reschedule(std::string_view method, double delay);

    void RegisterEvent();
    void UnRegisterEvent();
    engine::Ref<EventMgr> gEventMgr() const;
    engine::Ref<GameDBMgr> gameDBMgr() const;
    ActorObj* mActorBase() { return this; }
    virtual void EventFunction(GameEvent ge, EventParameter* parameter);
    // Its shadow is drawn as the picture setting wants it now.
    void OnChangeGrphicQuality(GameEvent ge, EventParameter* parameter);

    // --- What it does

    ACTOR_STATE curActorState() const;
    int32_t GetCurStateToNumber() const { return curActorState(); }
    engine::Ref<IActorState> mActorState() const { return m_IActorState; }
    // Each state is a component of the body; none for a state that there is not.
    IActorState* GetActorState(int32_t state) const;
    // False when the present state or a limit does not allow it.
    bool RequestChangeState(const StateParameter& param);
    bool ChangeState(ACTOR_STATE state);
    bool Stand();
    bool Run();
    bool FallDead();
    // Only when it is in another one.
    void RequestChangeState(ACTOR_STATE stateID);
    // Whatever it does now. Nothing happens for a state that there is not.
    void EnterState(const StateParameter& param);
    // It is found dead: nobody sees it die of anything.
    void LieDead();
    virtual void OnExitState(ACTOR_STATE state) { (void)state; }
    bool CanChangeState(const StateParameter& stateParm) const;
    // Whether the limits that lie on it allow this.
    bool TestCanDo(const StateParameter& param) const;
    bool TestCanDo(int32_t skillID) const;
    bool MayRun() const;  // nothing roots it
    bool IsNonControl() const;
    bool IsStanding() const;
    bool IsRunning() const;
    bool IsRunningToAttack() const;
    bool IsAttacking() const;
    bool IsDeath() const;
    bool IsHitDownState() const;
    bool CanChangeAttack() const;
    // In a part of its attack that nothing breaks off.
    bool IsInEndure() const;
    bool bHitTurn() const { return m_iHitTurn == 0; }  // it turns to who hits it
    virtual float GetDeathDuration() const { return 0; }

    // --- Where it goes

    // By a way around what stands there; false when there is none. Without `bChangeState` it does not begin to run:
    // what it does now takes it there.
    virtual bool MoveToPos(const engine::Vec3& pos, bool bChangeState);
    // Along a unit vector on the ground. Again each frame: it goes on for a moment only.
    virtual void MoveToDir(const engine::Vec3& dir);
    // While it aims, it turns there instead; false when it does not aim.
    bool ProcessMoveDirWhenCannotMove(const engine::Vec3& dir);
    virtual void StopMove(bool isSendEvent);
    // No script leads him any more: he steers, fights or falls, or it lets him go.
    virtual void EndLead() {}
    bool CanMove() const;
    virtual bool CanArrived(const engine::Vec3& pos) const;
    // The points that it still goes through, the destination last.
    virtual std::vector<engine::Vec3> GetRestPathPos() const;
    void SetServerPosition(const engine::Vec2& pos);
    // The server hears where the main player is, and where he goes from there.
    void TellPlace();
    // Units a second.
    virtual float GetSpeed() const { return mBaseAttr ? mBaseAttr->Speed() : 4; }
    virtual void SetMoveSpeed(float fSpeed);
    // Only the part that turns, if it has one. Not while it is stunned, dead or in the middle of a blow.
    void FaceTo(const engine::Vec3& facePos);
    void TurnAround(float angle);
    void TurnAround(const engine::Vec3& dir);
    // It is being led along a path. Everybody hears when that is told of the main player.
    bool AutoPathFind() const { return m_AutoPathFind; }
    void SetAutoPathFind(bool value);
    // Mounts by itself when the way is long; after the fight if there is one.
    void ReqRideHorse();

    // Each lock of the stick has to be released. That of a normal attack ends by itself after a second.
    void ReqirueCanNotBeControlledByInput();
    void ReleaseCanNotBeControlledByInput();
    void ReqirueCanNotBeControlledByInputFromNormalAttack();
    void ReleaseCanNotBeControlledByInputFromNormalAttack();

    // It stands still in the middle of what it does; its buffs wait.
    void SetBehaviorPause(bool bPause);
    float GetBehaviorDeltaTime() const;
    int32_t GetBehaviorDeltaFrames() const { return m_bPaused ? 0 : 1; }

    // --- Its clips and sounds

    // With a short fade, or at once; the mount or the wings move along. Standing does not break off an attack or a clip
    // that makes it look alive.
    virtual void PlayAction(const std::string& strAction, bool isCrossFade, const engine::Value& voiceDesc = {});
    virtual void StopAction(const std::string& strAction);
    virtual void StopAll();
    virtual bool IsPlayingAction(const std::string& strAction) const;
    virtual float GetActionLength(const std::string& strAction) const;
    virtual void SetActionSpeed(const std::string& strAction, float speed);
    virtual void SetSkillActionSpeed(const std::string& strAction, float speed, const ConfigRow& skillDesc);
    virtual void SetActionTime(const std::string& strAction, float timeValue);
    virtual bool IsHadAction(const std::string& strAction) const;
    virtual bool IsHadAction(const std::string& strAction, engine::ClipPlayer* anim) const;
    float GetLeftActionTime(const std::string& strAction) const;
    float GetCurActionTime(const std::string& strAction) const;
    const std::string& GetCurPlayAction() const;
    // The clip that a column of its model's row names.
    std::string ModelClip(const char* column, const char* otherwise = "") const;

    void PlaySound(const std::string& strClip);
    void PlaySound2(const std::string& strClip);  // of its body
    bool IsPlayingSound() const;

    // --- Whom it may fight

    // Whether it is an enemy.
    bool IsAimActorType(const ActorObj& target) const;
    // Type 2 is for skills that aim at friends.
    bool IsSkillAim(int8_t AimType, const ActorObj& target) const;
    bool IsSameCamp() const;
    virtual bool IsCanAttack(ActorObj* obj) const { return (void)obj, true; }
    virtual void SetTarget(ActorObj* obj) { m_SelectTargetObject = obj; }
    virtual void SelectTarget(ActorObj* selObject) { (void)selObject; }
    virtual ActorObj* AutoSelTarget(float fSelectDist) { return (void)fSelectDist, nullptr; }
    virtual void OnSelectTarget(ActorObj* oldobj, ActorObj* newobj) { (void)oldobj, (void)newobj; }
    ActorObj* GetSelTarget() override { return GetAttackObj(); }
    int32_t GetSelTargetID() const { return m_SelectTargetObject ? m_SelectTargetObject->EntityID : 0; }
    // Its opponent in the arena, else its target.
    ActorObj* GetAttackObj(bool bChangeTarget = false) const;
    // No skill has a selector.
    ActorObj* GetTargetFromSelector(const ConfigRow&, const engine::Value&) const { return nullptr; }
    // The mark under somebody whom one talks to.
    void SelectNpc(ActorObj* npc, bool bSet);

    // --- Whether others see it

    // The main player sees himself half transparent, unless `bAlwayHide`.
    void OnStealthState(bool bStealth, bool bAlwayHide);
    bool IsInStealthState(const ActorObj* target) const;
    bool IsSeen() const { return Visiable && (!m_bStealthState || IsMainPlayer()); }

    // --- What stands above its head

    void ChangeHeroTitle(int32_t id);
    void ChangeFaction(int32_t iCamp);
    virtual void ChangePKStatus(int32_t value) { (void)value; }
    void SetFlyText(const std::string& text, int32_t isGood);

    // --- How it looks

    void SetBrightenShader();
    void CancelBrightenShader();
    static engine::Ptr<engine::Material> BehitBrightenMaterial();  // all who are hit share it
    void SetBrightenColor();
    void CancleBrightenColor();
    // False when there is no such shader.
    bool ChangeShader(const std::string& shaderPath);
    void AddShader(const std::string& shaderPath);
    bool RemoveShader(const std::string& shaderPath);
    void RemoveShader();
    void HideEffect();
    void ShowEffect();
    void HideBody();
    void ShowBody();
    void DisableAttachingEffect() { HideBlobShadow(); }
    void EnableAttachingEffect() { ShowBlobShadow(); }
    // Which layers a model is drawn on, so that the right ones cast shadows.
    void SetShadow(engine::SceneObject* go, int32_t modelID, float cameraSize = 7.8f);
    void SetOtherPlayerLayer(engine::SceneObject* go);
    void SetStatueObjLayer();

    // --- Its parts by name. None when there is no such part.

    engine::SceneObject* GetOwnObject() const { return &Owner(); }
    engine::Transform* GetChildTransform(const std::string& transformName) const;
    engine::Transform* GetAttachAnimHangPoint(const std::string& strHangPoint);
    // The transform itself first.
    static engine::Transform* RecursiveFindChild(engine::Transform* t, const std::string& name);
    // Of the first child that has one.
    static engine::SkinnedMeshRenderer* GetSkinnedMeshRenderer(engine::Transform* transform);
    static MaterialSetting* GetMateialSetting(engine::Transform* transform);
    // A part of another model moves with the bones below `root`.
    static void SetBones(engine::SceneObject* goBodyPart, engine::SceneObject* goAvatarPart, engine::SceneObject* root);
    static void MeterialSet(engine::Transform* self, engine::Transform* to);

protected:
    // Its model's type, unless its own row knows better.
    virtual ActorType TypeBy(ActorType model) const { return model; }
    // With its shadow and all that goes with it.
    virtual void ShowWhole(bool shown);
    // After an order that leads nowhere, and in a new map.
    void StandUnlessMoving();

#define ACTOR_OWN(life, name, start, ...) __VA_ARGS__ name;
#include "actor/ActorFields.def"

private:
    static void DescribeStates(engine::Type<ActorObj>& type);
    static void DescribeMoves(engine::Type<ActorObj>& type);
    static void DescribeClips(engine::Type<ActorObj>& type);
    static void DescribeTargets(engine::Type<ActorObj>& type);
    static void DescribeLooks(engine::Type<ActorObj>& type);

    // What scripts ask and no character does: the same for all.
    void OnPostInit() {}
    void StopSound() {}
    void OnAttachAnimation(int32_t, const std::string&, bool) {}
    void SetIsGod(bool) {}
    bool IsNever() const { return false; }
    bool IsInFly() const { return true; }

    // --- Helpers of each job

    // What a part answers scripts (ActorPart.h).
    template <auto part>
    friend class ActorPart;
    template <auto member, auto part, class R, class... A>
    R OfPart(A... arguments);

    // Nothing of this one stays with the body.
    void Leave();
    void RestoreLooks();

    void PlaySound(const engine::Ref<engine::AudioSource>& source, const std::string& strClip);

    const std::unique_ptr<ActorBuffs> m_buffs;
    const std::unique_ptr<ActorCasts> m_casts;
    const std::unique_ptr<ActorCooldowns> m_cooldowns;
    const std::unique_ptr<ActorHits> m_hits;
    const std::unique_ptr<ActorHolds> m_holds;
    const std::unique_ptr<ActorOutfit> m_outfit;
    const std::unique_ptr<ActorThrows> m_throws;
    engine::Ptr<AnimationMgr> m_AnimationMgr;
    // What the body's template says: its fields, and the materials of its parts.
    std::vector<std::pair<const engine::Member*, engine::Value>> m_template;
    std::vector<std::vector<engine::Ptr<engine::Material>>> m_materials;  // as in m_skinnedMeshRenderer
};

}  // namespace QEND
