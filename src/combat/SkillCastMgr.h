// Casts of the main player, and how long his skills cool down, as the server tells it. Skill buttons ask and call here.
//
// Lengths are in milliseconds, beginnings in seconds of game time.
#pragma once

#include <map>

#include "config/ConfigTables.h"
#include "core/GameEvent.h"
#include "core/ModuleServer.h"
#include "core/PendingRequest.h"

namespace QEND {

class ActorObj;
class EventParameter;
struct MsgData_sCooldown;
struct MsgData_sCastMagic;
struct MsgData_sSkillCDList;

class SkillCastMgr : public IModule {
public:
    struct SkillCDData {
        static void Describe(engine::Type<SkillCDData>& type);

        int32_t iCDCoolTime = 0;
        int32_t iCDCountDown = 0;
        bool bCDEnable = false;
        bool hasCooled = false;  // it has had to cool down
        double fBeginTime = 0;
    };
    // The cooldown that the skills of a group share.
    struct ShareCDData {
        static void Describe(engine::Type<ShareCDData>& type);

        int32_t nSkillID = 0;  // the one that was cast
        double fSkillTime = 0;
        int32_t cdTime = 0;
    };

    static void Describe(engine::Type<SkillCastMgr>& type);
    static IModule* Newer(engine::SceneObject* go);

    bool LoadSrv(IModuleServer& server) override;
    void InitializeSrv() override;
    // Begins to forget, once a second, groups that have cooled down. Disabled while a map loads.
    void Enable();
    void Disable() { CancelScheduled<&SkillCastMgr::UpdateCD>(); }

    // --- Casts. None begins while the skill or its group cools down.

    void CastSkill(int32_t skillId);
    void ShowSkillScope(int32_t skillId);
    void HideSkillScope(int32_t skillId);

    // --- Buttons, from 1 on

    bool SetBtnSkillID(int32_t nEntityID, int32_t btnIndex, int32_t skillID);
    void PressButton(int32_t buttonIndex);
    void PressingButton(int32_t buttonIndex) { RaiseButtonEvent(buttonIndex, true); }
    void PressedButton(int32_t buttonIndex) { RaiseButtonEvent(buttonIndex, false); }
    // Whether a handler has taken care of the last press.
    void SetPressButtonHandled(bool handled) { m_PressButtonHandle = handled; }
    bool IsPressButtonHandled() const { return m_PressButtonHandle; }

    // Keeps a skill that was asked for in the middle of a blow, and casts it afterwards. A normal attack does not
    // replace another skill that waits already.
    void TryQueueSkill(int32_t skillId);
    void OnFrame() override;
    // After a pause, moves all cooldowns on by its length: the server's go on meanwhile.
    void OnPause(bool paused) override;

    // --- Cooldowns

    // Returns whether the skill can't be cast now: it or its group cools down, or a request for one of them is open.
    // Always true without a player.
    bool InCDCoolState(int32_t skillId);
    bool IsInCoolDownTime(int32_t skillID) const;
    bool IsInShareCDTime(int32_t nSkillID);
    bool GetSkillCDData(int32_t entityID, int32_t skillId, SkillCDData& data) const;
    float QuerySkillCDOverTime(int32_t skillID) const;
    float GetSkillCDBegin(int32_t skillId) const;
    int32_t GetSkillCDTime(int32_t skillId) const;
    int32_t GetGroup_cd_idBySkillID(int32_t skillId);
    float QueryShareCDOverTime(int32_t skillID);
    float GetShareSkillCDBegin(int32_t skillId);
    int32_t GetShareSkillCDTime(int32_t skillID);
    int32_t GetShareSkillCDTime(const ConfigRow& skillDesc) const;
    ConfigRow GetCurSkillDesc(int32_t skillID) const;
    void ClearSkillCD() {}  // for scripts

    // Notes that a cast was requested from the server. Until the answer comes, the skill and its group count as cooling
    // down: otherwise the player would see another cast, which a slow server refuses.
    void OnAsked(int32_t requestedSkillID);

    // --- Messages of the server

    void OnMagicCollDown(const MsgData_sCooldown& cooldown);
    void OnSkillCDList(const MsgData_sSkillCDList& list);
    void SetShareCoolDownTime(int32_t skillID, int32_t GroupId, int32_t GroupCD);
    void UpdateCD() { UpdateShareCDOverTime(); }
    void UpdateShareCDOverTime();
    // Makes the buttons show all cooldowns anew.
    void UpdateSkillCD();

private:
    ActorObj* Player();
    void RaiseSkillEvent(GameEvent ge, int32_t skillId);
    void RaiseButtonEvent(int32_t buttonIndex, bool isHeld);
    void RaiseCooldownEvent(int32_t skillID, const ActorObj& player);
    SkillCDData& StartCooldown(int32_t skillID, int32_t milliseconds);
    const SkillCDData* FindLastCooldown(int32_t skillID) const;
    const ShareCDData* FindLastGroupCooldown(int32_t groupID) const;
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);
    void RemoveRefusedRequest(const MsgData_sCastMagic& refusal);
    void DropQueuedSkillWhenStickHides(GameEvent ge, EventParameter* parameter);
    bool IsSkillOrGroupRequested(int32_t skillID);

    struct Request {
        int32_t skillID, groupID;
        PendingRequest skillRequest, groupRequest;  // no longer than each would cool down
    };

    engine::Ref<ActorObj> m_playerObj;
    std::map<int32_t, int32_t> m_ShareCDCfgCache;  // the group of each skill
    int32_t gameStartCount = 0;                    // casts while the game stands still
    bool m_PressButtonHandle = false;
    std::map<int32_t, SkillCDData> m_skillCDCoolDict;
    std::map<int32_t, ShareCDData> m_SkillShareCDMap;  // by group
    std::vector<Request> m_castRequests;               // those without an answer
    int32_t m_queuedSkillID = 0;                       // waits for the end of the present blow
    std::optional<double> m_pausedSince;
};

}  // namespace QEND
