// The main player: the one character that the player steers. He chooses whom he fights, is heard running, and everybody
// learns where he goes.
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

    // How far a target may be: another player, everybody else, and one that a skill looks for by itself.
    float m_CancelPlayerTargetDis = 18;
    float m_CancelMonsterTargetDis = 18;
    float m_SkillSelectDis = 10;
    bool m_bWuDi = false;  // these three for scripts
    bool m_EditTest = false;
    bool m_bUseAI = false;

    // From now on he is the one whom the stick steers.
    void setMainPlayer(bool isMainPlayer);
    void setAudioListenerEnabled(engine::SceneObject*, bool) {}
    // What the stick does, and its release.
    bool PlayerMoveToDir(const engine::Vec3& dir);
    void PlayerStopMove();
    // An arrow where he is sent to, until he stands there or goes elsewhere.
    void ShowMoveArrow(const engine::Vec3& pos);
    void HideMoveArrow();

    // --- His skills, by their buttons

    void ReBindSkill();
    void RebindSkillButton();
    const std::map<int32_t, int32_t>& SkillBindsDict() const { return m_skillBindsDict; }

    // --- His target

    // The present one, or the next who may be attacked; that becomes the target. Whom he faces and sees comes first,
    // unless somebody else is much nearer.
    ActorObj* CheckSkillTarget();
    // The nearest who may be attacked, unless the present one is of the kind `mid`. With nobody there he has no target,
    // but a friend whom he has chosen stays so.
    ActorObj* FindTarget(float dis, int32_t mid = 0);
    // The last of several at the same distance. `dis` leaves with his distance; `mid` 0 stands for all kinds.
    ActorObj* GetNearestActor(const Actors& objList, float& dis, int32_t mid = 0) const;

    // Whom he may attack has changed.
    void OnSidesChanged();

    // To where the ground was touched.
    bool FollowsTouch() const { return mDestPos != engine::Vec3(); }

    // --- What happens to him

    void StartRide();
    void ShowEquipChange();
    void ShowEnterEfx();
    void OnTaskFinish(GameEvent ge, EventParameter* parameter);
    void HideTaskEffect();
    // He has run away from the present blow of a boss; true for four seconds.
    bool IsEscapeBoss() const { return m_bEscapeBoss; }
    void SetIsEscapeBoss(bool escapes);
    void ResetEscapeBoss() { m_bEscapeBoss = false; }
    void PlayerRunSound();  // no sound: looks whether he runs from a boss's blow
    // The sounds of his steps, on a mount and on foot; chosen once.
    const std::string& RideClip();
    const std::string& RunClip();
    // For scripts of testers without a stick.
    bool OnAccelerator();

    void OnCreated() override;
    void OnDestroyed() override;
    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void RecycleObj() override;
    void OnFrame() override;
    using PersonObj::Recover;
    // His gifts (SkillGifts.h) come back.
    void Recover() override;
    ActorList ListedAs() const override { return ActorList::Players; }
    ActorObj* GetSelTarget() override;
    float GetColliderRadius() const override;
    void SelectTarget(ActorObj* selObject) override;
    ActorObj* AutoSelTarget(float fSelectDist) override;
    void OnSelectTarget(ActorObj* oldobj, ActorObj* newobj) override;
    bool IsCanAttack(ActorObj* obj) const override;
    void EndLead() override;
    bool MoveToPos(const engine::Vec3& pos, bool bChangeState) override;
    float GetDeathDuration() const override { return 1; }
    void ChangePKStatus(int32_t value) override;
    void OnExitState(ACTOR_STATE state) override;

private:
    enum class Steps : uint8_t { None, Riding, Flying, OnFoot };

    void Hear(bool listens);
    void OnEvent(GameEvent ge, EventParameter* parameter);
    void OnLevelUp();
    void UpdateSelectTarget();
    void Mark(ActorObj& target);
    static void PutOn(engine::SceneObject& effect, engine::Transform& holder, const engine::Vec3& place = {});
    void CheckMovePosition();  // everybody hears of each unit that he has gone
    void CheckRunState();
    void PlaySteps(const std::string& clip);
    void StopSteps();

    SkillGiftsMgr& Gifts();

    std::map<int32_t, int32_t> m_skillBindsDict;
    engine::Ptr<SkillGiftsMgr> m_skillGiftsMgr;
    bool m_bBossSkill = false;
    bool m_bEscapeBoss = false;
    double lastTime = 0;       // of the last look at his target
    double lastCheckTime = 0;  // and at his steps
    Steps RunType = Steps::None;
    std::string mRideClip, mRunClip;
    engine::Vec3 m_LastMovePosition;
    engine::Vec3 mDestPos;  // of the arrow; (0, 0, 0) for none
    engine::Ref<engine::SceneObject> arrowObj, finishTaskEffectObj;
};

}  // namespace QEND
