/*
 * Turns the server's messages about drops into pooled objects and asks the server for those the
 * player comes near. An entering drop gets an entry in m_DropItemList with its object, its glow
 * and its request state. Each frame, OnFrame first requests the drops in reach, then takes out the
 * entries whose removal time has come and gives their objects back. A pick-up or a leave message
 * only sets that time; cleanup alone empties the list at once. The pools are built after a scene
 * has loaded, and without them no drop is shown.
 */
#include "scene/DropMgr.h"

#include "actor/ActorMgr.h"
#include "config/BagItemConfig.h"
#include "config/ClientSetting.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/EventToUI.h"
#include "core/Log.h"
#include "core/ModuleServer.h"
#include "core/ScriptSetting.h"
#include "data/BagData.h"
#include "data/RaiseEvent.h"
#include "data/RegisterHandler.h"
#include "data/RoleUtility.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"
#include "engine/text/Format.h"
#include "engine/text/Text.h"
#include "fx/AudioMgr.h"
#include "hud/JoyStickMgr.h"
#include "net/Send.h"
#include "net/msg/Item.h"
#include "res/GameObjPoolMgr.h"
#include "res/GameObjectPool.h"
#include "res/ResourceLoader.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/UITips.h"

namespace QEND {
namespace {

constexpr const char* m_moneyEftFall = "Effect/skill/remain/fx_diaoluo_jinbi";
constexpr const char* m_moneyEftStay = "Effect/common/money_s";
constexpr const char* m_itemEftStay = "UI/Prefabs/Drop/FirstRes/DropItem";
struct DropEffects {
    std::vector<std::string> falls = {
        "Effect/skill/remain/fx_diaoluo_baoxiang",  "Effect/skill/remain/fx_diaoluo_hujian",
        "Effect/skill/remain/fx_diaoluo_huwan",     "Effect/skill/remain/fx_diaoluo_jiezhi",
        "Effect/skill/remain/fx_diaoluo_kuzi",      "Effect/skill/remain/fx_diaoluo_longdan",
        "Effect/skill/remain/fx_diaoluo_peishi",    "Effect/skill/remain/fx_diaoluo_wuqi",
        "Effect/skill/remain/fx_diaoluo_xianglian", "Effect/skill/remain/fx_diaoluo_xiezi",
        "Effect/skill/remain/fx_diaoluo_yaodai",    "Effect/skill/remain/fx_diaoluo_yifu"};
    // The effect that glows around an item, by its quality.
    std::map<int32_t, std::string> glows = {
        {1, "Effect/common/fx_baoxiangpinzhi_lv"},  {2, "Effect/common/fx_baoxiangpinzhi_lan"},
        {3, "Effect/common/fx_baoxiangpinzhi_zi"},  {4, "Effect/common/fx_baoxiangpinzhi_cheng"},
        {5, "Effect/common/fx_baoxiangpinzhi_jin"}, {6, "Effect/common/fx_baoxiangpinzhi_hong"},
        {7, "Effect/common/fx_baoxiangpinzhi_cai"}};
};

constexpr int32_t goldSound = 900014;
constexpr double answerTimeoutSeconds = 5;
constexpr double minRetrySeconds = 0.5, maxRetrySeconds = 30;

// Returns the picture of an item and the effect with which it falls. Empty, with an error in the log, if its row has
// something else.
std::vector<std::string> ReadIconAndFallEffect(const ConfigRow& row, int32_t id) {
    // The column holds picture and effect, joined by "#": "bag:sword#Effect/fall" gives
    // "bag:sword" and "Effect/fall". With no "#" or with two, the count isn't 2 and the item isn't
    // shown.
    auto text = Column<std::string>(row, "dmeshid");
    auto parts = engine::Split(text, "#");
    if (parts.size() == 2) return {std::string(parts[0]), std::string(parts[1])};
    log::Error("item config error:{0};{1}", id, text);
    return {};
}

}  // namespace

void DropMgr::Describe(engine::Type<DropMgr>& type) {
    type.Base<IModule>()
        .Constant("DROP_TYPE", &engine::TypeOf<DROP_TYPE>())
        .StaticField<&ScriptSetting<&DropEffects::falls>>("m_ItemEftFalls")
        .StaticField<&ScriptSetting<&DropEffects::glows>>("QualitEftDict")
        .Statics<&DropMgr::Newer>()
        .Methods<&DropMgr::InitDropInfoData, &DropMgr::PlayPickTips, &DropMgr::PickDropItem, &DropMgr::ReleaseDropItem,
                 &DropMgr::IsPickingUp>()
        .Properties<&DropMgr::PickFlyTarget>();
}

bool DropMgr::LoadSrv(IModuleServer& server) {
    static_cast<ModuleServer&>(server).GDropMgr = this;
    return true;
}

void DropMgr::OnCreated() {
    // The client setting can only lengthen the delay: with the default of 1 second, a setting of
    // 0.5 leaves 1, and 2 gives 2.
    DropLateTime = std::max(DropLateTime, ClientSetting::Instance().GetFloatValue("DropLateTime"));
}

void DropMgr::InitializeSrv() {
    constexpr int32_t pickDistanceRow = 420;
    pickMaxDistance = ConfigManager::Instance().Consts().GetValue<float>(pickDistanceRow, "fval");
    RegisterHandler<&DropMgr::OnSceneLoaded>(GE_AFTER_LOADSCENE, *this);
    RegisterHandler<&DropMgr::OnItemEnter>(GE_OBJ_ITEM_ENTER, *this);
    RegisterHandler<&DropMgr::OnItemLeave>(GE_OBJ_ITEM_LEAVE, *this);
    RegisterHandler<&DropMgr::OnItemPickUp>(GE_ITEM_PICKUP, *this);
    RegisterHandler<&DropMgr::OnEffectPickUp>(GE_EFFECT_PICKUP, *this);
    RegisterHandler<&DropMgr::ClearDropsAfterTeleport>(GE_TELEPORT, *this);
    RegisterHandler<&DropMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA, *this);
}

