/*
 * Decides whether the main player can cast a skill at this moment, and passes casts, previews and
 * button presses on as events. A skill is barred while its own cooldown, the cooldown of its group
 * or a request to the server is running. OnAsked notes a request; the server's cooldown message
 * replaces it with real cooldowns, and a refusal merely removes it. A cooldown is kept as its
 * start in game time and its length in milliseconds, so the time left is worked out when somebody
 * asks. One further skill can wait in a queue of a single place until OnFrame finds the player
 * free.
 */
#include "combat/SkillCastMgr.h"

#include "actor/ActorCasts.h"
#include "actor/ActorCooldowns.h"
#include "actor/ActorMgr.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/RaiseEvent.h"
#include "data/RegisterHandler.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "net/msg/Skill.h"

namespace QEND {
namespace {

constexpr double answerTimeout = 5;  // seconds; the server has forgotten it then

// Game time is in seconds, while the lengths from the server and the tables are in milliseconds.
double MillisecondsSince(double since) { return (GameTime() - since) * 1000; }
// With a length of 3000 and a start 1.2 seconds ago, 1800 are left; after 4 seconds the result is
// 0, not -1000.
float MillisecondsLeft(int32_t length, double since) {
    return static_cast<float>(std::max(length - MillisecondsSince(since), 0.0));
}

}  // namespace

// Scripts know hasCooled as bInCDCoolState. It tells that the skill has had a cooldown, not that
// one is running: StartCooldown sets it, and the end of the time doesn't clear it.
void SkillCastMgr::SkillCDData::Describe(engine::Type<SkillCDData>& type) {
    type.Constructor<>()
        .ScriptOnlyFields<&SkillCDData::iCDCoolTime, &SkillCDData::iCDCountDown, &SkillCDData::bCDEnable>()
        .ScriptOnlyField("bInCDCoolState", &SkillCDData::hasCooled)
        .ScriptOnlyFields<&SkillCDData::fBeginTime>();
}

void SkillCastMgr::ShareCDData::Describe(engine::Type<ShareCDData>& type) {
    type.Constructor<>().ScriptOnlyFields<&ShareCDData::nSkillID, &ShareCDData::fSkillTime, &ShareCDData::cdTime>();
}

void SkillCastMgr::Describe(engine::Type<SkillCastMgr>& type) {
    using Self = SkillCastMgr;
    type.Base<IModule>()
        .ScriptOnlyFields<&Self::m_playerObj, &Self::m_ShareCDCfgCache, &Self::gameStartCount,
                          &Self::m_PressButtonHandle, &Self::m_skillCDCoolDict, &Self::m_SkillShareCDMap>()
        .Statics<&Self::Newer>()
        .Methods<&Self::Enable, &Self::Disable, &Self::CastSkill, &Self::ShowSkillScope, &Self::HideSkillScope,
                 &Self::SetBtnSkillID, &Self::PressButton, &Self::PressingButton, &Self::PressedButton,
                 &Self::SetPressButtonHandled, &Self::IsPressButtonHandled>();
    // GetShareSkillCDTime has two overloads, by id and by row, so their parameter types must be
    // spelled out to choose between them.
    type.Methods<&Self::InCDCoolState, &Self::IsInCoolDownTime, &Self::IsInShareCDTime, &Self::GetSkillCDData,
                 &Self::QuerySkillCDOverTime, &Self::GetSkillCDBegin, &Self::GetSkillCDTime,
                 &Self::GetGroup_cd_idBySkillID, &Self::QueryShareCDOverTime, &Self::GetShareSkillCDBegin>()
        .Method<Self, int32_t, int32_t>("GetShareSkillCDTime", &Self::GetShareSkillCDTime)
        .Method<Self, int32_t, const ConfigRow&>("GetShareSkillCDTime", &Self::GetShareSkillCDTime)
        .Methods<&Self::GetCurSkillDesc, &Self::ClearSkillCD, &Self::OnAsked, &Self::SetShareCoolDownTime,
                 &Self::UpdateCD, &Self::UpdateShareCDOverTime, &Self::UpdateSkillCD>();
    DescribeHandlers<&Self::OnMagicCollDown, &Self::OnSkillCDList>(type);
}

// --- A module of the map

IModule* SkillCastMgr::Newer(engine::SceneObject* go) { return go ? go->AddComponent<SkillCastMgr>() : nullptr; }

bool SkillCastMgr::LoadSrv(IModuleServer& server) {
    // A server of another type makes this cast throw std::bad_cast, since it casts to a reference.
    dynamic_cast<ModuleServer&>(server).GSkillCastMgr = this;
    return true;
}

void SkillCastMgr::InitializeSrv() {
    RegisterHandler<&SkillCastMgr::OnMagicCollDown>(GE_SKILL_MAGICCOLLDOWN, *this);
    RegisterHandler<&SkillCastMgr::RemoveRefusedRequest>(GE_SC_CASTSKILL, *this);
    RegisterHandler<&SkillCastMgr::DropQueuedSkillWhenStickHides>(GE_JOYSTICK_STATE, *this);
    RegisterHandler<&SkillCastMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA, *this);
}

