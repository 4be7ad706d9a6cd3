/*
 * Turns gains of experience and uses of special skills into short texts that fly along a curve.
 * The event handlers only build a text and put it into one of two queues, one for experience and
 * one for skills. Each frame, OnFrame takes at most one due text from each queue, gets an item for
 * it from the pool of its type, and then moves the flying items on. An item works out its place,
 * scale and alpha from the time since its start, and its pool hides it once Move returns false.
 */
#include "hud/FixedFlyManager.h"

#include <algorithm>
#include <cmath>

#include "config/ConfigManager.h"
#include "config/JingJieConfig.h"
#include "core/Clock.h"
#include "core/EventNames.h"
#include "core/ScriptSetting.h"
#include "data/PlayerData.h"
#include "data/RegisterHandler.h"
#include "engine/base/Find.h"
#include "hud/FlyTextManager.h"
#include "net/msg/Activity.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

constexpr double textInterval = 0.3;        // seconds between two texts
constexpr int32_t maxLevels = 10000;        // levels that are counted at once, whatever the server says
constexpr int32_t expSourceWithRate = 277;  // the source of experience whose rate is shown

struct FixedFlyTemplates {
    std::map<int32_t, std::string> paths = {
        {0, "UI/Prefabs/FixedFlyText/FirstRes/Item_Exp"},
        {1, "UI/Prefabs/FixedFlyText/Item_Mochong"},
        {2, "UI/Prefabs/FixedFlyText/Item_Huanling"},
    };
};

struct SkillName {
    int32_t showtype;
    FixedFlyType kind;
    const char* text;
};
// A showtype that has no entry here shows no text.
constexpr SkillName skillNames[] = {{63, FixedFlyType::Mochong, "CS.FixedFlyManager.289.0"},
                                    {69, FixedFlyType::Huanling, "CS.FixedFlyManager.281.0"}};

}  // namespace

void FixedFlyItem::Describe(engine::Type<FixedFlyItem>& type) {
    using Self = FixedFlyItem;
    type.Base<engine::Component>()
        .Fields<&Self::ShowText, &Self::AniCurve, &Self::EffectGo>()
        .ScriptOnlyFields<&Self::mType, &Self::AniStart>()
        .Methods<&Self::Init, &Self::Recycle, &Self::GetAnimationPos, &Self::GetAnimationScale,
                 &Self::GetAnimationAlpha, &Self::GetAnimationTime>();
}

// The Move at the end puts the text at the beginning of its curve at once. Without it, a reused
// item would first appear where its last flight ended.
void FixedFlyItem::Init(double startTime, const std::string& text, FixedFlyType type) {
    AniStart = startTime;
    mType = type;
    if (ShowText) ShowText->SetText(text);
    if (EffectGo) EffectGo->SetActive(type != FixedFlyType::Exp);
    Move(startTime);
}

void FixedFlyItem::Recycle() {
    if (EffectGo) EffectGo->SetActive(false);
}

// The curve's offsets are scaled by 100, so an offset of 0.5 becomes 50 units of the UI.
engine::Vec2 FixedFlyItem::GetAnimationPos(float time) const {
    constexpr float unit = 100;
    return AniCurve ? AniCurve->RawOffsetAt(time) * unit : engine::Vec2();
}

bool FixedFlyItem::Move(double now) {
    if (!ShowText || !AniCurve) return false;
    // The difference is taken in double and only then narrowed. A float clock would lose fractions
    // of a second after a long run.
    const auto time = static_cast<float>(now - AniStart);
    const engine::Vec2 offset = GetAnimationPos(time);
    ShowText->GetTransform().SetLocalPosition({offset.x, offset.y, 0});
    AniCurve->ApplyScaleAndAlpha(*ShowText, time);
    return time <= AniCurve->GetAnimationTime();
}

