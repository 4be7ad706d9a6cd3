// The main player: the one character that the player steers. Selects his targets, plays the sounds of his steps, and
// tells where he goes (GE_PLAYER_MOVE_POSITION).
#pragma once

#include <map>

#include "actor/PersonObj.h"
#include "combat/SkillGifts.h"

namespace QEND {

class PlayerObj : public PersonObj {
public:
    using Actors = std::vector<engine::Ref<ActorObj>>;

    static std::string& EqupChangeEffect();

    static void Describe(engine::Type<PlayerObj>& type);

    float m_CancelPlayerTargetDis = 18;   // how far away a target may be that is another player
    float m_CancelMonsterTargetDis = 18;  // how far away any other target may be
    float m_SkillSelectDis = 10;          // how far away a skill looks for a target by itself
    bool m_bWuDi = false;                 // for scripts, without effect
    bool m_EditTest = false;              // for testers: OnAccelerator moves the player along the world's axes
    bool m_bUseAI = false;                // for scripts: behaviour trees may also make the main player stand

    // Lets the stick steer this character from now on, if `isMainPlayer` is true.
    void setMainPlayer(bool isMainPlayer);
    void setAudioListenerEnabled(engine::SceneObject*, bool) {}
    // Called when the stick is moved, and when it is released.
    bool PlayerMoveToDir(const engine::Vec3& dir);
    void PlayerStopMove();
    // Shows an arrow at the place to which the player is sent, until he stops or goes elsewhere.
    void ShowMoveArrow(const engine::Vec3& pos);
    void HideMoveArrow();

    // --- His skills, by their buttons

    void ReBindSkill();
    void RebindSkillButton();
    const std::map<int32_t, int32_t>& SkillBindsDict() const { return m_skillBindsDict; }

    // --- His target

    // Returns the present target. Without one, selects the nearest player whom he may attack, or else the nearest
    // monster: first among those whom he faces and sees, then among all. Somebody who is much nearer than such a
    // monster comes before it. Returns null if there is nobody.
    ActorObj* CheckSkillTarget();
    // Looks for a target within `maxDistance`: the nearest player who may be attacked, and only without one, or in
    // peace mode, the nearest monster. Keeps the present target if it is a monster of the row `monsterID`. With nobody
    // there he has no target, but a friend whom he has chosen stays so.
    ActorObj* FindTarget(float maxDistance, int32_t monsterID = 0);
    // Returns the nearest character in the list within `distance` whom the player may attack; null without one.
    // `distance` becomes its distance. With a `monsterID` other than 0, only monsters of that row count.
    ActorObj* GetNearestActor(const Actors& objList, float& distance, int32_t monsterID = 0) const;

    // Called when the rules about whom he may attack have changed: renews the mark under his target.
    void RefreshTargetMark();

    // Returns whether the last place that he was sent to is one on the ground that was tapped. It stays true when he
    // has arrived.
    bool WasLastGoalTapped() const { return mDestPos != engine::Vec3(); }

    // --- What happens to him

    void StartRide();
    void ShowEquipChange();
    void ShowEnterEfx();
    void OnTaskFinish(GameEvent ge, EventParameter* parameter);
    void HideTaskEffect();
    // Whether he runs away during a skill of a boss. True lapses after four seconds, unless it is set again.
    bool IsEscapeBoss() const { return m_bEscapeBoss; }
    void SetIsEscapeBoss(bool escapes);
    void ResetEscapeBoss() { m_bEscapeBoss = false; }
    void PlayerRunSound();  // checks whether he runs away from a boss's skill; plays no sound
    // Returns the clip with the sound of his steps, on a mount or on foot. It is chosen once.
    const std::string& RideClip();
    const std::string& RunClip();
    // Called by scripts of testers who have no stick.
    bool OnAccelerator();

    void OnCreated() override;
    void OnDestroyed() override;
    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void RecycleObj() override;
    void OnFrame() override;
    using PersonObj::Recover;
    // Gives him his passive gifts back (SkillGifts.h).
    void Recover() override;
    ActorList ListedAs() const override { return ActorList::Players; }
    ActorObj* GetSelTarget() override;
    float GetColliderRadius() const override;
    void SelectTarget(ActorObj* selObject) override;
    ActorObj* AutoSelTarget(float fSelectDist) override;
    void OnSelectTarget(ActorObj* oldobj, ActorObj* newobj) override;
    bool IsCanAttack(ActorObj* obj) const override;
    void EndScriptedWalk() override;
    bool MoveToPos(const engine::Vec3& pos, bool bChangeState) override;
    float GetDeathDuration() const override { return 1; }
    void ChangePKStatus(int32_t value) override;
    void OnExitState(ACTOR_STATE state) override;

private:
    enum class StepSound : uint8_t { None, Riding, Flying, OnFoot };

    void SetListeningToEvents(bool enabled);
    void OnEvent(GameEvent ge, EventParameter* parameter);
    void OnLevelUp();
    void UpdateSelectTarget();
    void MarkTarget(ActorObj& target);
    static void AttachEffect(engine::SceneObject& effect, engine::Transform& holder, const engine::Vec3& offset = {});
    void CheckMovePosition();  // raises GE_PLAYER_MOVE_POSITION after each unit of way
    void CheckRunState();
    void LoopStepSound(const std::string& soundFile);
    void StopStepSound();  // also stops the sound of a skill: both play on AudioSource1

    SkillGiftsMgr& GetOrCreateSkillGifts();

    std::map<int32_t, int32_t> m_skillBindsDict;
    engine::Ptr<SkillGiftsMgr> m_skillGiftsMgr;
    bool m_bBossSkill = false;
    bool m_bEscapeBoss = false;
    double lastTime = 0;       // game time of the last check of his target
    double lastCheckTime = 0;  // game time of the last check of his steps
    StepSound RunType = StepSound::None;
    std::string mRideClip, mRunClip;
    engine::Vec3 m_LastMovePosition;
    engine::Vec3 mDestPos;  // where the arrow was put last; (0, 0, 0) if he was sent elsewhere since
    engine::Ref<engine::SceneObject> arrowObj, finishTaskEffectObj;
};

}  // namespace QEND
