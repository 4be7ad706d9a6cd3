// A character in the world: a player, a monster, somebody to talk to, a pet. Whoever wants something of it asks here:
// that it walks, casts, is hit, puts something on. What it keeps stands in ActorFields.def, but for that of its parts.
//
// It is always in one state (IActorState), an agent walks it, and it wears models that come one by one. The body is out
// of a pool: `Init` begins a stay in the world, `RecycleObj` ends it, and nothing goes over to the next one.
#pragma once

#include "actor/BaseAttr.h"
#include "actor/Entity.h"
#include "config/ConfigTables.h"
#include "res/LoadedCallback.h"

namespace engine {
class AudioSource;
class BehaviorAgent;
class ClipPlayer;
class LineRenderer;
class RigidBody;
}  // namespace engine

namespace QEND {

class ActorBuffs;
class ActorCooldowns;
class ActorHealth;
class ActorHolds;
class AnimationCurveBase;
class AnimationMgr;
class AttackState;
class BehitState;
class EventMgr;
class EventParameter;
class GameDBMgr;
class GravityMotionBase;
class HitFlyMotionBase;
class IActorState;
class IMove;
class IMoveAgent;
class MaterialSetting;
struct CurveMoveParam;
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
        float lifeTime = 0;  // seconds; 0 or less: for good
        double startTime = 0;
        bool deadthToKill = false;
    };
    struct ShareCDData;  // how long a group of skills cools down

    static void Describe(engine::Type<ActorObj>& type);
    ActorObj();
    ~ActorObj() override;

