#include "data/GuildData.h"

#include <algorithm>

#include "data/PlayerData.h"
#include "data/Tell.h"
#include "net/NetMgr.h"
#include "net/NetMsgDef.h"

namespace QEND {

void GuildData::Describe(engine::Type<GuildData>& type) {
    type.State("GuildInfo", &GuildData::GuildInfo)
        .State("GuildName", &GuildData::GuildName)
        .State("MemberList", &GuildData::MemberList)
        .Property("GuildID", &GuildData::GuildID)
        .Method("IsInGuild", &GuildData::IsInGuild);
}

// He quits, or the guild is dissolved.
template <class T, GameEvent event>
void GuildData::OnLeave(T& msg) {
    if (msg.Result == 0) Forget();
    Tell(event, msg.Result);
}

void GuildData::RegisterNetMsg() {
    Hear<&GuildData::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
    Hear<&GuildData::OnGuildInfo>(NetMsgDef::S_GUILD_INFO);
    Hear<&GuildData::OnMemberList>(NetMsgDef::S_GUILD_MEMBER_LIST);
    Hear<&GuildData::OnLeave<MsgData_sQuitGuild, GE_GUILD_QUIT>>(NetMsgDef::S_GUILD_QUIT);
    Hear<&GuildData::OnLeave<MsgData_sDismissGuild, GE_GUILD_DISMISS>>(NetMsgDef::S_GUILD_DISMISS);
    Hear<&GuildData::OnKickMember>(NetMsgDef::S_GUILD_KICK_MEMBER);
}

bool GuildData::IsInGuild(int64_t id) const {
    return GuildID() != 0 && std::ranges::any_of(MemberList, [id](const auto& member) { return member->Gid == id; });
}

void GuildData::OnGuildInfo(MsgData_sQueryMyGuildInfo& msg) {
    GuildInfo = engine::Ptr<MsgData_sQueryMyGuildInfo>(&msg);
    int32_t server = 0;
    GuildName = PlayerData::GetPlayerName(msg.GuildName, server);
    Tell(GE_GUILD_INFO);
    MsgData_cQueryMyGuildMems request;
    if (msg.GuidId != 0) CoreEntry::netMgr()->send(NetMsgDef::C_GUILD_QUERY_MY_MEMBER, &request);
}

void GuildData::OnMemberList(MsgData_sQueryMyGuildMems& msg) {
    MemberList = msg.GuildMemList;
    Tell(GE_GUILD_MEMBER_LIST);
}

void GuildData::OnKickMember(MsgData_sKickGuildMemeber& msg) {
    auto parameter = Numbers(msg.Result);
    parameter->longParameter = msg.MemGid;
    auto member = std::ranges::find_if(MemberList, [&](const auto& one) { return one->Gid == msg.MemGid; });
    if (msg.Result == 0 && msg.MemGid == PlayerData::Instance().RoleID) {
        Forget();
    } else if (msg.Result == 0 && member != MemberList.end()) {
        parameter->objParameter = engine::ToValue(*member);
        MemberList.erase(member);
    }
    Tell(GE_GUILD_KICK_MEMBER, parameter);
}

}  // namespace QEND