// --- The pools of a map

engine::Ptr<GameObjectPool> DropMgr::CreateDropPool(const std::string& fallEffect, const std::string& stayEffect,
                                                    engine::SceneObject& root, int32_t size, int32_t growth) const {
    // Builds one template with a lying and a falling child, which the pool is made from. If a
    // prefab gives no object, its child is left out, which DropItem allows for.
    auto loader = CoreEntry::gResLoader();
    engine::Ref<engine::SceneObject> drop = engine::Runtime::Current().Create("dropItemObj");
    drop->GetTransform().SetParent(&root.GetTransform());
    drop->SetActive(false);
    if (auto lying = loader->ClonePre(stayEffect, &drop->GetTransform(), true)) {
        lying->SetName("dropItem");
        lying->GetTransform().SetLocalPosition({0, 0.3f, 0});
    }
    if (auto falling = loader->ClonePre(fallEffect, &drop->GetTransform(), true)) {
        falling->SetName("fallObj");
        falling->SetActive(false);
    }
    // Added after both children have their names, as DropItem::OnCreated looks for them by name.
    drop->AddComponent<DropItem>();
    return engine::New<GameObjectPool>(drop, &root, size, growth);
}

void DropMgr::OnSceneLoaded(GameEvent, EventParameter*) {
    m_DropItemList.clear();  // their objects went with the last scene
    m_itemEftPoolDict.clear();
    // The pools hang below a root in the scene, so each scene gets its own. Item pools start at 2
    // and grow by 2, the one for gold starts at 10 and grows by 5.
    engine::SceneObject& root = *engine::Runtime::Current().Create("DropPoolRoot");
    for (const std::string& fall : ScriptSetting<&DropEffects::falls>())
        m_itemEftPoolDict[fall] = CreateDropPool(fall, m_itemEftStay, root, 2, 2);
    m_moneyEftObjectPool = CreateDropPool(m_moneyEftFall, m_moneyEftStay, root, 10, 5);
    for (const auto& [quality, glow] : ScriptSetting<&DropEffects::glows>())
        CoreEntry::gGameObjPoolMgr()->CreateInAdvance(glow);
}

// --- Drops appear

void DropMgr::OnItemEnter(GameEvent, EventParameter* parameter) {
    if (auto record =
            engine::FromValue<engine::Ptr<engine::Record>>(parameter->objParameter).As<MsgData_sSceneObjectEnterItem>())
        ShowDropItem(*record);
}

