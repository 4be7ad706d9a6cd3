// Shows changes of the main player's attributes: that of his power at once, with a number that runs, the others one
// after another. Changes during a film wait until it is over, also that of his power.
#pragma once

#include <deque>
#include <unordered_map>

#include "actor/BaseAttr.h"
#include "core/GameEvent.h"
#include "core/ModuleServer.h"
#include "engine/object/Runtime.h"

namespace QEND {

class EventParameter;
class ItemFlyAttr;

class FlyAttrManager : public IModule {
public:
    // Settings that scripts may replace.
    struct FlyAttrSettings {
        // The attributes whose changes the player sees, in this order.
        std::vector<BasicAttrEnum> ShowAttr = {
            BasicAttrEnum::Power,         BasicAttrEnum::Attack, BasicAttrEnum::Defence, BasicAttrEnum::MaxHP,
            BasicAttrEnum::DefenceIgnore, BasicAttrEnum::Hit,    BasicAttrEnum::Dodge,   BasicAttrEnum::Crit,
            BasicAttrEnum::Toughness,     BasicAttrEnum::Speed,  BasicAttrEnum::Impale,  BasicAttrEnum::ParryProb};
        // The templates for power that grows, and shrinks; for another attribute that grows, and shrinks.
        std::vector<std::string> Prefabs = {
            "UI/Prefabs/FlyAttr/FirstRes/ItemFlyPowerAdd", "UI/Prefabs/FlyAttr/ItemFlyPowerSub",
            "UI/Prefabs/FlyAttr/FirstRes/ItemFlyAttrAdd", "UI/Prefabs/FlyAttr/FirstRes/ItemFlyAttrSub"};
        float ShowAttrGap = 0.3f;  // seconds between two changes
    };
    static FlyAttrSettings& SharedSettings() { return engine::Shared<FlyAttrSettings>(); }

    static void Describe(engine::Type<FlyAttrManager>& type);

    static IModule* Newer(engine::SceneObject* go);
    static FlyAttrManager* flyAttr() { return ModuleServer::MS().GFlyAttrMgr.Get(); }
    bool LoadSrv(IModuleServer& server) override;
    void InitializeSrv() override;

    // Returns the values of the attributes in `ShowAttr`.
    static std::vector<double> GetShowAttr(const BaseAttr::Values& attributes);
    // Returns the canvas of the texts, and makes it first if need be; null if it can't be loaded.
    engine::Transform* FlyAttrRoot();

    // Shows the changes between `objParameter` and `objParameter1`: the results of GetShowAttr before, and now.
    void OnGameEventAttrChange(GameEvent ge, EventParameter* parameter);
    void ShowAttrChange(BasicAttrEnum type, int64_t oldValue, int64_t newValue, float delay);
    void ShowTextChange(const std::string& text, int64_t oldValue, int64_t newValue, float delay);
    // Returns an unused text from the template with this index, else a new one.
    ItemFlyAttr* GetFlyAttr(int32_t index);
    void RemoveFlyAttr(ItemFlyAttr* item);
    void OnFrame() override;

    static void CloseAllFlyAttr();

private:
    struct FlyAttrInfo {
        BasicAttrEnum AttrType;
        int64_t OldValue, NewValue;
    };

    // Returns the text that shows the change; null if it can't be loaded.
    ItemFlyAttr* ShowChange(BasicAttrEnum type, int64_t oldValue, int64_t newValue, float delay);

    std::unordered_map<int32_t, std::vector<engine::Ref<ItemFlyAttr>>> m_CacheFlyAttr;
    std::vector<engine::Ref<ItemFlyAttr>> CurFlyAttr;  // the texts that fly now, except that of power
    engine::Ref<ItemFlyAttr> CurPowerFlyAttr;
    std::deque<FlyAttrInfo> NeedShow;
    double m_LastShowTime = 0;
    engine::Ref<engine::Transform> m_FlyAttrRoot;
};

}  // namespace QEND