void FixedFlyManager::Describe(engine::Type<FixedFlyManager>& type) {
    using Self = FixedFlyManager;
    type.Base<IModule>()
        .StaticField<&ScriptSetting<&FixedFlyTemplates::paths>>("m_FlyTextPath")
        .StaticProperties<&Self::fixedFly>()
        .Statics<&Self::Newer, &Self::CloseAllFixedFly>()
        .Properties<&Self::ExpRoot, &Self::SkillRoot>()
        .Methods<&Self::InitFixedFly, &Self::OnPlayerJingJieExp, &Self::OnSkillFlyText, &Self::NumberConvert,
                 &Self::DoProcessText, &Self::ShowFixedFly, &Self::UpdateFixedText, &Self::Recycle>();
    DescribeHandlers<&Self::OnAddExpInfo>(type);
}

bool FixedFlyManager::LoadSrv(IModuleServer& server) {
    dynamic_cast<ModuleServer&>(server).GFixedFlyMgr = this;
    return true;
}

void FixedFlyManager::InitializeSrv() {
    RegisterHandler<&FixedFlyManager::OnPlayerJingJieExp>(GE_PALYER_JINGJIE_EXP, *this);
    RegisterHandler<&FixedFlyManager::OnSkillFlyText>(GE_FLY_SKILL, *this);
    RegisterHandler<&FixedFlyManager::OnAddExpInfo>(GE_AddExpInfo, *this);
    RegisterHandler<&FixedFlyManager::OnCleanupUserData>(GE_CLEANUP_USER_DATA, *this);
    InitFixedFly();
}

void FixedFlyManager::InitFixedFly() {
    for (auto& pool : texts) pool.ForgetAll();
}

// `cached` is the manager's own field, filled on the first success. A null result leaves it empty,
// so the next call searches again.
engine::Transform* FixedFlyManager::FindTextRootChild(engine::Ref<engine::Transform>& cached, const char* childName) {
    FlyTextManager* flyTexts = cached ? nullptr : FlyTextManager::flyText();
    if (engine::Transform* root = flyTexts ? flyTexts->FlyTextRoot() : nullptr) cached = root->FindChild(childName);
    return cached.Get();
}

void FixedFlyManager::CloseAllFixedFly() {
    FixedFlyManager* self = fixedFly();
    if (!self) return;
    // The pools must let go of their items before the parents are destroyed, because the items are
    // children of these parents. The queues stay as they are.
    self->InitFixedFly();
    for (auto* parent : {&self->mExpRoot, &self->mSkillRoot}) {
        if (*parent) engine::Runtime::Current().Destroy(&(*parent)->Owner());
        *parent = nullptr;
    }
}

// --- Choosing the texts

void FixedFlyManager::Add(TextQueue& queue, const std::string& text, FixedFlyType type) {
    // When the queue is full, the new text is dropped and those that wait keep their places.
    if (queue.infos.size() < maxWaitingTexts) queue.infos.push_back({text, type});
}

void FixedFlyManager::OnAddExpInfo(const MsgData_sAddExpInfo& msg) {
    // Written this way, the test also turns away NaN, which `msg.exp <= 0` would let through.
    if (!(msg.exp > 0)) return;
    constexpr double maxExp = 9e18;
    const std::string gain = NumberConvert(static_cast<int64_t>(std::min(msg.exp, maxExp)));
    // 0.07 times 100 is 7.000000000000001.
    const double percent = std::round(msg.rate * 1e6) / 1e4;
    // A rate of 0.07 gives 70000 / 10000 = 7 percent; up to four decimals are kept. For other
    // sources, or without a rate, the text has the gain alone.
    Add(mProcessText,
        msg.src == expSourceWithRate && msg.rate > 0 ? MyLoc::Format("CS.FixedFlyManager.221.0", gain, percent)
                                                     : MyLoc::Format("CS.FixedFlyManager.210.0", gain),
        FixedFlyType::Exp);
}

