// The main player's guild: its members and their offices, its resources and skills, the applications, and its ally.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "data/DataMgr.h"
#include "net/msg/Guild.h"

namespace QEND {

// Offices, the highest last.
enum GuildPos : int32_t {
    GUILD_POS_MEM = 1,
    GUILD_POS_ELITE,
    GUILD_POS_ELDER,
    GUILD_POS_DEPUTE_MASTER,
    GUILD_POS_MASTER,
    GUILD_POS_All
};

// The rights that an office may have. The panels check them, and the server decides.
enum GuildAuthority : int32_t {
    GUILD_AUTHORITY_APPOINTMENTL = 1,
    GUILD_AUTHORITY_INVITATIONL,
    GUILD_AUTHORITY_INVITATION_VERIFYL,
    GUILD_AUTHORITY_EXPELL,
    GUILD_AUTHORITY_MOD_NOTICEL,
    GUILD_AUTHORITY_WARL,
    GUILD_AUTHORITY_REWARDL,
    GUILD_AUTHORITY_SKILL_LVL,
    GUILD_AUTHORITY_DISMISSL,
    GUILD_AUTHORITY_ACTIVITYL,
    GUILD_AUTHORITY_AUTO_VERIFYL,
    GUILD_AUTHORITY_LEVELUPL,
    GUILD_AUTHORITY_IMPEACHMENTL,
    GUILD_AUTHORITY_BANKAPPROVEL,
    GUILD_AUTHORITY_BOSSL
};

// The kinds of events in the guild's history.
enum GuildEvent : int32_t {
    GUILD_EVENT_ADDMEM = 1,
    GUILD_EVENT_DELMEM,
    GUILD_EVENT_CHANGE_POS,
    GUILD_EVENT_LEVELUP,
    GUILD_EVENT_LEARN_SKILL,
    GUILD_EVENT_CONTRIBUTE,
    GUILD_EVENT_KICK
};

class GuildData : public DataMgr<GuildData> {
public:
    using Member = engine::Ptr<MsgData_sRespGuildMemsVo>;
    using Ids = std::vector<int64_t>;

    static void Describe(engine::Type<GuildData>& type);

    void RegisterNetMsg();
    // Called when the player has no guild any more. AidInfo and PrayInfos stay until the next guild sends its own.
    void ClearData();

    // --- The guild

    engine::Ptr<MsgData_sQueryMyGuildInfo> GuildInfo;  // null until the server has sent it
    std::string GuildName;                             // without the server's number; empty without a guild
    std::string Notice;
    std::vector<engine::Ptr<MsgData_sRespGuildEventVo>> EventList;
    engine::Ptr<MsgData_sBackAidInfo> AidInfo;
    engine::Ptr<MsgData_sBackAidBapInfo> TempAidAttr;  // refined attributes, until the player takes or leaves them
    std::array<int32_t, 3> PrayState{};                // 1 for each prayer that the player has said
    std::vector<engine::Ptr<MsgData_sPrayVo>> PrayInfos;
    engine::Ptr<MsgData_sQueryAllianceGuildInfo> AllianceInfo;

    int64_t GuildID() const { return GuildInfo ? GuildInfo->GuidId : 0; }
    // Returns 0 for a resource that the guild does not have.
    int32_t GetResNumber(int32_t id) const;
    int32_t GetGuildSkill(int32_t number) const;  // `number` counts from 1; 0 if there is no such skill

    // --- Members, sorted when their list comes: who is online, then by office, then by level

    std::vector<Member> MemberList;
    float UpdateMemberTime = 0;  // when the list came, in seconds since the start
    static int32_t CompareMember(const MsgData_sRespGuildMemsVo& a, const MsgData_sRespGuildMemsVo& b);

    bool IsInGuild(int64_t id) const { return GuildID() != 0 && GetMemberInfo(id); }
    // Returns null for players of other guilds.
    Member GetMemberInfo(int64_t id) const;
    Member MasterInfo() const;
    int64_t MasterID() const;
    std::string MasterName() const;
    int32_t GetGuildAllMembersCount() const { return static_cast<int32_t>(MemberList.size()); }
    int32_t GetGuildMemberOnlines() const;
    void SetMemberPos(int64_t id, int32_t pos);

    // --- Applications

    std::vector<engine::Ptr<MsgData_sRespGuildApplysVo>> ApplysList;
    // from guilds that want to be allies
    std::vector<engine::Ptr<MsgData_sRespGuildAllianceApplysVo>> AllianceApplysList;
    void RemoveApplyInfo(int64_t id);
    void RemoveAllianceApplyInfo(int64_t id);

    // --- Requests. The panels and the server know what `op` means

