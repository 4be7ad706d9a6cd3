/*
 * Turns messages about hits and text events into flying texts. OnSkillEffect limits the amount
 * with CheckHP and picks the texts by the kind of skill or by the flags. Texts over the main
 * player from hits, and Buff events, go into two queues; the others go straight to ShowFlyText.
 * OnFrame first starts the queued texts that are due and then moves those that fly. Health events
 * fill m_knownHealth, which CheckHP reads. skillCfg must be set before a hit's texts are shown, as
 * ShowFlyText reads it to decide on the image.
 */
#include "hud/FlyTextManager.h"

#include <algorithm>
#include <cmath>

#include "actor/ActorHealth.h"
#include "actor/ActorMgr.h"
#include "actor/PetObj.h"
#include "actor/PlayerObj.h"
#include "combat/Buff.h"
#include "config/SkillConfig.h"
#include "core/CallScriptForText.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/ScriptSetting.h"
#include "data/RegisterHandler.h"
#include "engine/base/Find.h"
#include "engine/text/Format.h"
#include "hud/FixedFlyManager.h"
#include "net/msg/Skill.h"
#include "ui/MyLoc.h"

namespace QEND {
namespace {

using Kind = FlyTextType;

constexpr const char* textRootPath = "UI/Prefabs/FlyText/FirstRes/FlyTextRoot";
constexpr int32_t textSortingOrder = 502;

// The keys are the numbers of FlyTextType, which are also the indices of the pools in `texts`. A
// kind without a path here shows no text.
struct FlyTextTemplates {
    std::map<int32_t, std::string> paths = {
        {0, "UI/Prefabs/FlyText/FirstRes/FlyText_Monster"}, {1, "UI/Prefabs/FlyText/FirstRes/FlyText_Player"},
        {2, "UI/Prefabs/FlyText/FirstRes/FlyText_Crit"},    {3, "UI/Prefabs/FlyText/FlyText_HP"},
        {4, "UI/Prefabs/FlyText/FirstRes/FlyText_Miss"},    {5, "UI/Prefabs/FlyText/FlyText_Special"},
        {6, "UI/Prefabs/FlyText/FlyText_Huanling"},         {7, "UI/Prefabs/FlyText/FlyText_Mochong"},
        {8, "UI/Prefabs/FlyText/FlyText_VipEquip"},         {9, "UI/Prefabs/FlyText/FlyText_VipEquipNum"},
    };
};

// Seconds that may lie between the messages about a hit and about the health that it leaves.
constexpr double maxHitDelay = 0.2;

constexpr const char* criticalHit = "CS.FlyTextManager.315.0";

// Skills whose hits look the same whatever they do.
struct SkillTextStyle {
    // Compared with GetSkillKind of the skill; a match makes OnSkillEffect ignore the flags of the
    // hit.
    int32_t showtype;
    Kind kind;
    const char *healText, *damageText;
};
constexpr SkillTextStyle skillTextStyles[] = {
    {MagicKeySkill, Kind::Mochong, "CS.FlyTextManager.213.0", "CS.FlyTextManager.217.0"},
    {SpiritSkill, Kind::Huanling, "CS.FlyTextManager.232.0", "CS.FlyTextManager.236.0"},
};

// The texts for the bits of a hit, in this order. A text with `hasAmount` contains the number, and replaces the plain
// one.
struct Effect {
    EFFECTMASK bit;
    const char* text;
    Kind kind;
    // `othersOnly` leaves the text out when the main player is the target; with `hasAmount`, an
    // amount of 0 leaves it out too.
    bool hasAmount, othersOnly;
};
constexpr Effect effects[] = {
    {SUPER, "CS.FlyTextManager.289.0", Kind::Special, true, true},
    {IGDEF, "CS.FlyTextManager.302.0", Kind::Special, true, true},
    {CRIT, criticalHit, Kind::Crit, true, false},
    {IGNORE, "CS.FlyTextManager.324.0", Kind::Buff, false, false},
    {MISS, "CS.BaseAttr.122.0", Kind::Buff, false, false},
    {BLOCKED, "CS.FlyTextManager.340.0", Kind::Buff, false, false},
    {IMMUNITY, "CS.FlyTextManager.348.0", Kind::Buff, false, false},
    {REFLEX, "CS.FlyTextManager.356.0", Kind::Special, false, false},
    {RAMPAGE, "CS.FlyTextManager.364.0", Kind::Buff, false, false},
    {REALM, "CS.FlyTextManager.374.0", Kind::Special, false, true},
};

// The equipment of VIPs; scripts may have other names for its parts.
struct VipEffect {
    EFFECTMASK bit;
    const char *text, *part;
};
constexpr VipEffect vipEffects[] = {
    {DIAMONDS, "CS.FlyTextManager.466.0", "1"},
    {KING, "CS.FlyTextManager.485.0", "2"},
    {SUPREME, "CS.FlyTextManager.504.0", "3"},
};

std::string VipText(const VipEffect& effect) {
    // The script is asked first; the localized text stands in if it returns nothing.
    return CallScriptForText("Common.FlyTextMapping", static_cast<int32_t>(Kind::VipEquip), std::string(effect.part))
        .value_or(MyLoc::Get(effect.text));
}

// Returns whether the player or his pet has cast the skill.
bool IsCastByPlayer(int64_t caster) {
    // For a pet, the ServerID of its master is compared instead of its own. Without a main player
    // the answer is false.
    ActorObj* player = CoreEntry::gActorMgr()->MainPlayer.Get();
    auto* pet = dynamic_cast<PetObj*>(CoreEntry::gActorMgr()->GetActorByServerID(caster));
    return player && (pet ? pet->m_MasterServerID : caster) == player->ServerID;
}

}  // namespace

// Lives only while OnSkillEffect runs: `target` is a plain pointer, so a text that has to wait
// keeps its owner as a Ref in FlyTextInfo instead.
struct FlyTextManager::Hit {
    engine::SceneObject* target;
    bool onPlayer;
    bool byPlayer;
    int32_t flags;
    int64_t damage;  // as it is shown
};

void FlyTextManager::Describe(engine::Type<FlyTextManager>& type) {
    using Self = FlyTextManager;
    type.Base<IModule>()
        .StaticField<&ScriptSetting<&FlyTextTemplates::paths>>("m_FlyTextPath")
        .StaticProperties<&Self::flyText>()
        .Constant("BIND_NAME", BIND_NAME)
        .ScriptOnlyFields<&Self::skillCfg>()
        .Statics<&Self::Newer, &Self::CloseAllFlyText>()
        .Properties<&Self::FlyTextRoot>()
        .Methods<&Self::InitFlyText, &Self::OnFlyTextEvent, &Self::CheckHP, &Self::CheckMask,
                 &Self::CheckPetSkillDamage, &Self::AddProcessInfo, &Self::ShowText, &Self::DoProcessInfo>()
        .Method<Self, void>("UpdateFlyText", &Self::UpdateFlyText)
        .Method<Self, bool, FlyText*, double>("UpdateFlyText", &Self::UpdateFlyText);
    DescribeHandlers<&Self::OnSkillEffect>(type);
}

bool FlyTextManager::LoadSrv(IModuleServer& server) {
    dynamic_cast<ModuleServer&>(server).GFlyTextMgr = this;
    return true;
}

void FlyTextManager::InitializeSrv() {
    RegisterHandler<&FlyTextManager::OnFlyTextEvent>(GE_FLYTEXT, *this);
    RegisterHandler<&FlyTextManager::OnSkillEffect>(GE_SC_SKILLEFFECT, *this);
    RegisterHandler<&FlyTextManager::RememberHealth>(GE_HPBAR_UPDATE, *this);
    InitFlyText();
}

// Destroys nothing: it only forgets the objects and drops the waiting texts. The canvas has to be
// destroyed separately, as CloseAllFlyText does.
void FlyTextManager::InitFlyText() {
    for (auto& pool : texts) pool.ForgetAll();
    mPlayerInfo.infos.clear();
    mPlayerBuffInfo.infos.clear();
}

engine::Transform* FlyTextManager::FlyTextRoot() {
    // Made anew whenever the reference is empty, so a failed load is tried again with the next
    // text.
    if (!m_FlyTextRoot) m_FlyTextRoot = MakeHudCanvas(textRootPath, "FlyTextRoot", textSortingOrder);
    return m_FlyTextRoot.Get();
}

void FlyTextManager::CloseAllFlyText() {
    FlyTextManager* self = flyText();
    if (!self) return;
    FixedFlyManager::CloseAllFixedFly();
    self->InitFlyText();
    // The texts go with the canvas, and the pools have forgotten them by now. Clearing the
    // reference below makes FlyTextRoot build a new canvas for the next text.
    if (self->m_FlyTextRoot) engine::Runtime::Current().Destroy(&self->m_FlyTextRoot->Owner());
    self->m_FlyTextRoot = nullptr;
}

// --- Choosing the texts

int64_t FlyTextManager::CheckHP(ActorObj* actor, int64_t damage) const {
    if (!actor || !actor->mBaseAttr) return damage;
    auto healthLeft = static_cast<int64_t>(actor->mBaseAttr->CurHP());
    const auto known = m_knownHealth.find(actor->EntityID);
    // If the health changed less than 0.2 seconds ago and is still the one noted, this hit may
    // already be counted in it, so the value before is used. When a hit of 500 took the health
    // from 300 to 0, the limit is 300 and 300 is shown.
    if (known != m_knownHealth.end() && UnscaledTime() - known->second.changeTime < maxHitDelay &&
        healthLeft == known->second.latestHealth)
        healthLeft = damage > 0 ? std::max(healthLeft, known->second.healthBefore)
                                : std::min(healthLeft, known->second.healthBefore);
    // A health of 0 sets no limit, so the whole damage is shown.
    if (damage > 0) return healthLeft > 0 ? std::min(healthLeft, damage) : damage;
    // Healing of -500 at 900 of 1000 gives max(-500, -100), so -100. The inner min keeps the limit
    // at 0 or below when the health exceeds its maximum, so that healing can't turn into damage.
    return std::max(damage, std::min<int64_t>(0, healthLeft - static_cast<int64_t>(actor->mBaseAttr->MaxHP())));
}

void FlyTextManager::RememberHealth(GameEvent, EventParameter* parameter) {
    if (!parameter || parameter->objParameter.GetKind() != engine::Value::Kind::Record) return;
    const auto health = parameter->objParameter.RecordPtr().As<ActorHealth>();
    if (!health || !health->Actor) return;
    constexpr size_t maxRemembered = 500;
    // CheckHP has no use for entries older than maxHitDelay, so they are dropped once more than
    // 500 are held.
    if (m_knownHealth.size() > maxRemembered)
        std::erase_if(m_knownHealth,
                      [](const auto& entry) { return UnscaledTime() - entry.second.changeTime > maxHitDelay; });
    const int64_t currentHealth = health->CurHp();
    // The first event about somebody tells nothing of the health before, so the maximum is taken
    // for it.
    auto [known, isFirst] =
        m_knownHealth.try_emplace(health->Actor->EntityID, KnownHealth{currentHealth, health->MaxHp(), UnscaledTime()});
    // An event that repeats the same health is skipped; otherwise healthBefore would become equal
    // to latestHealth, and the value before the hit would be lost.
    if (!isFirst && currentHealth != known->second.latestHealth)
        known->second = {currentHealth, known->second.latestHealth, UnscaledTime()};
}

void FlyTextManager::OnSkillEffect(const MsgData_sCastEffect& msg) {
    ActorObj* target = CoreEntry::gActorMgr()->GetActorByServerID(msg.TargetID);
    if (!target) return;
    const Hit hit{&target->Owner(), target->mActorType == AT_LOCAL_PLAYER, IsCastByPlayer(msg.CasterID), msg.Flags,
                  CheckHP(target, TruncateToInteger(msg.Damage))};
    skillCfg = SkillRow(msg.SkillID);
    if (const SkillTextStyle* style =
            engine::Find(skillTextStyles, GetSkillKind(skillCfg), &SkillTextStyle::showtype)) {
        const char* text = hit.damage < 0 ? style->healText : style->damageText;
        if (hit.damage != 0) ShowHitText(hit, MyLoc::Format(text, std::abs(hit.damage)), style->kind);
    } else if (hit.flags == 0) {
        ShowAmountText(hit);
    } else {
        ShowEffectTexts(hit);
    }
}

void FlyTextManager::ShowAmountText(const Hit& hit) {
    if (hit.damage < 0) ShowHitText(hit, "+" + std::to_string(-hit.damage), Kind::AddHP);
    if (hit.damage > 0)
        ShowHitText(hit, std::to_string(hit.damage), hit.onPlayer ? Kind::PlayerNormal : Kind::MonsterNormal);
}

// One hit can show several texts. With CRIT and KILL, a hit of 250 shows the critical text with
// its number and no plain one; with KILL alone, no row applies and ShowAmountText shows the 250.
// With MISS alone, no number appears.
void FlyTextManager::ShowEffectTexts(const Hit& hit) {
    bool hasShownAmount = false;
    for (const Effect& effect : effects) {
        if (!CheckMask(hit.flags, effect.bit) || (effect.othersOnly && hit.onPlayer)) continue;
        if (effect.hasAmount && hit.damage == 0) continue;
        ShowHitText(hit, effect.hasAmount ? MyLoc::Format(effect.text, hit.damage) : MyLoc::Get(effect.text),
                    effect.kind);
        hasShownAmount |= effect.hasAmount;
    }
    if (!hasShownAmount && (hit.flags & (KILL | KNOCKBACK))) ShowAmountText(hit);
    for (const VipEffect& effect : vipEffects) {
        if (!CheckMask(hit.flags, effect.bit)) continue;
        ShowHitText(hit, VipText(effect) + (hit.damage > 0 ? std::to_string(hit.damage) : ""), Kind::VipEquip);
    }
}

void FlyTextManager::OnFlyTextEvent(GameEvent, EventParameter* parameter) {
    if (!parameter) return;
    const auto kind = static_cast<Kind>(parameter->intParameter);
    const int64_t value = parameter->intParameter1;
    engine::SceneObject* owner = parameter->goParameter.Get();
    std::string text;
    if (kind == Kind::Buff || kind == Kind::Special) {
        if (parameter->objParameter.GetKind() == engine::Value::Kind::Text)
            text = engine::FromValue<std::string>(parameter->objParameter);
    } else if (kind <= Kind::AddHP) {
        // An amount of 0 shows nothing. Healing comes as a negative value, so -50 becomes "+50".
        if (value == 0) return;
        text = kind == Kind::Crit    ? MyLoc::Format(criticalHit, value)
               : kind == Kind::AddHP ? "+" + std::to_string(-value)
                                     : std::to_string(value);
    }
    if (kind != Kind::Buff) return ShowText(owner, text, kind, 0);
    auto& queue = mPlayerBuffInfo.infos;
    // Only the text is compared, not the owner. A name that already waits is not added twice, but
    // can be queued again once it has been shown.
    if (queue.size() < maxWaitingTexts && !engine::Contains(queue, text, &FlyTextInfo::text))
        queue.push_back({kind, owner, text});
}

// --- Showing them

void FlyTextManager::ShowHitText(const Hit& hit, const std::string& text, Kind kind) {
    if (hit.onPlayer) return AddProcessInfo(true, hit.target, text, kind, 0);
    FlyText* item = ShowFlyText(hit.target, text, kind);
    if (!item || hit.byPlayer) return;
    // Init has cleared this flag and ShowFlyText has already applied the full size, so the flag is
    // set afterwards and a second Move at the same time applies the smaller, fainter look.
    item->isOthersHit = true;
    item->Move(item->AniStart);
}

void FlyTextManager::AddProcessInfo(bool isPlayer, engine::SceneObject* owner, const std::string& text, Kind kind,
                                    int32_t) {
    if (!isPlayer) return ShowText(owner, text, kind, 0);
    if (mPlayerInfo.infos.size() < maxWaitingTexts) mPlayerInfo.infos.push_back({kind, owner, text});
}

void FlyTextManager::ShowText(engine::SceneObject* owner, const std::string& text, Kind kind, int32_t) {
    ShowFlyText(owner, text, kind);
}

FlyText* FlyTextManager::ShowFlyText(engine::SceneObject* owner, const std::string& text, Kind kind) {
    const auto index = static_cast<size_t>(kind);
    // A kind out of range ends here: a negative one finds no path, and the check of the size
    // guards the array if the map has more keys than there are pools.
    const std::string* path = engine::Find(ScriptSetting<&FlyTextTemplates::paths>(), static_cast<int32_t>(index));
    FlyText* item = path && index < texts.size() ? texts[index].ReuseOrMake(*path, FlyTextRoot()) : nullptr;
    if (!item) return nullptr;
    // The order matters: Move needs AniStart and what Init sets, and Init hides the image, so it
    // can be shown only after that. The first Move replaces the look that the last flight left.
    item->AniStart = UnscaledTime();
    item->Init(owner, text, kind, 0);
    item->SetShowImgActive(CheckPetSkillDamage());
    item->Move(item->AniStart);
    return item;
}

void FlyTextManager::ShowDueTexts(TextQueue& queue) {
    // The text of somebody who has left meanwhile would stand where nobody is.
    std::erase_if(queue.infos, [](const FlyTextInfo& info) {
        return info.owner ? !info.owner->ActiveInHierarchy() : info.owner.Stored();
    });
    const double now = UnscaledTime();
    if (queue.infos.empty() || now - queue.lastShownTime <= queue.gap) return;
    queue.lastShownTime = now;
    // After a long frame several texts are due. The earlier ones start as if they had been shown in time, and so have
    // already risen a bit.
    const size_t dueCount = 1 + static_cast<size_t>(static_cast<double>(UnscaledFrameTime()) / queue.gap);
    // With a gap of 0.1 and a frame of 0.35 seconds, 4 texts are due. If 3 wait, textsAfter runs
    // through 2, 1 and 0, so they start 0.2, 0.1 and 0 seconds ago.
    for (size_t textsAfter = std::min(dueCount, queue.infos.size()); textsAfter-- > 0;) {
        const FlyTextInfo next = std::move(queue.infos.front());
        queue.infos.pop_front();
        FlyText* item = ShowFlyText(next.owner.Get(), next.text, next.flyType);
        if (!item) continue;
        item->AniStart = now - static_cast<double>(textsAfter) * queue.gap;
        item->Move(now);
    }
}

void FlyTextManager::DoProcessInfo() {
    ShowDueTexts(mPlayerInfo);
    ShowDueTexts(mPlayerBuffInfo);
}

void FlyTextManager::UpdateFlyText() {
    // When Move returns false, the pool hides the text and keeps it for the next one of the same
    // kind.
    for (auto& pool : texts) pool.UpdateAll([now = UnscaledTime()](FlyText& text) { return text.Move(now); });
}

void FlyTextManager::OnFrame() {
    DoProcessInfo();
    UpdateFlyText();
}

}  // namespace QEND
