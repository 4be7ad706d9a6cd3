// A character in the world: a player, a monster, an NPC or a pet. Everything that it can do is called here or on one of
// its parts: walking, casting, taking hits, wearing things. Its fields are listed in ActorFields.def, except for those
// of the parts.
//
// A character is always in one state (IActorState), and an agent moves it (IMoveAgent). Its body comes from a pool:
// `Init` begins a stay in the world, `RecycleObj` ends it, and nothing of one character remains for the next.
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
class ActorForcedMotion;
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

// The list of ActorMgr in which a character stands.
enum class ActorList : uint8_t { None, Players, Monsters, NPCs, Pets };

class ActorObj : public Entity {
public:
    // A helper that a skill has called.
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

    // Returns the character to which this component belongs, such as a collider; null if it belongs to none.
    static ActorObj* FindByBodyPart(const engine::Component& component);

#define ACTOR_FIELD(life, name, start, ...) __VA_ARGS__ name;
#include "actor/ActorFields.def"

    engine::Ptr<BaseAttr> mBaseAttr;  // null before Init, and in the pool

    // --- Its parts. Each has a header of its own; scripts call their functions on the character.

    ActorBuffs& Buffs() const { return *m_buffs; }
    ActorCasts& Casts() const { return *m_casts; }
    ActorCooldowns& Cooldowns() const { return *m_cooldowns; }
    ActorHits& Hits() const { return *m_hits; }
    ActorHolds& Holds() const { return *m_holds; }
    ActorOutfit& Outfit() const { return *m_outfit; }
    ActorForcedMotion& ForcedMotion() const { return *m_forcedMotion; }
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
    virtual bool HasTwoPartBody() const { return false; }

    // Takes the character off ActorMgr's lists for a while, and puts it back. Its shadow goes and comes with that.
    void DisableInWorld();
    void EnableInWorld();
    // Returns the body to its pool: at once, or after it was hidden for a second.
    void SetToRecycle();
    void SetToRecycleDelay();
    void BeginRecycleSelf();
    void EndRecycleSelf();

    using Entity::Recover;
    // Gives the character all its health back, and raises GE_EVENT_REBORN. With `needResetPos`, the main player starts
    // where players appear on the map.
    void Recover(bool needResetPos);
    void ForceToRevive() override;
    void ForceToRebirth() override;

    // Takes over attributes that the server has sent.
    virtual void UpdateAttr(const std::vector<engine::Ptr<MsgData_sClientAttr>>& attrs);
    virtual void UpdatePetAttr(const MsgData_sSceneObjHoneYanLevel& attrs) { (void)attrs; }
    virtual void OnUpdateOtherAttr(int8_t type, double value) { (void)type, (void)value; }
    int64_t curHp() const { return mBaseAttr ? mBaseAttr->CurHP() : 0; }
    void SetcurHp(int64_t value);
    int64_t maxHp() const { return mBaseAttr ? mBaseAttr->MaxHP() : 0; }
    void SetmaxHp(int64_t value);

    // Calls a method once, `delay` seconds from now. An earlier schedule of the same method is dropped.
    void Reschedule(std::string_view method, double delay);

    void RegisterEvent();
    void UnRegisterEvent();
    engine::Ref<EventMgr> gEventMgr() const;
    engine::Ref<GameDBMgr> gameDBMgr() const;
    ActorObj* mActorBase() { return this; }
    virtual void EventFunction(GameEvent ge, EventParameter* parameter);
    // Draws the shadow as the graphics setting says now.
    void OnChangeGrphicQuality(GameEvent ge, EventParameter* parameter);

    // --- What it does

    ACTOR_STATE curActorState() const;
    int32_t GetCurStateToNumber() const { return curActorState(); }
    engine::Ref<IActorState> mActorState() const { return m_IActorState; }
    // Returns the component of a state, which the body gets if it has none; null for an unknown state.
    IActorState* GetActorState(int32_t state) const;
    // Changes to another state. Returns false if the present state or a limit doesn't allow that.
    bool RequestChangeState(const StateParameter& param);
    bool ChangeState(ACTOR_STATE state);
    bool Stand();
    bool Run();
    bool FallDead();
    // Requests this state, unless the character is in it already.
    void RequestChangeState(ACTOR_STATE stateID);
    // Enters a state whatever the character does now. Ignores unknown states.
    void EnterState(const StateParameter& param);
    // Puts the character into the state of death, whatever it does now. For one that was dead already when it appeared.
    void ForceDeathState();
    virtual void OnExitState(ACTOR_STATE state) { (void)state; }
    bool CanChangeState(const StateParameter& stateParm) const;
    // Returns whether the character's limits allow this.
    bool TestCanDo(const StateParameter& param) const;
    bool TestCanDo(int32_t skillID) const;
    bool IsRooted() const;
    bool IsNonControl() const;
    bool IsStanding() const;
    bool IsRunning() const;
    bool IsRunningToAttack() const;
    bool IsAttacking() const;
    bool IsDeath() const;
    bool IsHitDownState() const;
    bool CanChangeAttack() const;
    // Returns whether it is in the part of its attack in which no other attack may follow.
    bool IsInEndure() const;
    bool bHitTurn() const { return m_iHitTurn == 0; }  // it turns to who hits it
    virtual float GetDeathDuration() const { return 0; }