#define ACTOR_FIELD(life, name, start, ...) __VA_ARGS__ name;
#include "actor/ActorFields.def"

    engine::Ptr<BaseAttr> mBaseAttr;  // from the first Init on

    // --- Its parts. Each has a header of its own; scripts call what they do on the character.

    ActorBuffs& Buffs() const { return *m_buffs; }
    ActorCooldowns& Cooldowns() const { return *m_cooldowns; }
    ActorHolds& Holds() const { return *m_holds; }

    // --- Its stay in the world

    void OnCreated() override;
    void OnDestroyed() override;
    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    // The kinds call it when they are through with theirs.
    void OnPostInit() {}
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
    // Everybody hears once that it has nothing left.
    void CheckLife();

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
    IActorState* GetActorState(ACTOR_STATE state) const;
    // False when the present state or a limit does not allow it.
    bool RequestChangeState(const StateParameter& param);
    bool ChangeState(ACTOR_STATE state);
    bool Stand();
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
    bool IsNonControl() const;
    bool IsStanding() const;
    bool IsRunning() const;
    bool IsAttacking() const;
    bool IsDeath() const;
    bool IsHitDownState() const;
    bool CanChangeAttack() const;
    // In a part of its attack that nothing breaks off.
    bool IsInEndure() const;

    // --- Where it goes

    // By a way around what stands there; false when there is none. Without `bChangeState` it does not begin to run:
    // what it does now takes it there.
    virtual bool MoveToPos(const engine::Vec3& pos, bool bChangeState);
    // Along a unit vector on the ground. Again each frame: it goes on for a moment only.
    virtual void MoveToDir(const engine::Vec3& dir);
    // While it aims, it turns there instead; false when it does not aim.
    bool ProcessMoveDirWhenCannotMove(const engine::Vec3& dir);
    virtual void StopMove(bool isSendEvent);
    bool CanMove() const;
    virtual bool CanArrived(const engine::Vec3& pos) const;
    // The points that it still goes through, the destination last.
    virtual std::vector<engine::Vec3> GetRestPathPos() const;
    void SetServerPosition(const engine::Vec2& pos);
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
    void StopSound() {}
    void StopSound2() {}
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
    ActorObj* GetSelTarget() override { return GetAttackObj(false); }
    int32_t GetSelTargetID() const { return m_SelectTargetObject ? m_SelectTargetObject->EntityID : 0; }
    // Its opponent in the arena, else its target.
    ActorObj* GetAttackObj(bool bChangeTarget) const;
    ActorObj* GetTargetFromSelector(const ConfigRow&, const engine::Value&) const { return nullptr; }
    // The mark under somebody whom one talks to.
    void SelectNpc(ActorObj* npc, bool bSet);

    // --- Its skills

    // What the player wants: runs to the target first if need be.
    void OnRunToAttack(int32_t skillID);
    // Casts, and tells the server.
    void OnCastSkill(int32_t skillID);
    // What the server has seen. The place is in thousandths of a unit.
    void OnCastSkill(int32_t nSkill, int64_t CasterID, int64_t TargetID, double PosX, double PosY);
    // The server has ended a cast of it. False for one that has been followed by another since.
    bool IsEndOfCast(int32_t skillID);
    void DelayCastSkill();
    void CastAnySkill(int32_t skillID);
    // False once it is near enough.
    bool RunForAttack(float attackDistance, ActorObj& target);
    void BreakSkillWhenAttack(int32_t skillID);
    void BreakSkillWhenHit(int32_t skillID);
    void SkillEnd(int32_t skillID);
    // Fills m_TargetList for the present cast.
    void ChooseSkillTarget();
    // What is cast instead because the target is far away, or -1 when nothing else is ready.
    int32_t CheckSkillChange(int32_t nSrcID);
    void OnShowSkillScope(int32_t skillID);
    void OnHideSkillScope(int32_t skillID);

    bool CanCastSkill(int32_t skillID) const;
    bool ComposeSkillCanCastSkill(float changeTime) const;
    bool IsHadLearnSkill(int32_t skillID) const { return (void)skillID, true; }
    ConfigRow GetCurSkillDesc(int32_t skillID) const;
    ConfigRow GetCurSkillDesc() const { return GetCurSkillDesc(curCastSkillID); }
    float GetSkillAttackDist(int32_t skillID, ActorObj* target) const;
    // One by chance, the one of a step, and the one that follows.
    int32_t GetNormalAttack() const;
    static int32_t SwitchNormalAttack(int32_t index);
    int32_t GetNextNormalAttack(int32_t& currentIndex) const;
    void CheckNormalAttackNum() { normaAttackNum = normaAttackNum < 0 ? 1 : normaAttackNum; }

    // --- What hits it

    void OnSkillBeHit(const engine::Ptr<BehitParam>& behitParam);
    // False when the hit did not count, or when it is dead by now.
    bool OnDamage(int32_t hp, int32_t skillID, bool bIsMainPlayer, const engine::Ptr<BehitParam>& behitParam);
    void DoSuck(const engine::Ptr<BehitParam>& behitParam);
    void DoBonce(const engine::Ptr<BehitParam>& behitParam);
    void OnPlayBehitEfx(int32_t skillID);
    engine::Transform* GetBehitEfxTransform(int32_t skillID);
    engine::Vec3 GetBehitEfxPosition();
    void PreloadCommonObj();
    void ResetBehit();
    bool IsGod() const { return false; }
    void SetIsGod(bool) {}
    bool IsActorEndure() const { return false; }
    bool IsUseServerDeath() const { return false; }
    bool bHitTurn() const { return m_iHitTurn == 0; }  // it turns to who hits it

    void OnDead(int32_t skillID, ActorObj* attackObj, const engine::Ptr<BehitParam>& behitParam,
                const engine::Ptr<EventParameter>& eventBuffParam);
    void DelayRemoveObj();
    void Suicide();
    virtual float GetDeathDuration() const { return 0; }

    // --- What throws it about

    // By the server.
    void OnHitBack(ActorObj* attack, int32_t MotionSpeed, double PosX, double PosY, int32_t MotionTime);
    void FallDown();
    void DobehitedFly(const std::string& clipName, float distance, ActorObj* attacker);
    // Along the curves of a clip: to a point, or so far back. The last two give the move's number, or -1.
    void UseCurveData(const std::string& strClipName, const engine::Vec3& dstPos);
    void UseCurveData1(const std::string& strClipName, float hitBackDistance, bool bHitBack);
    int32_t UseCurveData2(const std::string& strClipName, float hitBackDistance,
                          const engine::Ptr<CurveMoveParam>& param);
    int32_t UseCurveData3(const std::string& strClipName, engine::Vec3 dstPos,
                          const engine::Ptr<CurveMoveParam>& param);
    void ExitAnimationCurveMove(int32_t uuid);
    void ExitAnimationCurveMove();
    float GetAnimationCurveLength(const std::string& strClipName) const;
    void CanCurveMove() { m_canCurveMove = true; }
    void CanotCurveMove();
    bool IsCanCurveMove() const { return m_canCurveMove; }

    void InitRigidbody();
    void PlayRigidbodyDeath(float) {}
    void PlayRigidbodyDeath(float upForce, float backForce, float rightForce);
    // Both say whether it has any colliders.
    bool CancelCollider();
    bool RecoverCollider();

    // --- Whether others see it, and hold it off

    // The main player sees himself half transparent, unless `bAlwayHide`.
    void OnStealthState(bool bStealth, bool bAlwayHide);
    bool IsInStealthState(const ActorObj* target) const;
    void SetQiJue(bool bValue) { m_bIsInQiJue = bValue; }
    bool IsInQiJue() const { return m_bIsInQiJue; }
    bool CheckIfBossNotQiJue() const { return mActorType == AT_BOSS && !m_bIsInQiJue; }
    bool CheckIfNotBossOrInQijue() const { return !CheckIfBossNotQiJue(); }

    // --- What it wears. A new model takes the place of the old one once it is there; 0 takes it off.

    bool IsRiding() const { return mMount && mOnHorse; }
    bool IsWing() const { return mWing.Alive(); }
    bool IsZhanNu() const { return mZhanNu.Alive(); }
    bool IsInFly() const { return true; }

    // Mounts, or dismounts for 0.
    void FuckHorse(int32_t skin);
    void LoadMountAsync(int32_t skin, const LoadedCallback& onLoaded);
    void GetDownHorse();
    // Mounts by itself when the way is long; after the fight if there is one.
    virtual void ReqRideHorse();
    void ChangeWing(int32_t id);
    void ChangeZhanNu(int32_t id);
    void ChangeZhenFa(int32_t id);
    void ChangeWeapon(int32_t id);
    void ChangeClothes(int32_t id);
    void ShowMagicKey(int32_t v);
    void ShowMagicKeyByStar(int32_t v);

    // Of what it has on.
    void HideHorse();
    void ShowHorse();
    void HideWing();
    void ShowWing();
    void HideZhanNu();
    void ShowZhanNu();
    void HideMagic();
    void ShowMagic();
    void HideZhenFa();
    void ShowZhenFa();

    // --- What stands above its head

    // Where that hangs follows from what it wears.
    void ChangeE_Top();
    void MoveChangePos() { ChangeE_Top(); }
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
    void SetShadow(engine::SceneObject* go, int32_t modelID, float cameraSize);
    void SetOtherPlayerLayer(engine::SceneObject* go);
    void SetOtherMBackHolderTag();
    void SetStatueObjLayer();

    // --- Its parts by name. None when there is no such part.

    engine::SceneObject* GetOwnObject() const { return &Owner(); }
    engine::Transform* GetChildTransform(const std::string& transformName) const;
    engine::Transform* GetAttachAnimHangPoint(const std::string& strHangPoint);
    void OnAttachAnimation(int32_t, const std::string&, bool) {}
    // The transform itself first.
    static engine::Transform* RecursiveFindChild(engine::Transform* t, const std::string& name);
    // Of the first child that has one.
    static engine::SkinnedMeshRenderer* GetSkinnedMeshRenderer(engine::Transform* transform);
    static MaterialSetting* GetMateialSetting(engine::Transform* transform);
    // A part of another model moves with the bones below `root`.
    static void SetBones(engine::SceneObject* goBodyPart, engine::SceneObject* goAvatarPart, engine::SceneObject* root);
    static void MeterialSet(engine::Transform* self, engine::Transform* to);

