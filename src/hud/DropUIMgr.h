// What lies on the ground has its name over it. What the player picks up flies into his bag, and then the screen tells
// its name, one after another; money rises where it lay. Drops and DropMgr ask for all this through EventToUI.
#pragma once

#include <deque>

#include "core/GameEvent.h"
#include "core/ModuleServer.h"
#include "hud/Crowd.h"
#include "hud/DropFlights.h"
#include "hud/FlyPool.h"

namespace QEND {

class EventParameter;

class DropUIMgr : public IModule {
public:
    static void Describe(engine::Type<DropUIMgr>& type);

    static IModule* Newer(engine::SceneObject* go) { return go ? go->AddComponent<DropUIMgr>() : nullptr; }
    bool LoadSrv(IModuleServer& server) override;
    void InitializeSrv() override;

    // Two canvases, made when they are needed; none while they cannot be had.
    engine::Transform* DropTextRoot();
    engine::Transform* DropFlyRoot();

    void OnEvent();
    // Everything ends at once.
    void OnBeginSceneLoad(GameEvent ge, EventParameter* parameter);

    DropText* Create(engine::SceneObject* drop, const std::string& text, int32_t quality);
    void RecycleDropText(DropText* label);
    // The picture of an item flies from a place in the world to one on the UI.
    void ShowDropFlyItem(double startTime, const std::string& icon, const engine::Vec3& start, const engine::Vec3& end,
                         const std::string& itemName, int32_t quality);
    void ShowDropGoldFlyItem(int32_t count, const engine::Vec3& position);
    void ShowDropFlyTipItem(const std::string& itemName, int32_t quality);
    void ShowDropEffectFlyItem(double startTime, const std::string& effect, const engine::Vec3& start,
                               const engine::Vec3& end);
    void DoBagTween();
    // Each ends a flight where it is. `isDone`: the item has come into the bag.
    void RecycleDropFlyItem(DropFlyItem* item, bool isDone);
    void RecycleDropGoldFlyItem(DropGoldFlyItem* item) { gold.Stop(item); }
    void RecycleDropFlyTipItem(DropFlyTipItem* item) { tips.Stop(item); }
    void RecycleDropEffectFlyItem(DropEffectFlyItem* item) { flyingEffects.Stop(item); }
    void OnFrame() override;

private:
    struct FlyTipInfo {
        std::string name;
        int32_t quality;
    };

    void Arrive(const DropFlyItem& item);
    void ShowNextTip(double now);
    DropText* LabelOf(const engine::Ref<engine::SceneObject>& drop) const;
    void DropIdleLabels();
    // Of what lies on one heap, the best is named first.
    void MakeRoom();

    std::vector<engine::Ref<DropText>> mDropTextList, mUnusedList;
    Crowd names;
    float fTime = 0;  // since the idle labels were looked at
    FlyPool<DropFlyItem> items;
    FlyPool<DropGoldFlyItem> gold;
    FlyPool<DropFlyTipItem> tips;
    FlyPool<DropEffectFlyItem> flyingEffects;
    std::deque<FlyTipInfo> mProcessFlyTips;
    double mLastTime = 0;
    engine::Ref<engine::Transform> mDropTextRoot, mDropFlyRoot;
};

}  // namespace QEND