void SkillCastMgr::Enable() {
    // Enabling the module twice must not leave two timers that both run UpdateCD.
    CancelScheduled<&SkillCastMgr::UpdateCD>();
    Schedule<&SkillCastMgr::UpdateCD>(0, 1);
}

// What is kept here belongs to the user whose data is being cleaned up; the next one must not
// inherit his cooldowns, requests or queued skill. A queued id of 0 means that none waits.
void SkillCastMgr::OnCleanupUserData(GameEvent, EventParameter*) {
    m_ShareCDCfgCache.clear();
    m_skillCDCoolDict.clear();
    m_SkillShareCDMap.clear();
    m_castRequests.clear();
    m_queuedSkillID = 0;
}

// Fetches the main player anew on each call, because he can change or be missing. Code that reads
// m_playerObj directly, such as OnFrame, has to call this first.
ActorObj* SkillCastMgr::Player() {
    m_playerObj = CoreEntry::gActorMgr()->MainPlayer;
    return m_playerObj.Get();
}

// --- Casts and buttons

void SkillCastMgr::RaiseSkillEvent(GameEvent ge, int32_t skillId) {
    // Without a player no event is raised. His object goes along with the skill id, and SkillBase
    // compares both to see whether a request to hide a preview is meant for it.
    if (!Player()) return;
    auto parameter = EventParameter::Get(skillId);
    parameter->goParameter = &Player()->Owner();
    CoreEntry::gEventMgr()->TriggerEvent(ge, parameter);
}

void SkillCastMgr::CastSkill(int32_t skillId) {
    // A barred skill is dropped without a message. The same check covers a missing player.
    if (InCDCoolState(skillId)) return;
    log::DebugWarning("CastSkill:{0}", skillId);
    RaiseSkillEvent(GE_NOTIFY_CAST_SKILL, skillId);
    // While the game stands still (GameStart), the fourth cast sets it going again.
    if (CoreEntry::GameStart()) return;
    // The first three casts raise the count from 0 to 3 and stop here. The next one passes, and
    // the count begins again at 0.
    if (gameStartCount <= 2) {
        ++gameStartCount;
        return;
    }
    CoreEntry::SetGameStart(true);
    gameStartCount = 0;
}

void SkillCastMgr::TryQueueSkill(int32_t skillId) {
    // A normal attack takes only an empty place, while any other skill pushes out what is waiting.
    // If skill 101 waits, a normal attack is ignored, but skill 102 replaces it.
    if (m_queuedSkillID == 0 || GetSkillKind(GetCurSkillDesc(skillId)) != NormalAttackSkill) m_queuedSkillID = skillId;
}

void SkillCastMgr::OnFrame() {
    // The place is emptied before the cast, so a skill that a listener queues meanwhile isn't
    // lost. If the skill is still cooling down at this point, it is dropped and not tried again.
    if (m_queuedSkillID != 0 && !(Player() && m_playerObj->IsInEndure())) CastSkill(std::exchange(m_queuedSkillID, 0));
}