    // --- Where it goes

    // Moves the character to a place, around obstacles. With `bChangeState` it begins to run, and false means that it
    // can't go there; without, it keeps its present state on the way.
    virtual bool MoveToPos(const engine::Vec3& pos, bool bChangeState);
    // Moves the character along a unit vector on the ground. Has to be called in each frame, as it goes on for a moment
    // only.
    virtual void MoveToDir(const engine::Vec3& dir);
    // Turns a character that aims into this direction, as it can't walk. Returns false if it doesn't aim.
    bool ProcessMoveDirWhenCannotMove(const engine::Vec3& dir);
    virtual void StopMove(bool isSendEvent);
    // Ends the walk on which a script has sent the player (NavigateTo): he steers, fights or dies, or the script lets
    // him go. His clip goes on until StopMove. Does nothing for other characters.
    virtual void EndScriptedWalk() {}
    bool CanMove() const;
    virtual bool CanArrived(const engine::Vec3& pos) const;
    // Returns the points that the character still goes through, the destination last.
    virtual std::vector<engine::Vec3> GetRestPathPos() const;
    void SetServerPosition(const engine::Vec2& pos);
    // Tells the server where the main player is, and where he goes from there.
    void SendPositionIfMainPlayer();
    // Returns the speed in units a second.
    virtual float GetSpeed() const { return mBaseAttr ? mBaseAttr->Speed() : 4; }
    virtual void SetMoveSpeed(float fSpeed);
    // Turns the character to a place; only its upper part, if that turns on its own. Does nothing while it is stunned,
    // dead or in the middle of a blow.
    void FaceTo(const engine::Vec3& facePos);
    void TurnAround(float angle);
    void TurnAround(const engine::Vec3& dir);
    // Whether the character walks along a path by itself. Each call of the setter for the main player raises
    // GE_AUTO_PATH_FIND_STATE.
    bool AutoPathFind() const { return m_AutoPathFind; }
    void SetAutoPathFind(bool underWay);
    // Asks the server for the mount if the player walks a long way by itself. During a fight, does so after it.
    void ReqRideHorse();

    // Locks the stick. Each lock has to be released; that of a normal attack also ends by itself after a second.
    void ReqirueCanNotBeControlledByInput();
    void ReleaseCanNotBeControlledByInput();
    void ReqirueCanNotBeControlledByInputFromNormalAttack();
    void ReleaseCanNotBeControlledByInputFromNormalAttack();

    // Stops the time of the character's buffs. Its clips, skills and walks go on.
    void SetBehaviorPause(bool bPause);
    float GetBehaviorDeltaTime() const;
    int32_t GetBehaviorDeltaFrames() const { return m_bPaused ? 0 : 1; }

    // --- Its clips and sounds

    // Plays a clip, with a short fade or at once; the mount or the wings move along. The clip "stand" breaks off
    // neither an attack nor the clip "idle".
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
    // Returns the clip that a column of the model's row names; `fallback` if there is none.
    std::string ModelClip(const char* column, const char* fallback = "") const;

    void PlaySound(const std::string& strClip);
    void PlaySound2(const std::string& strClip);  // on AudioSourceBody
    bool IsPlayingSound() const;

    // --- Whom it may fight

