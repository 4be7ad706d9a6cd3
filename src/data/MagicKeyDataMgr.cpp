/*
 * Stores what the server tells about magic keys, gods and refining results, and answers questions
 * about them and about the config of each kind of key. Keys are filed under the guid of their bag
 * item, so joining them with BagData shows which ones are worn. Two events lead to skills: one
 * picks a ready skill of a worn key and casts it for the main player, the other hands a given
 * caster and number to SkillMagicKeyBase. The skill id is copied into a key's record when its
 * message arrives, and the choice of a skill reads it from there.
 */
#include "data/MagicKeyDataMgr.h"

#include <algorithm>

#include "actor/ActorMgr.h"
#include "actor/ActorObj.h"
#include "combat/SkillCastMgr.h"
#include "combat/SkillMagicKeyBase.h"
#include "config/RawLuaConfig.h"
#include "config/SkillConfig.h"
#include "core/CallScriptForText.h"
#include "core/EventNames.h"
#include "core/ModuleServer.h"
#include "data/BagData.h"

namespace QEND {
namespace {

const ConfigRow& KeyRow(int32_t id) { return RawLuaConfig::Instance().GetRowData("t_magicKeyDataNew", id); }

// Returns the first entry that fits, or null.
template <class Map, class F>
typename Map::mapped_type FindWhere(const Map& map, F&& matches) {
    // Empty entries are passed over before the test runs, so the callers' conditions can use the
    // record without a check of their own. If several entries fit, the first in the map's order
    // wins.
    auto found = std::ranges::find_if(map, [&](const auto& entry) { return entry.second && matches(*entry.second); });
    return found == map.end() ? nullptr : found->second;
}

}  // namespace

void MagicKeyDataMgr::Describe(engine::Type<MagicKeyDataMgr>& type) {
    using Mgr = MagicKeyDataMgr;
    type.StaticProperties<&Mgr::Instance>()
        .ScriptOnlyField("MagicKeyInfo", &Mgr::mMagicKeyInfo)
        .ScriptOnlyField("GodInfosList", &Mgr::mGodInfosList)
        .ScriptOnlyField("WashMaker", &Mgr::mWashMaker)
        .ScriptOnlyFields<&Mgr::Power>()
        .Methods<&Mgr::ResisterMsg, &Mgr::OnAutoMseMagicKeySkill, &Mgr::OnUseMagicKeySkill, &Mgr::UpdateMagickeyInfo,
                 &Mgr::AddGodInfoList, &Mgr::UpdateMagicKeyWashInfo, &Mgr::GetMagicKeyInfo, &Mgr::GetGodInfosList,
                 &Mgr::GetGodInfoListById, &Mgr::GetGodInfoListNumById, &Mgr::GetGodInfoListByMagicKey,
                 &Mgr::GetWashMaker, &Mgr::GetMasterMagicKey, &Mgr::GetMasterMagicKeyStar, &Mgr::GetUseMagicKeySkillID,
                 &Mgr::GetMagickeySkillID, &Mgr::GetMagickeyModel, &Mgr::GetMagickeyModelByStar,
                 &Mgr::GetMagickeyModelScale>()
        .Method("GetMagickeyName", static_cast<std::string (Mgr::*)(int32_t) const>(&Mgr::GetMagickeyName))
        .Method("GetMagickeyName", static_cast<std::string (Mgr::*)(int32_t, int32_t) const>(&Mgr::GetMagickeyName));
    DescribeHandlers<&Mgr::OnUpdateMagicKeyInfo, &Mgr::OnReturnMagicKeyGodInfos, &Mgr::OnMagicKeyWashInfo>(type);
    DescribeNoOps(type, {"OnMagicKeyInsetSkill"});
}

void MagicKeyDataMgr::ResisterMsg() {
    RegisterHandler<&MagicKeyDataMgr::OnUpdateMagicKeyInfo>(GE_SC_UPDATEMAGICKEYINFO);
    RegisterHandler<&MagicKeyDataMgr::OnReturnMagicKeyGodInfos>(GE_SC_RETURNMAGICKEYGODINFOS);
    RegisterHandler<&MagicKeyDataMgr::OnMagicKeyWashInfo>(GE_SC_MagicKeyWashInfo);
    RegisterHandler<&MagicKeyDataMgr::OnAutoMseMagicKeySkill>(GE_AutoUseMagicKeySkill);
    RegisterHandler<&MagicKeyDataMgr::OnUseMagicKeySkill>(GE_UseMagicKeySkill);
    RegisterHandler<&MagicKeyDataMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

// --- Messages of the server

void MagicKeyDataMgr::OnUpdateMagicKeyInfo(MsgData_sUpdateMagicKeyInfo& msg) {
    for (const auto& key : msg.items) UpdateMagickeyInfo(key);
}

void MagicKeyDataMgr::OnReturnMagicKeyGodInfos(MsgData_sReturnMagicKeyGodInfos& msg) {
    for (const auto& god : msg.items) AddGodInfoList(god);
}

void MagicKeyDataMgr::OnMagicKeyWashInfo(MsgData_sMagicKeyWashInfo& msg) {
    for (const auto& wash : msg.items) UpdateMagicKeyWashInfo(wash);
}

void MagicKeyDataMgr::UpdateMagickeyInfo(const engine::Ptr<MsgData_sMagickeyinfo>& item) {
    if (!item) return;
    auto key = engine::New<cMagickeyinfo>();
    // Assigning through the base type copies the fields that came from the server and nothing
    // else. The skill isn't among them and is set separately on the next line.
    static_cast<MsgData_sMagickeyinfo&>(*key) = *item;
    // The skill comes from the config row of this kind of key. GetUseMagicKeySkillID later reads
    // this stored value and not the config.
    key->activeSkillID = GetMagickeySkillID(item->magickeyID);
    // A second message for the same guid replaces the record as a whole, so pointers taken earlier
    // go on showing the old state.
    mMagicKeyInfo[item->guid] = key;
}

void MagicKeyDataMgr::AddGodInfoList(const engine::Ptr<MsgData_sGodInfosList>& item) {
    if (!item) return;
    auto god = engine::New<cGodInfosList>();
    // As with the keys, the server's part is copied into a fresh record, which then replaces any
    // earlier one with this guid.
    static_cast<MsgData_sGodInfosList&>(*god) = *item;
    mGodInfosList[item->guid] = god;
}

void MagicKeyDataMgr::UpdateMagicKeyWashInfo(const engine::Ptr<MsgData_sWashMakeresult>& item) {
    if (!item) return;
    // Results are told apart by MagicKeyMakeOrder. A known one is overwritten in place, which
    // keeps its position in the list and shows the new values to those who hold its pointer; an
    // unknown one goes to the end.
    auto maker = engine::Find(mWashMaker, item->MagicKeyMakeOrder, &WashMaker::MagicKeyMakeOrder);
    if (!maker) maker = mWashMaker.emplace_back(engine::New<WashMaker>());
    static_cast<MsgData_sWashMakeresult&>(*maker) = *item;
}

// --- Skills

void MagicKeyDataMgr::OnAutoMseMagicKeySkill(GameEvent, EventParameter*) {
    // Every fight nearby raises this event: a player who only walks past must not stop for it.
    auto player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player || !player->IsAttacking()) return;
    const int32_t skill = GetUseMagicKeySkillID();
    auto casts = ModuleServer::MS().GSkillCastMgr;
    // A skill of 0 means that no worn key has one ready, and then nothing is cast.
    if (skill > 0 && casts) casts->CastSkill(skill);
}

void MagicKeyDataMgr::OnUseMagicKeySkill(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    auto caster = engine::FromValue<engine::Ref<ActorObj>>(parameter->objParameter);
    SkillMagicKeyBase::CreateMagicKey(caster.Get(), parameter->intParameter);
}

int32_t MagicKeyDataMgr::GetUseMagicKeySkillID() const {
    auto casts = ModuleServer::MS().GSkillCastMgr;
    // Starting at -1 lets a skill of priority 0 win when it is the sole candidate.
    int32_t highestPriority = -1, skillId = 0;
    for (const auto& [item, key] : mMagicKeyInfo) {
        auto worn = BagData::Instance().GetItemInfoByUID(item);
        // The map also holds keys that aren't worn. A key counts if its item is found by UID and
        // lies in the bag for worn magic keys.
        if (!key || !worn || worn->Bag != TIEM_BAG_TYPE_MAGICKEY) continue;
        const ConfigRow& skill = SkillRow(key->activeSkillID);
        // Without a cast manager the cooldown can't be asked for, and the skill is taken as ready.
        if (!skill || (casts && casts->InCDCoolState(key->activeSkillID))) continue;
        const auto priority = skill->Get<int32_t>("priority");
        // On a tie the earlier key stays. Priorities 2, 5 and 5 pick the second key; if that one
        // is cooling down, the third.
        if (priority <= highestPriority) continue;
        highestPriority = priority;
        skillId = key->activeSkillID;
    }
    return skillId;
}

// --- The player's magic keys

MagicKeyDataMgr::Key MagicKeyDataMgr::GetMagicKeyInfo(int64_t guid) const { return Lookup(mMagicKeyInfo, guid); }
MagicKeyDataMgr::God MagicKeyDataMgr::GetGodInfosList(int64_t guid) const { return Lookup(mGodInfosList, guid); }

MagicKeyDataMgr::God MagicKeyDataMgr::GetGodInfoListById(int64_t id) const {
    // This compares the god's id and not the guid that the map is keyed by. Several gods can share
    // an id, as GetGodInfoListNumById counts them, and the first is returned.
    return FindWhere(mGodInfosList, [&](const cGodInfosList& god) { return god.id == id; });
}

int32_t MagicKeyDataMgr::GetGodInfoListNumById(int32_t id) const {
    return static_cast<int32_t>(std::ranges::count_if(
        mGodInfosList, [&](const auto& entry) { return entry.second && entry.second->id == id; }));
}

MagicKeyDataMgr::God MagicKeyDataMgr::GetGodInfoListByMagicKey(int64_t magicKeyGuid) const {
    return FindWhere(mGodInfosList, [&](const cGodInfosList& god) { return god.magicGuid == magicKeyGuid; });
}

engine::Ptr<WashMaker> MagicKeyDataMgr::GetWashMaker() const {
    // The front is the result that was added first, even if a later message has updated another
    // one.
    return mWashMaker.empty() ? nullptr : mWashMaker.front();
}

MagicKeyDataMgr::Key MagicKeyDataMgr::FindMasterMagicKeyInfo() const {
    // The key that follows the player is the one in slot 0 of its bag. The item's UID leads to the
    // record, so the result is also null while the item is known but no message has told of its
    // key.
    auto item = BagData::Instance().GetItemInfo(TIEM_BAG_TYPE_MAGICKEY, 0);
    return item ? GetMagicKeyInfo(item->UID) : nullptr;
}

int32_t MagicKeyDataMgr::GetMasterMagicKey() const {
    auto key = FindMasterMagicKeyInfo();
    return key ? key->magickeyID : 0;
}

int32_t MagicKeyDataMgr::GetMasterMagicKeyStar() const {
    auto key = FindMasterMagicKeyInfo();
    return key ? key->starCount : 0;
}

// --- The kinds of magic keys

int32_t MagicKeyDataMgr::GetMagickeySkillID(int32_t magickeyid) const {
    return Column<int32_t>(KeyRow(magickeyid), "baseSkillID");
}

int32_t MagicKeyDataMgr::GetMagickeyModel(int32_t magickeyid) const {
    return Column<int32_t>(KeyRow(magickeyid), "model");
}

int32_t MagicKeyDataMgr::GetMagickeyModelByStar(int32_t magickeyid, int32_t star) const {
    // Stars 1 to 10 read "model1" and 11 to 20 read "model2". With 0 stars, -1 / 10 is cut to 0,
    // which gives "model1" as well. The wider type keeps the subtraction from overflowing at the
    // lowest int32_t.
    return Column<int32_t>(KeyRow(magickeyid), "model" + std::to_string((int64_t{star} - 1) / 10 + 1));
}

float MagicKeyDataMgr::GetMagickeyModelScale(int32_t magickeyid) const {
    const ConfigRow& row = KeyRow(magickeyid);
    // An unknown kind gets scale 1, the natural size, because 0 would make the model vanish.
    return row ? row->Get<float>("scale") : 1;
}

std::string MagicKeyDataMgr::GetMagickeyName(int32_t magickeyid) const {
    return Column<std::string>(KeyRow(magickeyid), "nameIcon");
}

std::string MagicKeyDataMgr::GetMagickeyName(int32_t magickeyid, int32_t star) const {
    return CallScriptForText("ConfigData.MagicKeyConfig.GetMagicKeyDesc", magickeyid, star).value_or("");
}

}  // namespace QEND