void SkillCastMgr::OnPause(bool paused) {
    // A second pause signal keeps the time of the first, and a resume without a pause does
    // nothing.
    if (paused && !m_pausedSince) m_pausedSince = RealTime();
    if (paused || !m_pausedSince) return;
    const double pausedSeconds = RealTime() - *std::exchange(m_pausedSince, std::nullopt);
    // Moving the starts back counts the pause as time cooled. With a cooldown of 10 seconds, of
    // which 4 have passed, a pause of 3 seconds leaves 3 to go.
    for (auto& [id, skill] : m_skillCDCoolDict) skill.fBeginTime -= pausedSeconds;
    for (auto& [id, group] : m_SkillShareCDMap) group.fSkillTime -= pausedSeconds;
    // After so long a pause no request can still be waiting for its answer.
    if (pausedSeconds > answerTimeout) m_castRequests.clear();
    if (ActorObj* player = Player()) player->Cooldowns().AdvanceGroups(pausedSeconds);
}

// A player who loses control casts neither the skill that waits for its turn nor the one for which he runs to his
// target.
void SkillCastMgr::DropQueuedSkillWhenStickHides(GameEvent, EventParameter* parameter) {
    // An event with 0 or without a parameter leaves the queued skill alone.
    if (!parameter || parameter->intParameter == 0) return;
    m_queuedSkillID = 0;
    if (ActorObj* player = Player()) player->Casts().RunsToAttack = false;
}

void SkillCastMgr::ShowSkillScope(int32_t skillId) {
    // The check is the same as in CastSkill, so a skill that can't be cast shows no reach.
    if (!InCDCoolState(skillId)) RaiseSkillEvent(GE_NOTIFY_SHOW_SKILL_SCOPE, skillId);
}

// Works also after the cast, while the skill cools down.
void SkillCastMgr::HideSkillScope(int32_t skillId) { RaiseSkillEvent(GE_NOTIFY_HIDE_SKILL_SCOPE, skillId); }

bool SkillCastMgr::SetBtnSkillID(int32_t nEntityID, int32_t btnIndex, int32_t skillID) {
    // Buttons count from 1. For a lower index no event is raised, and the caller gets false.
    if (btnIndex <= 0) return false;
    auto parameter = IntParameter(btnIndex, skillID, nEntityID);
    CoreEntry::gEventMgr()->TriggerEvent(GE_EU_ONSETSKILLID, parameter);
    return true;
}

void SkillCastMgr::PressButton(int32_t buttonIndex) {
    // Reset before the event, so that a listener can mark the press as handled and the mark is
    // still there afterwards.
    m_PressButtonHandle = false;
    CoreEntry::gEventMgr()->TriggerEvent(GE_EU_ONPRESS_SKILLBUTTON, EventParameter::Get(buttonIndex));
}

void SkillCastMgr::RaiseButtonEvent(int32_t buttonIndex, bool isHeld) {
    auto parameter = EventParameter::Get(buttonIndex);
    // The button's index takes the integer parameter, so whether it is held travels in the object
    // parameter.
    parameter->objParameter = isHeld;
    CoreEntry::gEventMgr()->TriggerEvent(GE_EU_ONPROCESSING_SKILLBUTTON, parameter);
}

// --- Cooldowns

const SkillCastMgr::SkillCDData* SkillCastMgr::FindLastCooldown(int32_t skillID) const {
    return engine::Find(m_skillCDCoolDict, skillID);
}

const SkillCastMgr::ShareCDData* SkillCastMgr::FindLastGroupCooldown(int32_t groupID) const {
    return engine::Find(m_SkillShareCDMap, groupID);
}

bool SkillCastMgr::InCDCoolState(int32_t skillId) {
    // Without a player each skill counts as barred, so callers needn't test for him. The requests
    // close the gap between asking the server and its answer, when no cooldown has started yet.
    return !Player() || IsInCoolDownTime(skillId) || IsInShareCDTime(skillId) || IsSkillOrGroupRequested(skillId);
}

void SkillCastMgr::OnAsked(int32_t requestedSkillID) {
    const ConfigRow skill = GetCurSkillDesc(requestedSkillID);
    if (!skill) return;
    // Requests whose two periods are both over are cleared out here, which keeps the list short.
    std::erase_if(m_castRequests,
                  [](const Request& request) { return !request.skillRequest && !request.groupRequest; });
    const auto makeRequest = [&](const char* cooldown) {
        // A request bars the skill for its cooldown, but for 5 seconds at most: 1500 in the table
        // gives 1.5 seconds, and 8000 gives 5. The group has a period of its own.
        return PendingRequest(std::min(skill->Get<int32_t>(cooldown) / 1000.0, answerTimeout));
    };
    m_castRequests.push_back(
        {requestedSkillID, skill->Get<int32_t>("group_cd_id"), makeRequest("cd"), makeRequest("group_cd")});
}

