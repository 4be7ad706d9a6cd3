// The main player's guild.
#pragma once

#include <string>
#include <vector>

#include "data/DataMgr.h"
#include "net/msg/Guild.h"

namespace QEND {

class GuildData : public DataMgr<GuildData> {
public:
    static void Describe(engine::Type<GuildData>& type);

    void RegisterNetMsg();

    engine::Ptr<MsgData_sQueryMyGuildInfo> GuildInfo;  // none until the server has told
    std::string GuildName;                             // without the server's number; empty without a guild
    std::vector<engine::Ptr<MsgData_sRespGuildMemsVo>> MemberList;

    int64_t GuildID() const { return GuildInfo ? GuildInfo->GuidId : 0; }
    bool IsInGuild(int64_t id) const;

private:
    void OnGuildInfo(MsgData_sQueryMyGuildInfo& msg);
    void OnMemberList(MsgData_sQueryMyGuildMems& msg);
    template <class T, GameEvent event>
    void OnLeave(T& msg);
    void OnKickMember(MsgData_sKickGuildMemeber& msg);
};

}  // namespace QEND