void FixedFlyManager::OnPlayerJingJieExp(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    const BaseAttr& player = *PlayerData::Instance().BaseAttr;
    const auto level = std::max(0, static_cast<int32_t>(player.JingJieLevel()));
    // This difference may be negative after a rise in level, until the loop adds the "exp" of each
    // level passed. From level 3 with 80 to level 5 with 10, where levels 3 and 4 have 100 and
    // 200, it is 10 - 80 + 100 + 200 = 230.
    int64_t gain = static_cast<int64_t>(player.JingJieExp()) - parameter->longParameter;
    // `level` is at least 0 here, so the subtraction can't overflow, and a very low old level
    // can't make the loop run for more than `maxLevels` rounds.
    for (int32_t passedLevel = std::max(parameter->intParameter, level - maxLevels); passedLevel < level; ++passedLevel)
        gain += Column<int64_t>(ConfigManager::Instance().Jingjie().GetLevelConfig(passedLevel), "exp");
    if (gain > 0) Add(mProcessText, MyLoc::Format("CS.FixedFlyManager.250.0", NumberConvert(gain)), FixedFlyType::Exp);
}

void FixedFlyManager::OnSkillFlyText(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    for (const SkillName& name : skillNames) {
        if (name.showtype == parameter->intParameter)
            Add(mSkillProcessText, MyLoc::Format(name.text, parameter->stringParameter), name.kind);
    }
}

void FixedFlyManager::OnCleanupUserData(GameEvent, EventParameter*) {
    mProcessText.infos.clear();
    mSkillProcessText.infos.clear();
}

// The division cuts off the rest instead of rounding: 999999 is written in full, 1239999 becomes
// 123 ten thousands, and 1000000000 becomes 10 hundred millions.
std::string FixedFlyManager::NumberConvert(int64_t number) const {
    constexpr int64_t tenThousand = 10000, hundredMillion = 100000000;
    if (number <= 999999) return std::to_string(number);
    if (number <= 999999999) return MyLoc::Format("CS.FixedFlyManager.262.0", number / tenThousand);
    return MyLoc::Format("CS.FixedFlyManager.266.0", number / hundredMillion);
}

// --- Showing them

void FixedFlyManager::ShowFixedFly(FixedFlyType type, const std::string& text) {
    const auto index = static_cast<size_t>(type);
    // A negative type becomes a huge index through the cast, so this one test catches it as well
    // as `Max`.
    if (index >= texts.size()) return;
    FixedFlyItem* item = texts[index].ReuseOrMake(
        engine::Lookup(ScriptSetting<&FixedFlyTemplates::paths>(), static_cast<int32_t>(index)),
        type == FixedFlyType::Exp ? ExpRoot() : SkillRoot());
    if (item) item->Init(UnscaledTime(), text, type);
}

// Each queue has its own time, so experience and skills don't delay each other. During a film
// nothing is taken out; afterwards the texts come one by one, more than 0.3 seconds apart.
void FixedFlyManager::ShowNextIfDue(TextQueue& queue) {
    if (queue.infos.empty() || IsFilmPlaying() || UnscaledTime() - queue.lastShownTime <= textInterval) return;
    // The text is moved out first, since pop_front destroys the element.
    const FixedFlyInfo next = std::move(queue.infos.front());
    queue.infos.pop_front();
    queue.lastShownTime = UnscaledTime();
    ShowFixedFly(next.type, next.text);
}

void FixedFlyManager::DoProcessText() {
    ShowNextIfDue(mProcessText);
    ShowNextIfDue(mSkillProcessText);
}

void FixedFlyManager::UpdateFixedText(FixedFlyItem* item, double now) {
    if (item && !item->Move(now)) Recycle(item);
}

// The item isn't asked for its pool: each pool is tried, and the effect is switched off only where
// StopAndHide reports success.
void FixedFlyManager::Recycle(FixedFlyItem* item) {
    for (auto& pool : texts) {
        if (pool.StopAndHide(item)) item->Recycle();
    }
}

void FixedFlyManager::OnFrame() {
    DoProcessText();
    // A text that DoProcessText has just started is moved in this same frame, too.
    for (auto& pool : texts)
        pool.UpdateAll([now = UnscaledTime()](FixedFlyItem& item) { return item.Move(now); },
                       [](FixedFlyItem& item) { item.Recycle(); });
}

}  // namespace QEND
