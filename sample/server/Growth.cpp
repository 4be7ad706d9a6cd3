#include "server/Growth.h"

#include "data/PlayerData.h"
#include "net/NetMsgDef.h"
#include "server/Client.h"
#include "server/World.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

constexpr double growEvery = 2;  // seconds

void SendPkRule(const Role& role) {
    QEND::MsgData_sSetPKRule rule;
    rule.ID = role.pkMode;
    role.client->Send(NetMsgDef::S_SET_PK_RULE, rule);
}

// Gives what has changed.
Attributes Learn(Role& role, double experience, const GrowthData& growth) {
    Attributes changed;
    auto change = [&](QEND::EStatType type, double value) { changed[type] = role.attributes[type] = value; };
    auto level = static_cast<size_t>(role.attributes[QEND::eaLevel]);
    if (level < 1 || level > growth.next.size()) return changed;  // there is no further one
    experience += role.attributes[QEND::eaExp];
    if (experience >= growth.next[level - 1]) {
        experience -= growth.next[level - 1];
        change(QEND::eaLevel, static_cast<double>(level + 1));
        for (auto [type, gain] : growth.gains) change(type, role.attributes[type] + gain);
        change(QEND::eaHp, role.attributes[QEND::eaMaxHp]);
    }
    change(QEND::eaExp, experience);
    return changed;
}

}  // namespace

void SendProfile(const World& world, const Role& role) {
    QEND::MsgData_sMeInfo profile;
    profile.RoleID = role.id;
    profile.RoleName = role.name;
    profile.Job = role.job;
    profile.Icon = role.icon;
    role.client->Send(NetMsgDef::S_MEINFO, profile);
    SendAttributes(role, role.attributes);
    QEND::MsgData_sWorldLevel level;
    level.level = world.data.growth.worldLevel;
    role.client->Send(NetMsgDef::S_WORLDLEVEL, level);
    SendPkRule(role);
}

void SendAttributes(const Role& role, const Attributes& attributes) {
    QEND::MsgData_sRoleAttrInfoNotify notify;
    notify.RoleID = role.id;
    notify.ObjectType = QEND::EnEntType_Player;
    notify.AttrCount = static_cast<uint32_t>(attributes.size());
    for (auto [type, value] : attributes) {
        auto attribute = engine::New<QEND::MsgData_sClientAttr>();
        attribute->AttrType = static_cast<int8_t>(type);
        attribute->AttrValue = value;
        notify.AttrList.push_back(std::move(attribute));
    }
    role.client->Send(NetMsgDef::S_ROLEATTRINFO, notify);
}

void Grow(World& world) {
    if (world.now < world.growsAt) return;
    world.growsAt = world.now + growEvery;
    for (Map& map : world.maps) {
        for (Role* role : map.roles) {
            if (!role->shown || !role->client) continue;
            Attributes changed = Learn(*role, world.data.growth.experience * growEvery, world.data.growth);
            if (!changed.empty()) SendAttributes(*role, changed);
        }
    }
}

void SetPkRule(World&, Client& client, const QEND::MsgData_cSetPKRule& request) {
    if (request.ID >= QEND::PKMode::PK_MODE_PEACE && request.ID <= QEND::PKMode::PK_MODE_ALLY)
        client.role->pkMode = request.ID;
    SendPkRule(*client.role);
}

}  // namespace sample