// Adds the entry to the list only at the end. Each early return comes before an object is taken
// from a pool, or when the pool gave none, so nothing has to be handed back.
void DropMgr::ShowDropItem(const MsgData_sSceneObjectEnterItem& record) {
    if (record.Owner != RoleUtility::CurRoleID()) return;
    // A Guid is listed at most once. A repeated one takes back a scheduled removal, unless the
    // drop was picked up: then it still flies to the bag.
    if (DropItemInfo* shownDrop = Find(record.Guid)) {
        if (!shownDrop->picked) shownDrop->removalTime = 0;  // announced again before it has disappeared
        return;
    }
    const ConfigRow& row = ConfigManager::Instance().BagItem().GetItemConfig(record.ConfigID);
    if (!row) return log::Error("config error:id {0} no config data", record.ConfigID);
    auto iconAndEffect = ReadIconAndFallEffect(row, record.ConfigID);
    if (iconAndEffect.empty()) return;

    DropItemInfo drop;
    drop.cfgID = record.ConfigID;
    drop.serverID = record.Guid;
    drop.count = record.Count;
    drop.dropPosition = CommonTools::ServerPosToClient(record.PosX, record.PosY);
    // The server sends only two coordinates, so the height is taken from the terrain at that spot.
    drop.dropPosition.y = CommonTools::GetTerrainHeight(drop.dropPosition);
    drop.dropEft = iconAndEffect[1];
    // An effect that isn't among those of items means gold.
    const auto pool = engine::Find(m_itemEftPoolDict, drop.dropEft);
    drop.sourcePool = pool ? pool : m_moneyEftObjectPool;
    drop.dropItemObj = drop.sourcePool ? drop.sourcePool->ObtainPrefabInstance() : nullptr;
    if (!drop.dropItemObj) return;
    drop.dropItemObj->GetTransform().SetPosition(drop.dropPosition);

    auto quality = row->Get<int32_t>("quality");
    if (pool) {
        drop.dropType = DROP_TYPE::DROPTYPE_COMMON;
        const std::string glow = engine::Lookup(ScriptSetting<&DropEffects::glows>(), quality);
        if (!glow.empty()) drop.dropQualityEftObj = CoreEntry::gGameObjPoolMgr()->Instantiate(glow);
    }
    if (drop.dropQualityEftObj) {
        auto& glow = drop.dropQualityEftObj->GetTransform();
        glow.SetParent(&drop.dropItemObj->GetTransform(), false);
        CommonTools::ResetTransform(glow);
    }
    drop.dropItem = drop.dropItemObj->GetComponent<DropItem>();
    drop.dropItem->Init(drop.dropType, row->Get<std::string>("name"), drop.count, iconAndEffect[0], quality);
    m_DropItemList.push_back(std::move(drop));
}

// --- Drops are picked up

void DropMgr::OnFrame() {
    if (m_DropItemList.empty()) return;
    RequestNearbyPickUps();
    // The index moves on only past entries that stay. After an erase, the next entry has slid into
    // the same place and is looked at there.
    for (size_t i = 0; i < m_DropItemList.size();) {
        if (m_DropItemList[i].removalTime == 0 || GameTime() < m_DropItemList[i].removalTime) {
            ++i;
            continue;
        }
        // The drop leaves the list first: handlers of the events below may change the list.
        DropItemInfo drop = std::move(m_DropItemList[i]);
        m_DropItemList.erase(m_DropItemList.begin() + i);
        // A failure in the flight is logged and goes no further, so the objects still return to
        // their pools.
        if (drop.picked) engine::RunAndLogFailure("DropMgr", [&] { ShowFlightToBag(drop); });
        ReturnToPools(drop);
        // Raised only once the drop is out of the list and its objects are back. Drops that merely
        // leave raise nothing.
        if (drop.picked) RaiseEvent(GE_Drop_Item, 0, drop.cfgID, drop.count);
    }
}

bool DropMgr::IsInReach(const DropItemInfo& drop) const {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player) return false;
    const engine::Vec3 distance = player->GetPosition() - drop.dropPosition;
    // Height is left out. With a reach of 3, offsets of 2 and 2 give about 2.83 and are in reach;
    // exactly 3 is not.
    return std::hypot(distance.x, distance.z) < pickMaxDistance;
}