bool SkillCastMgr::IsSkillOrGroupRequested(int32_t skillID) {
    if (m_castRequests.empty()) return false;
    // Group 0 means no group; without the test for it, skills without a group would bar one
    // another. With a cd of 3000 and a group_cd of 1000, a request bars the rest of its group for
    // 1 second and the skill itself for 3.
    const int32_t group = GetGroup_cd_idBySkillID(skillID);
    return std::ranges::any_of(m_castRequests, [&](const Request& request) {
        return (request.skillID == skillID && request.skillRequest) ||
               (group != 0 && request.groupID == group && request.groupRequest);
    });
}

void SkillCastMgr::RemoveRefusedRequest(const MsgData_sCastMagic& refusal) {
    // The server has refused the cast, so no cooldown will follow and the skill and its group are
    // free at once.
    std::erase_if(m_castRequests, [&](const Request& request) { return request.skillID == refusal.SkillID; });
}

bool SkillCastMgr::IsInCoolDownTime(int32_t skillID) const {
    const SkillCDData* skill = FindLastCooldown(skillID);
    // An entry stays after its time is over, so the comparison decides and not its presence. At
    // exactly the full length the skill still counts as cooling.
    return skill && MillisecondsSince(skill->fBeginTime) <= skill->iCDCoolTime;
}

bool SkillCastMgr::IsInShareCDTime(int32_t nSkillID) {
    int32_t id = GetGroup_cd_idBySkillID(nSkillID);
    const ShareCDData* group = id != 0 ? FindLastGroupCooldown(id) : nullptr;
    return group && MillisecondsSince(group->fSkillTime) <= group->cdTime;
}

bool SkillCastMgr::GetSkillCDData(int32_t, int32_t skillId, SkillCDData& data) const {
    const SkillCDData* skill = FindLastCooldown(skillId);
    // If the skill has never cooled, data stays as the caller passed it and the result is false.
    if (skill) data = *skill;
    return skill;
}

float SkillCastMgr::QuerySkillCDOverTime(int32_t skillID) const {
    const SkillCDData* skill = FindLastCooldown(skillID);
    return skill ? MillisecondsLeft(skill->iCDCoolTime, skill->fBeginTime) : 0;
}

float SkillCastMgr::GetSkillCDBegin(int32_t skillId) const {
    const SkillCDData* skill = FindLastCooldown(skillId);
    return skill ? static_cast<float>(skill->fBeginTime) : 0;
}

int32_t SkillCastMgr::GetSkillCDTime(int32_t skillId) const {
    const SkillCDData* skill = FindLastCooldown(skillId);
    return skill ? skill->iCDCoolTime : 0;
}

int32_t SkillCastMgr::GetGroup_cd_idBySkillID(int32_t skillId) {
    auto cached = m_ShareCDCfgCache.find(skillId);
    if (cached != m_ShareCDCfgCache.end()) return cached->second;
    ConfigRow skill = GetCurSkillDesc(skillId);
    // A group is read from the table once and then kept, even if it is 0. An unknown skill also
    // gives 0, but this isn't kept, so the next call looks again.
    return skill ? m_ShareCDCfgCache[skillId] = skill->Get<int32_t>("group_cd_id") : 0;
}

float SkillCastMgr::QueryShareCDOverTime(int32_t skillID) {
    const ShareCDData* group = FindLastGroupCooldown(GetGroup_cd_idBySkillID(skillID));
    return group ? MillisecondsLeft(group->cdTime, group->fSkillTime) : 0;
}

float SkillCastMgr::GetShareSkillCDBegin(int32_t skillId) {
    const ShareCDData* group = FindLastGroupCooldown(GetGroup_cd_idBySkillID(skillId));
    return group ? static_cast<float>(group->fSkillTime) : 0;
}

int32_t SkillCastMgr::GetShareSkillCDTime(int32_t skillID) {
    const ShareCDData* group = FindLastGroupCooldown(GetGroup_cd_idBySkillID(skillID));
    return group ? group->cdTime : 0;
}