    // Returns whether the target is an enemy.
    bool IsAimActorType(const ActorObj& target) const;
    // Returns whether a skill is meant for the target. `AimType` is the skill's "faction_limit": 2 aims at friends,
    // anything else at enemies.
    bool IsSkillAim(int8_t AimType, const ActorObj& target) const;
    bool IsSameCamp() const;
    virtual bool IsCanAttack(ActorObj* obj) const { return (void)obj, true; }
    virtual void SetTarget(ActorObj* obj) { m_SelectTargetObject = obj; }
    virtual void SelectTarget(ActorObj* selObject) { (void)selObject; }
    virtual ActorObj* AutoSelTarget(float fSelectDist) { return (void)fSelectDist, nullptr; }
    virtual void OnSelectTarget(ActorObj* oldobj, ActorObj* newobj) { (void)oldobj, (void)newobj; }
    ActorObj* GetSelTarget() override { return GetAttackObj(); }
    int32_t GetSelTargetID() const { return m_SelectTargetObject ? m_SelectTargetObject->EntityID : 0; }
    // Returns the opponent in an arena fight that this client decides, else the selected target.
    ActorObj* GetAttackObj(bool bChangeTarget = false) const;
    // Always returns null: no skill has a selector.
    ActorObj* GetTargetFromSelector(const ConfigRow&, const engine::Value&) const { return nullptr; }
    // Shows or hides the mark under an NPC to whom the player talks.
    void SelectNpc(ActorObj* npc, bool bSet);

    // --- Whether others see it

    // Hides the character, or shows it again. The main player sees himself half transparent, unless `bAlwayHide`.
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
    // Gives all parts of the body this shader. Returns false if it doesn't exist.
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
    // Puts a model onto the layers on which it is drawn, so that the right parts cast shadows.
    void SetShadow(engine::SceneObject* go, int32_t modelID, float cameraSize = 7.8f);
    void SetOtherPlayerLayer(engine::SceneObject* go);
    void SetStatueObjLayer();

    // --- Its parts by name. None when there is no such part.

    engine::SceneObject* GetOwnObject() const { return &Owner(); }
    engine::Transform* GetChildTransform(const std::string& transformName) const;
    engine::Transform* GetAttachAnimHangPoint(const std::string& strHangPoint);
    // Returns the transform itself or a child at any depth with this name; null if there is none.
    static engine::Transform* RecursiveFindChild(engine::Transform* t, const std::string& name);
    // Returns the renderer of the first child that has one; null without one.
    static engine::SkinnedMeshRenderer* GetSkinnedMeshRenderer(engine::Transform* transform);
    static MaterialSetting* GetMateialSetting(engine::Transform* transform);
    // Makes a part of another model move with the bones below `root`.
    static void SetBones(engine::SceneObject* goBodyPart, engine::SceneObject* goAvatarPart, engine::SceneObject* root);
    static void MeterialSet(engine::Transform* target, engine::Transform* source);

protected:
    // Returns the character's type: that of its model, unless its own row says otherwise.
    virtual ActorType ResolveType(ActorType modelType) const { return modelType; }
    // Shows or hides the character together with its shadow.
    virtual void SetShownWithShadow(bool shown);
    // Lets the character stand if it runs although its agent has stopped.
    void StandIfRunEnded();

#define ACTOR_OWN(life, name, start, ...) __VA_ARGS__ name;
#include "actor/ActorFields.def"

private:
    static void DescribeStates(engine::Type<ActorObj>& type);
    static void DescribeMoves(engine::Type<ActorObj>& type);
    static void DescribeClips(engine::Type<ActorObj>& type);
    static void DescribeTargets(engine::Type<ActorObj>& type);
    static void DescribeLooks(engine::Type<ActorObj>& type);

    // Methods for scripts that do nothing, or that give the same answer for all characters.
    void OnPostInit() {}
    void StopSound() {}
    void OnAttachAnimation(int32_t, const std::string&, bool) {}
    void NoOpSetIsGod(bool) {}
    bool AlwaysFalse() const { return false; }
    bool IsInFly() const { return true; }

    // --- Helpers of each job

    // Calls a function of a part, for scripts (ActorPart.h).
    template <auto part>
    friend class ActorPart;
    template <auto member, auto part, class R, class... A>
    R CallPart(A... arguments);

    // Removes everything that belongs to this character from the body.
    void ResetForReuse();
    void RestoreLooks();

    void PlaySound(const engine::Ref<engine::AudioSource>& source, const std::string& strClip);

    const std::unique_ptr<ActorBuffs> m_buffs;
    const std::unique_ptr<ActorCasts> m_casts;
    const std::unique_ptr<ActorCooldowns> m_cooldowns;
    const std::unique_ptr<ActorHits> m_hits;
    const std::unique_ptr<ActorHolds> m_holds;
    const std::unique_ptr<ActorOutfit> m_outfit;
    const std::unique_ptr<ActorForcedMotion> m_forcedMotion;
    engine::Ptr<AnimationMgr> m_AnimationMgr;
    // The values of the body's template for its fields, and the materials of its parts.
    std::vector<std::pair<const engine::Member*, engine::Value>> m_templateValues;
    std::vector<std::vector<engine::Ptr<engine::Material>>> m_materials;  // as in m_skinnedMeshRenderer
};

}  // namespace QEND
