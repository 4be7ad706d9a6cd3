/*
 * Answers a player who asks about another one, and notes when a phone offers a push token.
 * SendProfileOnRequest first sends whether the role was found, then, if the basic part was asked
 * for, the message that ProfileMessage builds from the role's attributes, look and worn items. The
 * handler table ties both requests to their functions and is handed out through the feature at the
 * end.
 */
#include "server/Profile.h"

#include <algorithm>

#include "data/OtherPlayerData.h"
#include "engine/base/Log.h"
#include "net/NetMsgDef.h"
#include "net/msg/Login.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Equipment.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

QEND::MsgData_sOtherHumanBSInfoRet ProfileMessage(const World& world, const Role& role) {
    QEND::MsgData_sOtherHumanBSInfoRet info;
    info.Type = QEND::INFO_TYPE_BASIC;
    info.RoleID = role.id;
    info.RoleName = role.name;
    info.Prof = role.job;
    info.Level = role.GetInt(QEND::eaLevel);
    info.HP = role.GetInt(QEND::eaHp);
    info.MaxHP = role.GetInt(QEND::eaMaxHp);
    info.Power = role.GetInt(QEND::eaPower);
    info.VIPLevel = role.GetInt(QEND::eaVipLevel);
    role.look.WriteTo(info);
    info.ShenBing = role.look.divine;
    info.GuanZhi = role.look.rank;
    for (const Item& item : role.items) {
        if (item.bag != BAG_WORN) continue;
        auto worn = engine::New<QEND::MsgData_sOtherHumanItemEquipVO>();
        worn->TID = item.id;
        // The strengthening level belongs to the slot, not to the item, so it is looked up by the
        // position at which the item is worn.
        worn->StrenLevel = SlotLevelOf(world, role, item.pos);
        worn->GroupId = world.data.items.at(item.id).set;
        info.ItemEquipList.push_back(std::move(worn));
    }
    // Taken after the loop, so that the count matches the list that goes out with it.
    info.ItemEquipCount = static_cast<uint32_t>(info.ItemEquipList.size());
    return info;
}

void SendProfileOnRequest(World& world, Client& client, const QEND::MsgData_cOtherHumanInfo& request) {
    const Role* role = world.FindRole(request.RoleID);
    QEND::MsgData_sOtherHumanInfoRet reply;
    reply.Result = role ? 0 : 1;
    client.Send(NetMsgDef::S_OTHER_PLAYER_INFO, reply);
    // Type is a set of flags, so the basic part is sent even when others are asked for with it.
    if (role && request.Type & QEND::INFO_TYPE_BASIC)
        client.Send(NetMsgDef::S_OTHER_PLAYER_BASE, ProfileMessage(world, *role));
}

// A real server would keep the token, and reach the player by push messages while he is away. This one has nowhere to
// send them.
void LogPushToken(World&, Client&, const QEND::MsgData_cDeviceTokenInfo&) {
    engine::log::Info("server: a player's phone can be reached by push");
}

constexpr Handler profileHandlers[] = {
    {NetMsgDef::C_DeviceTokenInfo, Needs::Role, Call<LogPushToken>},
    {NetMsgDef::C_OTHER_PLAYER_INFO, Needs::Role, Call<SendProfileOnRequest>},
};

}  // namespace

const Feature profile{.name = "profile", .handlers = profileHandlers};

}  // namespace sample