bool DropMgr::IsPickingUp() const {
    return std::ranges::any_of(m_DropItemList, [&](const DropItemInfo& drop) {
        // CanPick isn't asked, so a drop that is still falling counts as well.
        return !drop.picked && drop.removalTime == 0 && drop.refusalReason == 0 && IsInReach(drop);
    });
}

void DropMgr::RequestNearbyPickUps() {
    if (!CoreEntry::gActorMgr()->MainPlayer) return;
    m_PickItems.clear();
    for (DropItemInfo& drop : m_DropItemList) {
        const bool isNear = IsInReach(drop);
        if (drop.picked || drop.removalTime != 0) continue;
        // Room counts as made only if the bag was too full here as well. If the server refuses something that would
        // fit, it is not asked again and again.
        const bool lacksRoom = drop.refusalReason == PICK_UP_FULL &&
                               !BagData::Instance().IsCanPut(ITEM_BAG_TYPE_COMMON, drop.cfgID, drop.count);
        // The exchange stores this frame's value and returns the last one, so only the change from
        // true to false counts. A drop refused as too full while the bag had room goes from false
        // to false and keeps its refusal.
        const bool hasMadeRoom = std::exchange(drop.lacksRoom, lacksRoom) && !lacksRoom;
        // Out of reach all this is forgotten, so coming back means a fresh request without a
        // pause.
        if (!isNear || hasMadeRoom) {
            drop.pickUpRequest = {};
            drop.retryDelay = 0;
            drop.refusalReason = 0;
        }
        if (!isNear || drop.refusalReason != 0 || drop.pickUpRequest || !drop.dropItem || !drop.dropItem->CanPick)
            continue;
        // Set before sending: the next frames find the request open and don't repeat it.
        drop.pickUpRequest = PendingRequest(answerTimeoutSeconds);
        m_PickItems.push_back(drop.serverID);
    }
    if (!m_PickItems.empty()) Send<MsgData_cPickUpItem>(m_PickItems);
}

void DropMgr::OnItemPickUp(const MsgData_sPickUpItem& answer) {
    for (const auto& result : answer.Data) {
        // The drop may be gone by now. Then an OK has no effect, PICK_UP_GONE is skipped, and a
        // refusal can still show its reason.
        DropItemInfo* drop = Find(result->ID);
        if (drop && drop->picked) continue;  // the server has said so twice
        if (result->Result == PICK_UP_OK) {
            PickDropItem(result->ID);
        } else if (result->Result == PICK_UP_GONE) {
            if (!drop) continue;
            // The pause used is the one from before the doubling: 0 for the first such answer,
            // then 0.5, 1, 2, 4, 8, 16 and from then on 30 seconds. The clamp lifts the 0 to 0.5,
            // which doubling alone would never do.
            drop->pickUpRequest = PendingRequest(drop->retryDelay);
            drop->retryDelay = std::clamp(drop->retryDelay * 2, minRetrySeconds, maxRetrySeconds);
        } else if (result->Result == PICK_UP_FULL || result->Result == PICK_UP_NOT_YOURS) {
            HandleRefusal(drop, result->Result);
        }
    }
}

// Notes that the server refuses a drop. The player reads the reason once for all drops that are refused alike. The
// server is asked again when he comes back or has made room.
void DropMgr::HandleRefusal(DropItemInfo* drop, int32_t result) {
    // Looked up before this drop gets its reason, or it would find itself and the tip would never
    // appear.
    bool hasShownReason = engine::Contains(m_DropItemList, result, &DropItemInfo::refusalReason);
    if (drop) drop->refusalReason = result;
    if (!hasShownReason) UITips::ShowTips(MyLoc::Get(result == PICK_UP_FULL ? "CS.DropMgr.162.0" : "CS.DropMgr.166.0"));
}

void DropMgr::ScheduleRemoval(int64_t serverID, bool isPickedUp) {
    DropItemInfo* drop = Find(serverID);
    if (!drop) return;
    // Once set, this stays set, so a leave message that follows the pick-up doesn't cancel the
    // flight.
    drop->picked |= isPickedUp;
    // The first call fixes the time and later ones don't put it off. At game time 100 with a delay
    // of 1, the drop goes at 101 even if a second message comes at 100.5.
    if (drop->removalTime == 0) drop->removalTime = GameTime() + DropLateTime;
}

