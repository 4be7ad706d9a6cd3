/*
 * Changes what a role is worth in numbers and tells its game the new values. Private values such
 * as gold go straight to the role's own client, while gains that affect strength are stored,
 * PowerOf is worked out from the stored values, and the result goes through SetAttributes.
 * ReplaceGains builds on AddAttributes by passing it only the difference between old and new
 * gains. Messages carry new totals, not changes, apart from the notice of gained experience.
 */
#include "server/Growth.h"

#include <cmath>

#include "data/PlayerData.h"
#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/Activity.h"
#include "net/msg/Arena.h"
#include "server/Client.h"
#include "server/Fight.h"
#include "server/View.h"
#include "server/World.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

}  // namespace

// Sends what EffectivePkMode returns, not the stored pkMode. The role must have a client; unlike
// SendAttributes, this doesn't check.
void SendPkRule(const Role& role) {
    QEND::MsgData_sSetPKRule rule;
    rule.ID = EffectivePkMode(role);
    role.client->Send(NetMsgDef::S_SET_PK_RULE, rule);
}

void SendProfile(const World& world, const Role& role) {
    QEND::MsgData_sMeInfo profile;
    profile.RoleID = role.id;
    profile.RoleName = role.name;
    profile.Job = role.job;
    profile.Icon = role.icon;
    role.look.WriteTo(profile);
    profile.GuanZhi = role.look.rank;
    profile.ShenBing = role.look.divine;
    profile.PiFengLevel = role.look.cloak;
    role.client->Send(NetMsgDef::S_MEINFO, profile);
    SendAttributes(role, role.attributes);
    QEND::MsgData_sWorldLevel level;
    level.level = world.data.growth.worldLevel;
    role.client->Send(NetMsgDef::S_WORLDLEVEL, level);
    SendPkRule(role);
}

QEND::MsgData_sRoleAttrInfoNotify AttributesMessage(const Entity& entity, const Attributes& attributes) {
    QEND::MsgData_sRoleAttrInfoNotify notify;
    notify.RoleID = entity.id;
    notify.ObjectType = static_cast<int8_t>(entity.kind);
    notify.AttrCount = static_cast<uint32_t>(attributes.size());
    for (auto [type, value] : attributes) {
        auto attribute = engine::New<QEND::MsgData_sClientAttr>();
        attribute->AttrType = static_cast<int8_t>(type);
        attribute->AttrValue = value;
        notify.AttrList.push_back(std::move(attribute));
    }
    return notify;
}

void SendAttributes(const Role& role, const Attributes& attributes) {
    if (role.client) role.client->Send(NetMsgDef::S_ROLEATTRINFO, AttributesMessage(role, attributes));
}

void AddPrivateAttributes(Role& role, const Attributes& gains) {
    Attributes changed;
    // Collects totals, not gains: with 100 gold and a gain of -30, 70 is stored and sent.
    for (auto [type, gain] : gains) changed[type] = role.attributes[type] += gain;
    SendAttributes(role, changed);
}

bool SpendGold(Role& role, double price) {
    // A price equal to what the role has is accepted and leaves 0.
    if (role.Get(QEND::eaUnbindGold) < price) return false;
    AddPrivateAttributes(role, {{QEND::eaUnbindGold, -price}});
    return true;
}

double PowerOf(const World& world, const Attributes& attributes) {
    double power = 0;
    for (auto [type, worth] : world.data.growth.powerPerPoint) power += worth * engine::Lookup(attributes, type);
    return std::floor(power);
}

void AddAttributes(const World& world, Role& role, const Attributes& gains, double times) {
    Attributes changed;
    for (auto [type, gain] : gains) changed[type] = role.attributes[type] = role.Get(type) + gain * times;
    // Health never exceeds the new maximum: 500 becomes 450 when the maximum falls to 450. A
    // higher maximum doesn't heal.
    if (changed.contains(QEND::eaMaxHp)) changed[QEND::eaHp] = std::min(role.Get(QEND::eaHp), changed[QEND::eaMaxHp]);
    if (changed.empty()) return;
    // The loop has already stored the new values in the role, which PowerOf needs here.
    changed[QEND::eaPower] = PowerOf(world, role.attributes);
    SetAttributes(role, changed);
}