    void SendGuildListRequest(int32_t page, int32_t pagesize, bool onlyautoagree) {
        Send<MsgData_cQueryGuildList>(page, pagesize, onlyautoagree);
    }
    // Asks for a guild; 0 and 1 stand for the player's own.
    void SendQueryGuildInfoRequest(int64_t id);
    void SendQueryGuildMemberRequest() { Send<MsgData_cQueryMyGuildMems>(); }
    void SendQueryGuildEventRequest() { Send<MsgData_cQueryMyGuildEvent>(); }
    // Founds a guild. Returns false if a text is too long. It is not sent then, since a part of it would be another
    // name, and the player is told so.
    bool SendCreateGuildRequest(const std::string& name, const std::string& notice);
    // Changes the guild's notice. Returns false if the text is too long. It is not sent then, and the player is told
    // so.
    bool SendChangeNoticeRequest(const std::string& notice);
    void SendSearchRequest(int32_t type, int32_t pagesize, const std::string& name);
    void SendQuitGuildRequest() { Send<MsgData_cQuitGuild>(); }
    void SendDismissGuildRequest() { Send<MsgData_cDismissGuild>(); }
    void SendLevelUpGuildRequest() { Send<MsgData_cLvUpGuild>(); }
    void SendLevelUpGuildSkillRequest(int32_t group) { Send<MsgData_cLvUpGuildSkill>(group); }
    void SendChangePosRequest(int64_t id, int32_t pos) { Send<MsgData_cChangeGuildPos>(id, pos); }
    void SendVerifyApplyRequest(int32_t op, const Ids& ids);
    void SendVerifyOneApplyRequest(int32_t op, int64_t id) { SendVerifyApplyRequest(op, {id}); }
    void SendKickMemeberRequest(int64_t id) { Send<MsgData_cKickGuildMem>(id); }
    void SendApplyGuildRequest(int64_t id, int32_t op) { Send<MsgData_cApplyGuild>(id, op); }
    void SendInviteRequest(int64_t id) { Send<MsgData_cInviteToGuild>(id); }
    void SendInviteResultRequest(int64_t id, int32_t op) { Send<MsgData_cInviteToGuildResult>(id, op); }
    void SendSetAutoVerifyRequest(int8_t autoagree, int32_t level);
    void SendQueryApplyListRequest();
    void SendChangeLeaderRequest(int64_t id) { Send<MsgData_cChangeLeader>(id); }
    void SendContributeRequest(int32_t item, int32_t count) { Send<MsgData_cGuildContribute>(item, count); }
    void SendLevelUpMySkillRequest(int32_t group) { Send<MsgData_cLevelUpMyGuildSkill>(group); }
    // Asks for an alliance; 0 stands for the player's own guild.
    void SendGuildAllianceRequest(int64_t id) { Send<MsgData_cCreateAlliance>(id == 0 ? GuildID() : id); }
    void SendQueryAllianceApplysRequest();
    void SendAllianceApplysVerifyRequest(int32_t op, const Ids& ids);
    void SendAidOPRequest(int32_t op);
    void SendAidInfoRequest() { Send<MsgData_cReqAidInfo>(); }
    void SendAidBapRequest() { Send<MsgData_cReqUnionBapAid>(); }
    void SendAidLevelUpRequest() { Send<MsgData_cReqAidUpLevel>(); }
    void SendPrayInfoRequest() { Send<MsgData_cReqGetUnionPray>(); }
    void SendPrayOPRequest(int32_t id) { Send<MsgData_cReqUnionPray>(id); }
    void SendGuildReward() { Send<MsgData_cGuildReward>(); }

private:
    void OnGuildList(MsgData_sGuildList& msg);
    void OnGuildInfo(MsgData_sQueryMyGuildInfo& msg);
    void OnMemberList(MsgData_sQueryMyGuildMems& msg);
    void OnEventList(MsgData_sQueryMyGuildEvent& msg);
    void OnCreate(MsgData_sCreateGuildRet& msg);
    void OnUpdate(MsgData_sUpdateGuildInfo& msg);
    // Only raises the event: MasterName() reads the list of members.
    void OnUpdateMaster(MsgData_sUpdateGuildMasterName& msg);
    void OnUpdateNotice(MsgData_sUpdateGuildNotice& msg);
    void OnBeInvited(MsgData_sNotifyBeInvitedGuild& msg);
    void OnOtherInfo(MsgData_sQueryOtherGuildInfo& msg);
    void OnApplyList(MsgData_sQueryMyGuildApplys& msg);
    void OnApply(MsgData_sApplyGuild& msg);
    void OnApplyNumber(MsgData_sGuildReplyCountTip& msg);
    void OnVerifyApply(MsgData_sVerifyGuildApply& msg);
    // Called when the player has left his guild, or when it was dissolved. A refused request only raises the event.
    template <class T, GameEvent event>
    void OnLeave(T& msg);
    void OnLevelUp(MsgData_sLevelUpGuild& msg);
    void OnLevelUpSkill(MsgData_sLvUpGuildSkill& msg);
    void OnChangePos(MsgData_sChangeGuildPos& msg);
    void OnKickMember(MsgData_sKickGuildMemeber& msg);
    void OnChangeLeader(MsgData_sChangeLeader& msg);
    void OnContribute(MsgData_sGuildContribute& msg);
    void OnLevelUpMySkill(MsgData_sLevelUpMyGuildSkill& msg);
    void OnAidInfo(MsgData_sBackAidInfo& msg);
    void OnAidBap(MsgData_sBackAidBapInfo& msg);
    void OnAidLevelUpResult(MsgData_sBackAidUpLevelInfo& msg);
    void OnUpdateMyInfo(MsgData_sUpdateMyGuildMemInfo& msg);
    void OnPrayInfo(MsgData_sGetUnionPray& msg);
    void OnPray(MsgData_sUnionPray& msg);
    void OnCreateAlliance(MsgData_sCreateAlliance& msg);
    void OnDismissAlliance(MsgData_sDismissGuildAlliance& msg);
    void OnAllianceApplyList(MsgData_sQueryGuildAllianceApplys& msg);
    void OnAllianceInfo(MsgData_sQueryAllianceGuildInfo& msg);
    void OnAllianceVerifyApply(MsgData_sGuildAllianceVerify& msg);
    void OnPowerChange(MsgData_sGuildMilitary& msg);
    void OnReward(MsgData_sGuildReward& msg);
    void SetApplyNum(size_t number);
    engine::Ptr<MsgData_sRespGuildSkillVo> FindSkill(int32_t positionFromOne) const;
};

}  // namespace QEND
