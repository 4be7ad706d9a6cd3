// Shows the main player's drops where they fell. When he comes near one, it is picked up and flies to his bag. A drop
// that the server refuses stays until he comes back or has made room for it.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/EventMgr.h"
#include "core/IModule.h"
#include "core/PendingRequest.h"
#include "net/msg/SceneObject.h"
#include "res/GameObjectPool.h"
#include "scene/DropItem.h"

namespace QEND {

struct MsgData_sPickUpItem;

class DropMgr : public IModule {
public:
    static void Describe(engine::Type<DropMgr>& type);

    static IModule* Newer(engine::SceneObject* go) { return go ? go->AddComponent<DropMgr>() : nullptr; }
    bool LoadSrv(IModuleServer& server) override;
    void InitializeSrv() override;
    // Old scripts call this function and PlayPickTips. Both do nothing.
    void InitDropInfoData() {}
    void PlayPickTips() {}

    // Ends a drop that was picked up: after `DropLateTime` seconds it flies to the bag.
    void PickDropItem(int64_t serverID) { ScheduleRemoval(serverID, true); }
    // Removes a drop after `DropLateTime` seconds, without a flight to the bag.
    void ReleaseDropItem(int64_t serverID) { ScheduleRemoval(serverID, false); }
    // Returns whether one of the player's drops lies within his reach and isn't in his bag yet. Drops that the server
    // has refused don't count.
    bool IsPickingUp() const;
    // Returns the bag's button on the main panel, to which drops fly; null while there is none.
    engine::Transform* PickFlyTarget() const;

    void OnCreated() override;
    void OnFrame() override;

private:
    struct DropItemInfo {
        DROP_TYPE dropType = DROP_TYPE::DROPTYPE_GOLD;
        std::string dropEft;
        engine::Vec3 dropPosition;
        int64_t serverID = 0;
        int32_t cfgID = 0;
        int32_t count = 0;
        engine::Ref<engine::SceneObject> dropItemObj;
        engine::Ptr<GameObjectPool> sourcePool;  // the pool of dropItemObj
        engine::Ref<DropItem> dropItem;
        engine::Ref<engine::SceneObject> dropQualityEftObj;
        PendingRequest pickUpRequest;  // the open request for this drop, or the pause before the next one
        double retryDelay = 0;         // seconds until the next request, while the server answers PICK_UP_GONE
        int32_t refusalReason = 0;  // why the server has refused it; 0 again once the player goes away or has made room
        bool lacksRoom = false;     // refused, and the bag has no room for it yet
        bool picked = false;
        double removalTime = 0;  // game time at which it disappears; 0 while it lies there
    };

    void OnSceneLoaded(GameEvent ge, EventParameter* parameter);
    void OnItemEnter(GameEvent ge, EventParameter* parameter);
    void OnItemLeave(GameEvent ge, EventParameter* parameter);
    void OnItemPickUp(const MsgData_sPickUpItem& answer);
    void OnEffectPickUp(GameEvent ge, EventParameter* parameter);
    void ClearDropsAfterTeleport(GameEvent ge, EventParameter* parameter);
    void OnCleanupUserData(GameEvent ge, EventParameter* parameter);

    void ShowDropItem(const MsgData_sSceneObjectEnterItem& record);
    engine::Ptr<GameObjectPool> CreateDropPool(const std::string& fallEffect, const std::string& stayEffect,
                                               engine::SceneObject& root, int32_t size, int32_t growth) const;
    bool IsInReach(const DropItemInfo& drop) const;
    // Asks the server, in one request, for all drops within the player's reach.
    void RequestNearbyPickUps();
    void HandleRefusal(DropItemInfo* drop, int32_t result);
    void ScheduleRemoval(int64_t serverID, bool isPickedUp);
    void ShowFlightToBag(const DropItemInfo& drop) const;
    void ReturnToPools(DropItemInfo& drop);
    DropItemInfo* Find(int64_t serverID);

    float DropLateTime = 1;
    float pickMaxDistance = 3;
    std::vector<DropItemInfo> m_DropItemList;
    std::vector<int64_t> m_PickItems;
    engine::Ptr<GameObjectPool> m_moneyEftObjectPool;
    std::map<std::string, engine::Ptr<GameObjectPool>> m_itemEftPoolDict;
};

}  // namespace QEND
