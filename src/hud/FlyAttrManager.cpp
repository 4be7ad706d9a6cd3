/*
 * Shows changes of attributes as texts that are taken from caches, one cache for each template.
 * The event handler compares two lists of values and either shows a change of power at once or
 * queues the change. OnFrame hides the canvas during films and otherwise starts one queued change
 * whenever the gap has passed. Both ways lead through ShowAttrChange to GetFlyAttr, and
 * RemoveFlyAttr puts a text back into the cache it came from.
 */
#include "hud/FlyAttrManager.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"
#include "core/EventNames.h"
#include "core/ScriptSetting.h"
#include "data/RegisterHandler.h"
#include "engine/base/Find.h"
#include "hud/FlyPool.h"
#include "hud/ItemFlyAttr.h"

namespace QEND {
namespace {

constexpr const char* attrRoot = "UI/Prefabs/FlyAttr/FirstRes/FlyAttrRoot";
constexpr int32_t sortingOrder = 600;
constexpr int32_t firstOtherPrefab = 2;  // the index of the first template for other attributes
constexpr engine::Vec2 powerPosition{0, -150}, otherPosition{200, 50};

}  // namespace

void FlyAttrManager::Describe(engine::Type<FlyAttrManager>& type) {
    using Self = FlyAttrManager;
    type.Base<IModule>()
        .StaticProperties<&Self::flyAttr>()
        .Statics<&Self::Newer, &Self::CloseAllFlyAttr, &Self::GetShowAttr>()
        .StaticField<&ScriptSetting<&FlyAttrSettings::ShowAttr>>("ShowAttr")
        .StaticField<&ScriptSetting<&FlyAttrSettings::Prefabs>>("Prefabs")
        .StaticField<&ScriptSetting<&FlyAttrSettings::ShowAttrGap>>("ShowAttrGap")
        .Properties<&Self::FlyAttrRoot>()
        .Methods<&Self::OnGameEventAttrChange, &Self::ShowAttrChange, &Self::ShowTextChange, &Self::GetFlyAttr,
                 &Self::RemoveFlyAttr>()
        .ScriptOnlyFields<&Self::CurFlyAttr, &Self::CurPowerFlyAttr>();
}

IModule* FlyAttrManager::Newer(engine::SceneObject* go) { return go ? go->AddComponent<FlyAttrManager>() : nullptr; }

bool FlyAttrManager::LoadSrv(IModuleServer& server) {
    dynamic_cast<ModuleServer&>(server).GFlyAttrMgr = this;
    return true;
}

void FlyAttrManager::InitializeSrv() { RegisterHandler<&FlyAttrManager::OnGameEventAttrChange>(GE_FLY_ATTR, *this); }

// The result has one value for each entry of `ShowAttr`, in the same order, with 0 where
// `attributes` is too short. OnGameEventAttrChange depends on this, as it matches values to types
// by position.
std::vector<double> FlyAttrManager::GetShowAttr(const BaseAttr::Values& attributes) {
    std::vector<double> values;
    for (BasicAttrEnum type : SharedSettings().ShowAttr) {
        const auto index = static_cast<size_t>(type);
        values.push_back(index < attributes.size() ? attributes[index] : 0);
    }
    return values;
}

engine::Transform* FlyAttrManager::FlyAttrRoot() {
    if (!m_FlyAttrRoot) m_FlyAttrRoot = MakeHudCanvas(attrRoot, "FlyAttrRoot", sortingOrder);
    return m_FlyAttrRoot.Get();
}

void FlyAttrManager::OnGameEventAttrChange(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    const auto before = engine::FromValue<std::vector<double>>(parameter->objParameter);
    const auto now = engine::FromValue<std::vector<double>>(parameter->objParameter1);
    const std::vector<BasicAttrEnum> types = SharedSettings().ShowAttr;
    // The shortest list sets the limit, as scripts may replace `ShowAttr` and the lists then
    // differ in length.
    for (size_t i = 0; i < std::min({before.size(), now.size(), types.size()}); ++i) {
        // The difference is truncated, not the two values: from 10.4 to 11.2 it is 0.8, so nothing
        // is shown, although the values would read 10 and 11.
        if (TruncateToInteger(now[i] - before[i]) == 0) continue;
        const FlyAttrInfo info{types[i], TruncateToInteger(before[i]), TruncateToInteger(now[i])};
        // Power waits, too, while an older change of it does: else its number would run backwards.
        if (info.AttrType == BasicAttrEnum::Power && !IsFilmPlaying() &&
            !engine::Contains(NeedShow, BasicAttrEnum::Power, &FlyAttrInfo::AttrType))
            ShowAttrChange(info.AttrType, info.OldValue, info.NewValue, 0);
        else if (NeedShow.size() < maxWaitingTexts)
            NeedShow.push_back(info);
    }
}

// The canvas is switched before the early return, so that it comes back after a film even when no
// change waits.
void FlyAttrManager::OnFrame() {
    // Texts that fly when a film begins go on after it: a quest's reward comes just before its film.
    if (m_FlyAttrRoot) m_FlyAttrRoot->Owner().SetActive(!IsFilmPlaying());
    // The texts fly by this clock, too: by another one they would cover each other in slow motion.
    const double now = GameTime();
    if (NeedShow.empty() || IsFilmPlaying() || now < m_LastShowTime + static_cast<double>(SharedSettings().ShowAttrGap))
        return;
    const FlyAttrInfo next = NeedShow.front();
    NeedShow.pop_front();
    m_LastShowTime = now;
    ShowAttrChange(next.AttrType, next.OldValue, next.NewValue, 0);
}

ItemFlyAttr* FlyAttrManager::ShowChange(BasicAttrEnum type, int64_t oldValue, int64_t newValue, float delay) {
    const bool isPower = type == BasicAttrEnum::Power;
    // Growing power takes template 0 and shrinking power 1; other attributes take 2 and 3. Equal
    // values count as shrinking.
    ItemFlyAttr* item = GetFlyAttr((isPower ? 0 : firstOtherPrefab) + (newValue > oldValue ? 0 : 1));
    const engine::Vec2 position = isPower ? powerPosition : otherPosition;
    if (!item) return nullptr;
    if (!isPower) CurFlyAttr.push_back(item);
    item->Init(type, oldValue, newValue, position.x, position.y, delay);
    return item;
}

void FlyAttrManager::ShowAttrChange(BasicAttrEnum type, int64_t oldValue, int64_t newValue, float delay) {
    if (type != BasicAttrEnum::Power) {
        ShowChange(type, oldValue, newValue, delay);
        return;
    }
    // Only one text of power flies at a time. The old one goes back to its cache first, so
    // GetFlyAttr can use it again right away for the new change.
    RemoveFlyAttr(CurPowerFlyAttr.Get());
    CurPowerFlyAttr = ShowChange(type, oldValue, newValue, delay);
}

// `Exp` serves here only as a type other than power, which selects the templates for other
// attributes. The name is set after Init, so that `text` is what stays.
void FlyAttrManager::ShowTextChange(const std::string& text, int64_t oldValue, int64_t newValue, float delay) {
    ItemFlyAttr* item = ShowChange(BasicAttrEnum::Exp, oldValue, newValue, delay);
    if (item && item->NameText) item->NameText->SetText(text);
}

ItemFlyAttr* FlyAttrManager::GetFlyAttr(int32_t index) {
    const std::vector<std::string>& prefabs = SharedSettings().Prefabs;
    if (index < 0 || index >= static_cast<int32_t>(prefabs.size())) return nullptr;
    if (engine::Ref<ItemFlyAttr> item = PopLastAlive(m_CacheFlyAttr[index])) {
        item->Owner().SetActive(true);
        return item.Get();
    }
    auto* item = MakeChild<ItemFlyAttr>(prefabs[static_cast<size_t>(index)], FlyAttrRoot());
    // RemoveFlyAttr finds the right cache by this index, so it must be set before the text is
    // first removed.
    if (item) item->ShowType = index;
    return item;
}

// Null is allowed, since ShowAttrChange passes its power text even when there is none.
void FlyAttrManager::RemoveFlyAttr(ItemFlyAttr* item) {
    if (!item) return;
    std::erase(CurFlyAttr, engine::Ref<ItemFlyAttr>(item));
    item->Owner().SetActive(false);
    auto& idle = m_CacheFlyAttr[item->ShowType];
    // A text that is removed twice must not be in the cache twice, or GetFlyAttr would hand it out
    // for two changes at once.
    if (!engine::Contains(idle, engine::Ref<ItemFlyAttr>(item))) idle.push_back(item);
    if (CurPowerFlyAttr == item) CurPowerFlyAttr = nullptr;
}

// Drops the changes that still wait, too. The texts end along with the canvas, their parent, and
// FlyAttrRoot makes a new canvas when the next text needs one.
void FlyAttrManager::CloseAllFlyAttr() {
    FlyAttrManager* self = flyAttr();
    if (!self) return;
    self->m_CacheFlyAttr.clear();
    self->NeedShow.clear();
    self->CurFlyAttr.clear();
    if (self->m_FlyAttrRoot) engine::Runtime::Current().Destroy(&self->m_FlyAttrRoot->Owner());
    self->m_FlyAttrRoot = nullptr;
    self->CurPowerFlyAttr = nullptr;
}

}  // namespace QEND