int32_t SkillCastMgr::GetShareSkillCDTime(const ConfigRow& skillDesc) const {
    // The group comes straight from the row that the caller already has, without the cache.
    const ShareCDData* group = FindLastGroupCooldown(Column<int32_t>(skillDesc, "group_cd_id"));
    return group ? group->cdTime : 0;
}

ConfigRow SkillCastMgr::GetCurSkillDesc(int32_t skillID) const { return SkillRow(skillID); }

// --- Messages of the server

SkillCastMgr::SkillCDData& SkillCastMgr::StartCooldown(int32_t skillID, int32_t milliseconds) {
    // Creates the entry when the skill cools for the first time.
    SkillCDData& skill = m_skillCDCoolDict[skillID];
    skill.iCDCoolTime = milliseconds;
    // A length of 0 ends a running cooldown, since more than 0 milliseconds have passed since its
    // start. The start and hasCooled then stay as they were.
    if (milliseconds > 0) {
        skill.hasCooled = true;
        skill.fBeginTime = GameTime();
    }
    return skill;
}

void SkillCastMgr::OnMagicCollDown(const MsgData_sCooldown& cooldown) {
    // Held by a Ref because listeners of the first event below can remove the player; he is tested
    // again before the second one.
    engine::Ref<ActorObj> player = Player();
    int32_t skillID = cooldown.SkillID;
    // The answer settles the request, and from here on the real cooldown bars the skill. Messages
    // about other casters leave the player's requests alone.
    if (player && cooldown.CasterID == player->ServerID)
        std::erase_if(m_castRequests, [&](const Request& request) { return request.skillID == skillID; });
    if (!StartCooldown(skillID, cooldown.CD).hasCooled || !player || cooldown.CasterID != player->ServerID) return;
    SetShareCoolDownTime(skillID, cooldown.GroupID, cooldown.GroupCD);
    player->Cooldowns().StartGroup(skillID, cooldown.GroupID, cooldown.GroupCD);
    RaiseCooldownEvent(skillID, *player);
    if (!player) return;
    auto parameter = IntParameter(skillID, player->Casts().CurrentSkillID, player->EntityID);
    parameter->goParameter = &player->Owner();
    CoreEntry::gEventMgr()->TriggerEvent(GE_RESPOND_CAST_SKILL_SUCCESS, parameter);
}

void SkillCastMgr::RaiseCooldownEvent(int32_t skillID, const ActorObj& player) {
    CoreEntry::gEventMgr()->TriggerEvent(GE_EU_ONSKILLCOOLDOWN, IntParameter(0, skillID, player.EntityID));
}

void SkillCastMgr::OnSkillCDList(const MsgData_sSkillCDList& list) {
    // The lengths count from the arrival of the list. No events are raised here; UpdateSkillCD can
    // raise them for the skills that have cooled.
    for (const auto& item : list.items) StartCooldown(item->skillID, item->cdTime);
}

void SkillCastMgr::SetShareCoolDownTime(int32_t skillID, int32_t GroupId, int32_t GroupCD) {
    int32_t group = GetGroup_cd_idBySkillID(skillID);
    if (GroupId != group)
        log::Info("服务器技能cd组与客户端cd组不一致skillid:{0} 服务器：groupId:{1}  客户端groupid:{2}", skillID,
                  GroupId, group);
    // Kept under the client's group even if the server names another, because the lookups here
    // find the group through the client's table. A later cast from the same group overwrites the
    // entry.
    m_SkillShareCDMap[group] = {skillID, GameTime(), GroupCD};
}

void SkillCastMgr::UpdateShareCDOverTime() {
    // Only groups are removed. The entries of single skills stay, and UpdateSkillCD goes by them.
    std::erase_if(m_SkillShareCDMap,
                  [](const auto& group) { return MillisecondsSince(group.second.fSkillTime) >= group.second.cdTime; });
}

void SkillCastMgr::UpdateSkillCD() {
    engine::Ref<ActorObj> player = Player();
    // The ids are collected first: a listener may start a cooldown, and a new entry in the
    // dictionary could upset a loop over it.
    std::vector<int32_t> cooling;
    for (const auto& [id, skill] : m_skillCDCoolDict) {
        if (skill.hasCooled) cooling.push_back(id);
    }
    for (int32_t id : cooling) {
        // Tested for each id, because a listener may have removed the player.
        if (player) RaiseCooldownEvent(id, *player);
    }
}

}  // namespace QEND
