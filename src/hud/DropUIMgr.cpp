/*
 * Turns events about drops into names in the world and things that fly over the screen. OnEvent
 * reads the arguments and passes them on. Names move between mDropTextList, which are shown, and
 * mUnusedList, which wait to be used again; OnFrame moves the flights on and puts away those that
 * have ended. A picture that arrives makes the bag bounce and sends EU_SHOW_DROPFLYTIP, which
 * OnEvent puts into a queue that shows its tips one after another. OnBeginSceneLoad clears the
 * names, flights and queue.
 */
#include "hud/DropUIMgr.h"

#include <algorithm>

#include "core/Clock.h"
#include "core/EventNames.h"
#include "core/EventToUI.h"
#include "core/ScriptSetting.h"
#include "data/RegisterHandler.h"
#include "engine/base/Find.h"
#include "engine/tween/Tweens.h"
#include "scene/DropMgr.h"

namespace QEND {
namespace {

using engine::Vec3;

constexpr const char* dropRoot = "UI/Prefabs/Drop/FirstRes/DropUIRoot";
constexpr const char* textPrefab = "UI/Prefabs/Drop/FirstRes/DropText";

// Only the defaults. Describe offers each of them to scripts as a static field, so the code reads
// them through ScriptSetting at each use.
struct DropSettings {
    std::string item = "UI/Prefabs/Drop/FirstRes/DropFlyItem", gold = "UI/Prefabs/Drop/FirstRes/DropGoldFlyItem",
                tip = "UI/Prefabs/Drop/FirstRes/DropFlyTipItem", effect = "UI/Prefabs/Drop/FirstRes/DropEffectFlyItem";
    float maxHoldTime = 60;  // seconds that a name is kept without a drop
};

constexpr double mIntervalTime = 0.8;    // seconds between two tips
constexpr float labelCheckInterval = 5;  // seconds between two checks of the idle labels

// Splits 0xRRGGBB into parts from 0 to 1, with full alpha: 0x20EB6D has 32, 235 and 109, which
// gives about 0.125, 0.922 and 0.427.
constexpr engine::Color Rgb(uint32_t rgb) {
    constexpr float f = 1 / 255.0f;
    return {static_cast<float>(rgb >> 16 & 255) * f, static_cast<float>(rgb >> 8 & 255) * f,
            static_cast<float>(rgb & 255) * f, 1};
}

// The colours of an item's name, by its quality.
constexpr DropColors colors[] = {
    {Rgb(0xFFFFFF), Rgb(0x222222)}, {Rgb(0x20EB6D), Rgb(0x041802)}, {Rgb(0x34CEEF), Rgb(0x00266C)},
    {Rgb(0xB57FFF), Rgb(0x11051F)}, {Rgb(0xE8C01F), Rgb(0x311100)}, {Rgb(0xFFFC00), Rgb(0xFFFC00)},
    {Rgb(0xFF0000), Rgb(0x1B0000)}, {Rgb(0xFF0000), Rgb(0x1B0000)},
};
const DropColors& ColorsOf(int32_t quality) {
    // The table has eight entries, so a quality of 12 gets the last one, 7, and a negative one
    // gets 0.
    return colors[std::clamp<int32_t>(quality, 0, static_cast<int32_t>(std::size(colors)) - 1)];
}

// T has to fit what the sender put into the slot. ShowArrival writes to the slots too, so read all
// arguments before sending another event.
template <class T>
T Arg(UIEventArg slot) {
    return engine::FromValue<T>(EventToUI::GetArg(slot));
}

// Each name needs its branch in OnEvent, which ignores names that it doesn't know.
constexpr const char* dropEvents[] = {"EU_ADD_DROPITEMTEXT",  "EU_REMOVE_DROPITEMTEXT", "EU_SHOW_DROPFLY",
                                      "EU_SHOW_DROPGOLDGFLY", "EU_SHOW_DROPFLYTIP",     "EU_SHOW_DROPEFFECTFLY"};

}  // namespace

void DropUIMgr::Describe(engine::Type<DropUIMgr>& type) {
    using Self = DropUIMgr;
    type.Base<IModule>()
        .Statics<&Self::Newer>()
        .StaticField<&ScriptSetting<&DropSettings::maxHoldTime>>("fMaxHoldTime")
        .StaticField<&ScriptSetting<&DropSettings::item>>("mDropFlyItemPath")
        .StaticField<&ScriptSetting<&DropSettings::gold>>("mDropGoldFlyItemPath")
        .StaticField<&ScriptSetting<&DropSettings::tip>>("mDropFlyTipItemPath")
        .StaticField<&ScriptSetting<&DropSettings::effect>>("mDropEffectFlyItemPath")
        .Properties<&Self::DropTextRoot, &Self::DropFlyRoot>()
        .Methods<&Self::OnEvent, &Self::OnBeginSceneLoad, &Self::Create, &Self::RecycleDropText, &Self::ShowDropFlyItem,
                 &Self::ShowDropGoldFlyItem, &Self::ShowDropFlyTipItem, &Self::ShowDropEffectFlyItem, &Self::DoBagTween,
                 &Self::RecycleDropFlyItem, &Self::RecycleDropGoldFlyItem, &Self::RecycleDropFlyTipItem,
                 &Self::RecycleDropEffectFlyItem>();
}

bool DropUIMgr::LoadSrv(IModuleServer& server) {
    // The cast to a reference throws std::bad_cast if the server is not a ModuleServer.
    dynamic_cast<ModuleServer&>(server).GDropTextMgr = this;
    return true;
}

void DropUIMgr::InitializeSrv() {
    // All four do the same clearing. Doing it twice is harmless, as the lists are empty by then.
    for (GameEvent event :
         {GE_AFTER_LOADSCENE, GE_BEGIN_LOADSCENE, GE_BEGIN_LOADSCENE_LOGIN, GE_BEGIN_LOADSCENE_CREATE_ROLE})
        RegisterHandler<&DropUIMgr::OnBeginSceneLoad>(event, *this);
    for (const char* event : dropEvents) EventToUI::RegisterEvent(event, {this, &DropUIMgr::OnEvent});
}

engine::Transform* DropUIMgr::DropTextRoot() {
    // Made at the first use, and again if the old one is gone.
    if (!mDropTextRoot) mDropTextRoot = MakeHudCanvas(dropRoot, "DropTextRoot", 500);
    return mDropTextRoot.Get();
}

engine::Transform* DropUIMgr::DropFlyRoot() {
    if (!mDropFlyRoot) mDropFlyRoot = MakeHudCanvas(dropRoot, "DropFlyRoot", 700);
    return mDropFlyRoot.Get();
}

void DropUIMgr::OnEvent() {
    const std::string event = EventToUI::sEvent();
    if (event == "EU_ADD_DROPITEMTEXT") {
        auto drop = Arg<engine::Ref<engine::SceneObject>>(Arg1);
        const auto quality = Arg<int32_t>(Arg3);
        // A quality of -1 means that the drop gets no name.
        if (!drop || quality == -1) return;
        RecycleDropText(FindLabel(drop));  // if the event comes twice, the drop still has one name
        Create(drop.Get(), Arg<std::string>(Arg2), quality);
    } else if (event == "EU_REMOVE_DROPITEMTEXT") {
        RecycleDropText(FindLabel(Arg<engine::Ref<engine::SceneObject>>(Arg1)));
    } else if (event == "EU_SHOW_DROPFLY") {
        ShowDropFlyItem(UnscaledTime(), Arg<std::string>(Arg1), Arg<Vec3>(Arg2), Arg<Vec3>(Arg3),
                        Arg<std::string>(Arg4), Arg<int32_t>(Arg5));
    } else if (event == "EU_SHOW_DROPGOLDGFLY") {
        ShowDropGoldFlyItem(Arg<int32_t>(Arg1), Arg<Vec3>(Arg2));
    } else if (event == "EU_SHOW_DROPFLYTIP") {
        // When the queue is full, the new tip is dropped and the waiting ones stay.
        if (mProcessFlyTips.size() < maxWaitingTexts)
            mProcessFlyTips.push_back({Arg<std::string>(Arg1), Arg<int32_t>(Arg2)});
    } else if (event == "EU_SHOW_DROPEFFECTFLY") {
        ShowDropEffectFlyItem(UnscaledTime(), Arg<std::string>(Arg1), Arg<Vec3>(Arg2), Arg<Vec3>(Arg3));
    }
}

void DropUIMgr::OnBeginSceneLoad(GameEvent, EventParameter*) {
    // Goes over a copy, because RecycleDropText takes each label out of the list itself.
    for (const auto& label : std::vector(mDropTextList)) RecycleDropText(label.Get());
    // What is left are references to labels that no longer exist, which RecycleDropText skips.
    mDropTextList.clear();
    items.StopAndHide();
    gold.StopAndHide();
    tips.StopAndHide();
    flyingEffects.StopAndHide();
    mProcessFlyTips.clear();
}

// --- Names

DropText* DropUIMgr::FindLabel(const engine::Ref<engine::SceneObject>& drop) const {
    // Without the check of `drop`, a null one would match a label that has lost its drop.
    return engine::FindIf(mDropTextList, [&](const auto& label) { return label && drop && label->dropItemObj == drop; })
        .Get();
}

DropText* DropUIMgr::Create(engine::SceneObject* drop, const std::string& text, int32_t quality) {
    engine::Ref<DropText> label = PopLastAlive(mUnusedList);
    if (label) {
        label->holdTime = 0;
    } else {
        engine::SceneObject* object = MakeChild(textPrefab, DropTextRoot());
        if (!object) return nullptr;
        label = object->GetOrAddComponent<DropText>();
    }
    label->Owner().SetActive(true);
    label->quality = quality;
    label->Init(drop, text, ColorsOf(quality));
    mDropTextList.push_back(label);
    return label.Get();
}

void DropUIMgr::RecycleDropText(DropText* label) {
    // The erasing is also the test: a label that isn't shown is left alone, so recycling it twice
    // can't put it into mUnusedList twice.
    if (!label || std::erase(mDropTextList, engine::Ref<DropText>(label)) == 0) return;
    label->Owner().SetActive(false);
    label->dropItemObj = nullptr;
    label->holdTime = 0;
    mUnusedList.push_back(label);
}

void DropUIMgr::RemoveUnusedLabels() {
    // A drop may have been destroyed without an event.
    for (size_t i = mDropTextList.size(); i-- > 0;) {
        // The loop counts down because recycling removes the entry and moves those behind it
        // forward; going up, the next one would be skipped.
        if (mDropTextList[i] && !mDropTextList[i]->dropItemObj) RecycleDropText(mDropTextList[i].Get());
    }
    fTime += FrameTime();
    // Until then, the time only adds up in fTime, and the check gives the whole sum to each idle
    // label. With a limit of 60 seconds, a label goes at about the twelfth check, some 55 to 60
    // seconds after it was put away.
    if (fTime <= labelCheckInterval) return;
    std::erase_if(mUnusedList, [this](const auto& label) {
        if (!label) return true;
        label->holdTime += fTime;
        if (label->holdTime <= ScriptSetting<&DropSettings::maxHoldTime>()) return false;
        label->Destory();
        return true;
    });
    fTime = 0;
}

void DropUIMgr::FadeOverlappingNames() {
    for (const auto& label : mDropTextList) {
        engine::Transform* text = label ? label->GetTransform().FindChild("Text") : nullptr;
        // Names behind the camera still get a place on the UI, and would push visible ones away
        // there. The rank is the negated quality, so that the better item has the lower one:
        // quality 4 gives -4, quality 1 gives -1.
        if (text && !WorldOverlay::IsBehindCamera(label->dropItemObj.Get()))
            names.Add(label->GetTransform(), text->GetComponent<engine::Text>(), label->Owner(),
                      -static_cast<float>(label->quality));
    }
    names.FadeStepAndClear();
}

// --- Flights

void DropUIMgr::ShowDropFlyItem(double startTime, const std::string& icon, const Vec3& start, const Vec3& end,
                                const std::string& itemName, int32_t quality) {
    if (DropFlyItem* item = items.ReuseOrMake(ScriptSetting<&DropSettings::item>(), DropFlyRoot()))
        item->Init(startTime, icon, start, end, itemName, quality);
}

void DropUIMgr::ShowDropGoldFlyItem(int32_t count, const Vec3& position) {
    if (DropGoldFlyItem* item = gold.ReuseOrMake(ScriptSetting<&DropSettings::gold>(), DropFlyRoot()))
        item->Init(UnscaledTime(), count, position);
}

void DropUIMgr::ShowDropFlyTipItem(const std::string& itemName, int32_t quality) {
    engine::Transform* root = DropFlyRoot();
    DropFlyTipItem* item =
        tips.ReuseOrMake(ScriptSetting<&DropSettings::tip>(), root ? root->FindChild("CenterTopRoot") : nullptr);
    const DropColors& nameColors = ColorsOf(quality);
    if (item) item->Init(itemName, UnscaledTime(), nameColors.text, nameColors.outline);
}

void DropUIMgr::ShowDropEffectFlyItem(double startTime, const std::string& effect, const Vec3& start, const Vec3& end) {
    if (DropEffectFlyItem* item = flyingEffects.ReuseOrMake(ScriptSetting<&DropSettings::effect>(), DropFlyRoot()))
        item->Init(startTime, effect, start, end);
}

void DropUIMgr::DoBagTween() {
    auto drops = ModuleServer::MS().GDropMgr;
    engine::Ref<engine::Transform> bag = drops ? drops->PickFlyTarget() : nullptr;
    // A bag that is still bouncing is left alone, so items that arrive together cause one bounce.
    if (!bag || engine::Tweens::Running(bag->Owner())) return;
    constexpr float seconds = 0.3f, large = 1.2f;
    // Grows to 1.2 in 0.3 seconds and shrinks back in another 0.3. The bag may be gone by the time
    // the first part ends, so it is checked again.
    engine::Tweens::Scale(bag->Owner(), {large, large, large}, seconds)->OnEnd([bag] {
        if (bag) engine::Tweens::Scale(bag->Owner(), {1, 1, 1}, seconds);
    });
}

void DropUIMgr::RecycleDropFlyItem(DropFlyItem* item, bool isDone) {
    // With isDone false, the picture is put away without a bounce or a tip.
    if (items.StopAndHide(item) && isDone) ShowArrival(*item);
}

void DropUIMgr::ShowArrival(const DropFlyItem& item) {
    // A failure in the bounce is only logged, so the tip is still sent.
    engine::RunAndLogFailure("bag", [this] { DoBagTween(); });
    // The order has to match OnEvent, which takes the name from Arg1 and the quality from Arg2.
    EventToUI::SetArg(Arg1, item.mItemName);
    EventToUI::SetArg(Arg2, item.mItemQuality);
    EventToUI::SendEvent("EU_SHOW_DROPFLYTIP");
}

void DropUIMgr::ShowNextTipIfDue(double now) {
    // If three items arrive at 10.0 after a long pause, their tips come at about 10.0, 10.8 and
    // 11.6.
    if (mProcessFlyTips.empty() || now - mLastTime <= mIntervalTime) return;
    // Taken out before pop_front, which destroys the entry.
    const FlyTipInfo next = std::move(mProcessFlyTips.front());
    mProcessFlyTips.pop_front();
    mLastTime = now;
    ShowDropFlyTipItem(next.name, next.quality);
}

void DropUIMgr::OnFrame() {
    // The same clock that gives the flights their start times. One value serves all of them in
    // this frame.
    const double now = UnscaledTime();
    auto moveItem = [now](auto& item) { return item.UpdateItem(now); };
    items.UpdateAll(moveItem, [this](DropFlyItem& item) { ShowArrival(item); });
    gold.UpdateAll(moveItem);
    tips.UpdateAll(moveItem);
    flyingEffects.UpdateAll(moveItem);
    ShowNextTipIfDue(now);
    // Has to come before the fading, so that names without a drop don't take room from the others.
    RemoveUnusedLabels();
    FadeOverlappingNames();
}

}  // namespace QEND