// Hands the flight over through numbered event arguments, which have to be set before the event is
// sent. Gold needs only count and place; an item also needs picture, goal, name and quality.
void DropMgr::ShowFlightToBag(const DropItemInfo& drop) const {
    if (drop.dropType == DROP_TYPE::DROPTYPE_GOLD) {
        EventToUI::SetArg(Arg1, drop.count);
        EventToUI::SetArg(Arg2, drop.dropPosition);
        EventToUI::SendEvent("EU_SHOW_DROPGOLDGFLY");
        CoreEntry::gAudioMgr()->PlayUISound(goldSound);
        return;
    }
    const ConfigRow& row = ConfigManager::Instance().BagItem().GetItemConfig(drop.cfgID);
    auto iconAndEffect = ReadIconAndFallEffect(row, drop.cfgID);
    if (iconAndEffect.empty()) return;
    engine::Transform* bag = PickFlyTarget();
    EventToUI::SetArg(Arg1, iconAndEffect[0]);
    EventToUI::SetArg(Arg2, drop.dropPosition);
    EventToUI::SetArg(Arg3, bag ? bag->Position() : engine::Vec3());
    EventToUI::SetArg(Arg4, engine::Format("{0} x{1}", row->Get<std::string>("name"), drop.count));
    EventToUI::SetArg(Arg5, row->Get<int32_t>("quality"));
    EventToUI::SendEvent("EU_SHOW_DROPFLY");
}

engine::Transform* DropMgr::PickFlyTarget() const {
    auto panel = CoreEntry::gMainPanelMgr()->GetPanel("UIMain");
    if (!panel) return nullptr;
    // The function bar is hidden while the joystick is shown.
    const char* holder = CoreEntry::gJoystickMgr()->IsShow() ? "ChatInfoHolder" : "FunctionBarHolder";
    // The button is searched for only below the chosen holder, so one of the same name elsewhere
    // on the panel isn't taken.
    auto found = CommonTools::DeepFindChild(panel->GetTransform(), holder);
    return found ? CommonTools::DeepFindChild(*found, "Bag") : nullptr;
}

// --- Drops disappear

void DropMgr::ReturnToPools(DropItemInfo& drop) {
    // The event names the label by its object, so it is sent before the object goes back. A
    // failing handler is logged and doesn't keep the object from its pool.
    EventToUI::SetArg(Arg1, drop.dropItemObj);
    engine::RunAndLogFailure("DropMgr", [] { EventToUI::SendEvent("EU_REMOVE_DROPITEMTEXT"); });
    // The glow is a child of the drop's object but comes from another pool. It goes first, or it
    // would travel into the drop's pool along with its parent.
    CoreEntry::gGameObjPoolMgr()->Destroy(drop.dropQualityEftObj);
    drop.sourcePool->RecyclePrefabInstance(drop.dropItemObj);
}

void DropMgr::OnItemLeave(GameEvent, EventParameter* parameter) { ReleaseDropItem(parameter->longParameter); }

void DropMgr::ClearDropsAfterTeleport(GameEvent ge, EventParameter* parameter) {
    if (parameter->intParameter1 == 0) OnCleanupUserData(ge, parameter);
}

void DropMgr::OnCleanupUserData(GameEvent, EventParameter*) {
    // The list is emptied before the events go out, so a handler that calls back finds no
    // half-returned drops. Nothing flies to the bag and no GE_Drop_Item is raised, not even for
    // drops already picked up.
    auto removedDrops = std::exchange(m_DropItemList, {});
    for (DropItemInfo& drop : removedDrops) ReturnToPools(drop);
}

void DropMgr::OnEffectPickUp(GameEvent, EventParameter* parameter) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player) return;
    engine::Vec3 start(parameter->intParameter, 0, parameter->intParameter1);
    start.y = CommonTools::GetTerrainHeight(start);
    EventToUI::SetArg(Arg1, parameter->stringParameter);
    EventToUI::SetArg(Arg2, start);
    EventToUI::SetArg(Arg3, player->GetPosition());
    EventToUI::SendEvent("EU_SHOW_DROPEFFECTFLY");
}

DropMgr::DropItemInfo* DropMgr::Find(int64_t serverID) {
    // Returns null for an unknown ID. The pointer leads into the vector, so it holds only until an
    // entry is added or erased.
    return engine::Find(m_DropItemList, serverID, &DropItemInfo::serverID);
}

}  // namespace QEND
