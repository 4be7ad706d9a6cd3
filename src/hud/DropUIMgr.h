// Shows the names of drops on the ground. A drop that the player picks up flies into his bag, and the names of such
// items then appear one after another; for money, the amount rises where it lay. Drops and DropMgr ask for all this
// through EventToUI.
#pragma once

#include <deque>

#include "core/GameEvent.h"
#include "core/ModuleServer.h"
#include "hud/DropFlights.h"
#include "hud/FlyPool.h"
#include "hud/OverlappingNames.h"

namespace QEND {

class EventParameter;

class DropUIMgr : public IModule {
public:
    static void Describe(engine::Type<DropUIMgr>& type);

    static IModule* Newer(engine::SceneObject* go) { return go ? go->AddComponent<DropUIMgr>() : nullptr; }
    bool LoadSrv(IModuleServer& server) override;
    void InitializeSrv() override;

    // Returns the canvas of the names; DropFlyRoot returns that of the flights. Both make it first if need be, and
    // return null if it can't be loaded.
    engine::Transform* DropTextRoot();
    engine::Transform* DropFlyRoot();

    void OnEvent();
    // Ends all names, flights and texts at once.
    void OnBeginSceneLoad(GameEvent ge, EventParameter* parameter);

    DropText* Create(engine::SceneObject* drop, const std::string& text, int32_t quality);
    void RecycleDropText(DropText* label);
    // Lets the picture of an item fly from a place in the world to one on the UI.
    void ShowDropFlyItem(double startTime, const std::string& icon, const engine::Vec3& start, const engine::Vec3& end,
                         const std::string& itemName, int32_t quality);
    void ShowDropGoldFlyItem(int32_t count, const engine::Vec3& position);
    void ShowDropFlyTipItem(const std::string& itemName, int32_t quality);
    void ShowDropEffectFlyItem(double startTime, const std::string& effect, const engine::Vec3& start,
                               const engine::Vec3& end);
    void DoBagTween();
    // Ends the flight of an item where it is. `isDone`: the item has come into the bag, and its name is shown.
    void RecycleDropFlyItem(DropFlyItem* item, bool isDone);
    void RecycleDropGoldFlyItem(DropGoldFlyItem* item) { gold.StopAndHide(item); }
    void RecycleDropFlyTipItem(DropFlyTipItem* item) { tips.StopAndHide(item); }
    void RecycleDropEffectFlyItem(DropEffectFlyItem* item) { flyingEffects.StopAndHide(item); }
    void OnFrame() override;

private:
    struct FlyTipInfo {
        std::string name;
        int32_t quality;
    };

    void ShowArrival(const DropFlyItem& item);
    void ShowNextTipIfDue(double now);
    DropText* FindLabel(const engine::Ref<engine::SceneObject>& drop) const;
    void RemoveUnusedLabels();
    // Fades names that cover each other. On a heap, the name of the best item stays.
    void FadeOverlappingNames();

    std::vector<engine::Ref<DropText>> mDropTextList, mUnusedList;
    OverlappingNames names;
    float fTime = 0;  // seconds since the idle labels were checked
    FlyPool<DropFlyItem> items;
    FlyPool<DropGoldFlyItem> gold;
    FlyPool<DropFlyTipItem> tips;
    FlyPool<DropEffectFlyItem> flyingEffects;
    std::deque<FlyTipInfo> mProcessFlyTips;
    double mLastTime = 0;
    engine::Ref<engine::Transform> mDropTextRoot, mDropFlyRoot;
};

}  // namespace QEND