protected:
    // After an order that leads nowhere, and in a new map.
    void StandUnlessMoving();

#define ACTOR_OWN(life, name, start, ...) __VA_ARGS__ name;
#include "actor/ActorFields.def"

private:
    static void DescribeStates(engine::Type<ActorObj>& type);
    static void DescribeMoves(engine::Type<ActorObj>& type);
    static void DescribeClips(engine::Type<ActorObj>& type);
    static void DescribeCasting(engine::Type<ActorObj>& type);
    static void DescribeDamage(engine::Type<ActorObj>& type);
    static void DescribeThrows(engine::Type<ActorObj>& type);
    static void DescribeParts(engine::Type<ActorObj>& type);
    static void DescribeLooks(engine::Type<ActorObj>& type);

    // --- Helpers of each job

    // What a part answers scripts (ActorPart.h).
    template <auto part>
    friend class ActorPart;
    template <auto member, auto part, class R, class... A>
    R OfPart(A... arguments);

    // Nothing of this one stays with the body.
    void Leave();
    void TakeOffAll();
    void RestoreLooks();

    void PlaySound(const engine::Ref<engine::AudioSource>& source, const std::string& strClip);
    void TellOfCast();
    void CoolMagicKeyDown(int32_t skillID);
    void TellOfHit(GameEvent ge, int32_t skillID, ActorObj* attacker);
    void PlayHurtEffect(const std::string& path, engine::Transform& at);
    int32_t StartCurveMove(const std::string& clip, const engine::Vec3& to, const engine::Ptr<CurveMoveParam>& param);
    bool EnableColliders(bool enabled);

    struct Slot;
    struct BackSlot;
    static const Slot horse, magic;
    static const BackSlot wing, zhanNu;
    void Show(const Slot& slot, bool shown);
    void ChangeBack(const BackSlot& slot, int32_t id);
    void PutOnBack(const BackSlot& slot, int32_t id, engine::SceneObject* part);
    void TakeWeapon(int32_t id, engine::SceneObject* weapon);
    void GetOnHorse(engine::SceneObject* mount);
    void ReturnBone();
    bool IsMorphed() const;
    const char* Pace(const char* runs, const char* stands) const;
    template <class F>
    LoadedCallback IfWanted(int32_t ActorObj::*wanted, int32_t id, F attach);

    const std::unique_ptr<ActorBuffs> m_buffs;
    const std::unique_ptr<ActorCooldowns> m_cooldowns;
    const std::unique_ptr<ActorHolds> m_holds;
    engine::Ptr<AnimationMgr> m_AnimationMgr;
    // What the body's template says: its fields, and the materials of its parts.
    std::vector<std::pair<const engine::Member*, engine::Value>> m_template;
    std::vector<std::vector<engine::Ptr<engine::Material>>> m_materials;  // as in m_skinnedMeshRenderer
};

}  // namespace QEND