void Add(Attributes& sum, const Attributes& gains, double times) {
    for (auto [type, gain] : gains) sum[type] += gain * times;
}

void ReplaceGains(const World& world, Role& role, TemporaryGains& applied, const Attributes& newGains) {
    Attributes changed = newGains;
    // Old gains of 10 and 50 against new ones of 15 and none give +5 and -50. Applying the
    // difference in one go keeps health from being cut by a maximum that drops and comes back at
    // once.
    if (applied) Add(changed, *applied, -1);
    // If nothing differs, the map ends up empty and AddAttributes returns without sending.
    std::erase_if(changed, [](const auto& gain) { return gain.second == 0; });
    applied = newGains;
    AddAttributes(world, role, changed);
}

void GainExperience(const World& world, Role& role, double experience) {
    const GrowthData& growth = world.data.growth;
    auto level = static_cast<size_t>(role.Get(QEND::eaLevel));
    // Entry level - 1 holds the cost of leaving that level, so a role may rise to one level above
    // the number of entries. From there on, experience is dropped.
    if (level < 1 || level > growth.levelExperience.size()) return;  // there is no further one
    if (role.client) {
        QEND::MsgData_sAddExpInfo gain;
        gain.exp = experience;
        role.client->Send(NetMsgDef::S_AddExpInfo, gain);
    }
    experience += role.Get(QEND::eaExp);
    Attributes grown;
    // With costs of 100 and 200, a level 1 role that has 50 and gains 300 goes from 350 to 250 to
    // 50, and ends at level 3.
    for (; level <= growth.levelExperience.size() && experience >= growth.levelExperience[level - 1]; ++level) {
        experience -= growth.levelExperience[level - 1];
        // The first level gained starts from the role's current value, and later ones add to that:
        // 10 with a gain of 2 is 14 after two levels.
        for (auto [type, gain] : growth.gains) grown.try_emplace(type, role.Get(type)).first->second += gain;
    }
    role.attributes[QEND::eaExp] = experience;
    SendAttributes(role, {{QEND::eaExp, experience}});
    if (grown.empty()) return;
    grown[QEND::eaLevel] = static_cast<double>(level);
    // A new level heals fully, but must not give health to a dead role.
    if (!role.dead) grown[QEND::eaHp] = grown[QEND::eaMaxHp];
    SetAttributes(role, grown);
    // Sent separately, since PowerOf reads the role's attributes and so needs the grown ones
    // stored first.
    SetAttributes(role, {{QEND::eaPower, PowerOf(world, role.attributes)}});
    SendSkills(world, role);
}

void SendStrongestRoleStatue(World& world, Client& client) {
    // The search begins with the client's own role, which must be set, and only a greater power
    // replaces it, so he wins a tie. Roles of players who are offline count, too.
    const Role* strongest = client.role;
    for (const auto& [name, account] : world.accounts) {
        for (const Role& role : account.roles) {
            if (role.Get(QEND::eaPower) > strongest->Get(QEND::eaPower)) strongest = &role;
        }
    }
    auto statue = engine::New<QEND::MsgData_sSceneStatueData>();
    statue->Type = 1;
    statue->RoleId = strongest->id;
    statue->Name = strongest->name;
    statue->Level = strongest->GetInt(QEND::eaLevel);
    statue->Prof = strongest->job;
    statue->Weapon = strongest->look.weapon;
    statue->Dress = strongest->look.dress;
    statue->FashionClothes = strongest->look.VisibleFashion();
    statue->Wing = strongest->look.wing;
    statue->ShenBin = strongest->look.divine;
    QEND::MsgData_sStatueInfo list;
    list.Count = 1;
    list.Statues.push_back(std::move(statue));
    client.Send(NetMsgDef::S_StatueInfo, list);
}

void SetPkRule(World&, Client& client, const QEND::MsgData_cSetPKRule& request) {
    if (request.ID == QEND::PKMode::PK_MODE_PEACE || request.ID == QEND::PKMode::PK_MODE_TEAM)
        client.role->pkMode = request.ID;
    // Other modes are ignored, yet the answer goes out regardless, so the game learns which rule
    // holds.
    SendPkRule(*client.role);
}

}  // namespace sample
