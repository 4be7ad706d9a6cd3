/*
 * Shows a boss's health as a stack of sections, of which the current one is drawn, with the next
 * lower one behind it. `SetValue` splits the share of health into full sections and a rest, and
 * `UpdateHPShow` lets two trailing fills sink after a loss, one in the current section and one in
 * the section above. The same `SetValue` refreshes the name and passes the shield's figures to
 * `SetShield`, while `OnLateFrame` shows or hides the shield and counts its seconds. `Init` has to
 * come first, since it sets the number of sections and reads the shield's full value before it
 * calls `SetValue`. The rest shakes the panel when the boss is hurt, unless the main player is
 * dead, and lists possible drops.
 */
#include "hud/HPBarBoss.h"

#include "actor/ActorMgr.h"
#include "config/ActorConfig.h"
#include "config/BagItemConfig.h"
#include "config/ConfigManager.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "data/RaiseEvent.h"
#include "data/RegisterHandler.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "net/msg/Player.h"
#include "ui/AtlasSpriteManager.h"
#include "ui/MyLoc.h"
#include "ui/UIEventListener.h"

namespace QEND {
namespace {

// In the order of the config's `race` column, which starts at 1: race 1 shows the first entry. The
// scripts get the same list as `m_bossTypePath`.
constexpr const char* races[] = {"TaskFZ:Icon_Equip_ren", "TaskFZ:Icon_Equip_shen", "TaskFZ:Icon_Equip_mo",
                                 "Hero:texi_sheng"};

// Gives 0 while no full value is known, as with a boss for whom no shield stage was read.
float Ratio(float value, float whole) { return whole > 0 ? value / whole : 0; }

}  // namespace

void HPBarBoss::Describe(engine::Type<HPBarBoss>& type) {
    using Self = HPBarBoss;
    type.Base<HPBar>()
        .Fields<&Self::BarSprite, &Self::TopMoveImage, &Self::BackImage, &Self::LastText, &Self::HurtAni,
                &Self::IcoImage, &Self::BossType, &Self::_dropText, &Self::Shield>()
        .Methods<&Self::SetProgress, &Self::SetLifeBarImage, &Self::SetShield, &Self::SetDropInfo, &Self::OnBtnDrop,
                 &Self::Show, &Self::ShowHurtAnimation, &Self::StopHurtAnimation, &Self::GetSectionValue>();
    // The array is copied into a vector because the constant is handed over as a list of strings.
    type.Constant("m_bossTypePath", std::vector<std::string>(std::begin(races), std::end(races)))
        .ScriptOnlyFields<&Self::m_TotalSection, &Self::ownAttr, &Self::actor, &Self::mainplayerDead,
                          &Self::ShieldValueImage, &Self::ShieldTimeImage, &Self::ShieldValueText,
                          &Self::ShieldTimeText, &Self::lastShieldValue, &Self::mShieldLeftTime,
                          &Self::mShieldCountTime, &Self::mShieldCountDownStart, &Self::cfgValue, &Self::cfgTime>();
}

// --- The boss

void HPBarBoss::Init(engine::SceneObject* owner, float healthShare, int32_t sectionCount, bool animated) {
    // Doesn't go through `HPBar::Init`: no node is bound here, and the texts and colours for
    // players aren't needed.
    if (!owner) return;
    m_Owner = owner;
    // At least 1, because `SetValue` and `UpdateHPShow` divide by it and the clamp in
    // `SetLifeBarImage` needs an upper limit that isn't below 1.
    m_TotalSection = std::max(sectionCount, 1);
    if (Shield) {
        const engine::Transform& shield = Shield->GetTransform();
        ShieldValueImage = CommonTools::FindComponent<engine::Image>(shield, "Value");
        ShieldTimeImage = CommonTools::FindComponent<engine::Image>(shield, "Time");
        ShieldValueText = CommonTools::FindComponent<engine::Text>(shield, "ValueText");
        ShieldTimeText = CommonTools::FindComponent<engine::Text>(shield, "TimeText");
    }
    auto* boss = owner->GetComponent<ActorObj>();
    // An animated call for the same boss is a mere update, so a running shield countdown goes on.
    // The comparison needs the former `actor` and so has to precede the assignment below.
    if (!animated || actor != boss) {
        // The bar has shown another boss, or nobody for a while.
        SwitchShield(false);
        // `ReadShieldStage` leaves both alone when no stage fits, so the last boss's figures would
        // remain without this.
        cfgValue = cfgTime = 0;
    }
    actor = boss;
    if (!actor || !actor->mBaseAttr) return;

    auto player = CoreEntry::gActorMgr()->MainPlayer;
    // The bar may appear while the main player is already dead, after the event that tells of it.
    // Asking here keeps the shake off until he revives.
    mainplayerDead = player && player->IsDeath();
    const ConfigRow row = ConfigManager::Instance().Actor().GetMonsterConfig(actor->ConfigID);
    // Before `SetValue`, which draws the shield as a part of `cfgValue`.
    ReadShieldStage(Column<std::string>(row, "boss_shield"), ClampShare(healthShare));
    SetValue(healthShare, animated);
    // Tests the argument, not `m_TotalSection`: a count of 0 is drawn as one section, but without
    // the "x1".
    if (LastText) LastText->SetEnabled(sectionCount > 0);
    const auto portrait = Column<std::string>(actor->ModelConfig, "head_icon");
    if (IcoImage) IcoImage->SetEnabled(!portrait.empty());
    if (IcoImage && !portrait.empty()) IcoImage->SetSprite(AtlasSpriteManager::Instance().GetSprite(portrait));
    if (BossType) {
        const int32_t race = Column<int32_t>(row, "race");
        // Races 1 to 4 have a picture; other values hide the icon, and the check also keeps the
        // index inside the array.
        const bool isKnown = race >= 1 && race <= static_cast<int32_t>(std::size(races));
        BossType->Owner().SetActive(isKnown);
        if (isKnown) BossType->SetSprite(AtlasSpriteManager::Instance().GetSprite(races[race - 1]));
    }
    SetDropInfo(Column<int32_t>(row, "isShowReward"), Column<std::string>(row, "warkeyReward"));
}

void HPBarBoss::Show(bool visible) { Owner().SetActive(visible); }

// --- Health. Section 1 is the lowest.

float HPBarBoss::GetSectionValue(float healthShare, int32_t& section) const {
    // The whole part is the number of full sections below, the rest is the fill of the current
    // one. With 5 sections, 0.5 gives 2.5: two full ones and a third that is half full. Full
    // health gives 5 and a rest of 0, which `SetValue` corrects.
    const float sections = ClampShare(healthShare) * static_cast<float>(m_TotalSection);
    section = static_cast<int32_t>(sections);
    return sections - static_cast<float>(section);
}

void HPBarBoss::SetLifeBarImage(int32_t section) {
    if (BarSprite.empty()) return;
    auto setSprite = [this](const engine::Ref<engine::Image>& image, int32_t sectionIndex) {
        if (image) image->SetSprite(BarSprite[static_cast<size_t>(sectionIndex) % BarSprite.size()]);
    };
    // `section` counts from 1 and the pictures from 0, hence the steps below. With 4 pictures,
    // section 3 gets picture 2, the trail above it 3 and the background 1. For section 4 the trail
    // would need picture 4 and wraps round to 0, so few pictures serve many sections.
    section = std::clamp(section, 1, m_TotalSection);
    setSprite(ValueImage, section - 1);
    setSprite(MoveImage, section - 1);
    setSprite(TopMoveImage, section);
    if (BackImage) BackImage->Owner().SetActive(section > 1);
    if (section > 1) setSprite(BackImage, section - 2);
}

void HPBarBoss::SetValue(float healthShare, bool animated) {
    const auto sections = static_cast<float>(m_TotalSection);
    m_CurValue = ClampShare(healthShare);
    int32_t sectionsBelow = 0;
    float sectionFill = GetSectionValue(m_CurValue, sectionsBelow);
    if (sectionsBelow == m_TotalSection) {  // full: the top of the highest section
        --sectionsBelow;
        sectionFill = 1;
    }
    SetLifeBarImage(sectionsBelow + 1);
    SetFillAmount(ValueImage, sectionFill);
    // The section below is still whole, so it is drawn full; under the lowest there is nothing.
    SetFillAmount(BackImage, sectionsBelow <= 0 ? 0 : 1);
    SetLabelText(LastText, m_CurValue > 0 ? "x" + std::to_string(sectionsBelow + 1) : "");

    // Drops the trail's excess whole sections before the speed is worked out. With 10 sections, a
    // fall from 0.95 to 0.55 leaves 9 and 5 full sections below, so 3 are cut and the trail starts
    // at 0.65. Its length is 6.5 - 5 - 0.5 = 1 section, which at the default times takes 0.3 + 0.2
    // = 0.5 seconds, a speed of 2.
    if (animated && m_CurValue < m_MoveValue) {
        int32_t sectionsBelowTrail = 0;
        GetSectionValue(m_MoveValue, sectionsBelowTrail);
        // The trailing fill is never more than one section above.
        if (sectionsBelowTrail - sectionsBelow > 1) {
            m_MoveValue -= static_cast<float>(sectionsBelowTrail - sectionsBelow - 1) / sections;
            sectionsBelowTrail = sectionsBelow + 1;
        }
        const float trailLength = m_MoveValue * sections - static_cast<float>(sectionsBelow) - sectionFill;
        m_AniSpeed = trailLength / std::max(0.001f, AniBaseTime + AniTime * trailLength);
        ShowHurtAnimation();
    } else {
        // Healing and calls without animation have no trail, so both trailing fills go straight to
        // their end state.
        m_MoveValue = m_CurValue;
        SetFillAmount(TopMoveImage, 0);
        SetFillAmount(MoveImage, sectionFill);
    }
    if (actor && actor->mBaseAttr) {
        // The shield code reads its figures from `ownAttr`, so this is set before `SetShield` and
        // before `OnLateFrame` can switch the shield on.
        ownAttr = actor->mBaseAttr;
        // He may have grown since the bar appeared.
        SetLabelText(NameText, MyLoc::Format("CS.HPBar.192.0", ownAttr->Name, ownAttr->Level()));
        SetShield(ownAttr->BossShieldValue(), ownAttr->BossShieldLeftTime());
    }
}

void HPBarBoss::UpdateHPShow() {
    if (m_CurValue >= m_MoveValue) return;
    // Here the speed counts sections in a second, unlike in `HPBar`, so it is divided by their
    // number to get a share. At 10 sections, a speed of 2 lowers the share by 0.2 in a second.
    m_MoveValue = std::max(m_MoveValue - m_AniSpeed * FrameTime() / static_cast<float>(m_TotalSection), m_CurValue);
    int32_t sectionsBelowTrail = 0, sectionsBelow = 0;
    const float trailFill = GetSectionValue(m_MoveValue, sectionsBelowTrail);
    const float sectionFill = GetSectionValue(m_CurValue, sectionsBelow);
    // While the trail is still in the section above, `TopMoveImage` shows its rest and `MoveImage`
    // stays full. Once it has sunk into the current section, `TopMoveImage` is empty and
    // `MoveImage` goes on shrinking.
    const bool isTrailAbove = sectionsBelowTrail > sectionsBelow;
    if (!isTrailAbove) SetFillAmount(ValueImage, sectionFill);
    SetFillAmount(MoveImage, isTrailAbove ? 1 : trailFill);
    SetFillAmount(TopMoveImage, isTrailAbove ? trailFill : 0);
}

// --- The shield

// Reads the value and the seconds of the first stage whose share of health isn't below `healthShare`. Stages look like
// "share of health in ten-thousandths,value,seconds#...".
void HPBarBoss::ReadShieldStage(const std::string& stages, float healthShare) {
    for (std::string_view stage : engine::Split(stages, '#')) {
        const std::vector<std::string_view> parts = engine::Split(stage, ',');
        if (parts.size() < 3) continue;
        const auto tenThousandths = engine::TryParse<float>(parts[0]), value = engine::TryParse<float>(parts[1]),
                   seconds = engine::TryParse<float>(parts[2]);
        // The first stage that fits wins, so they have to be listed by rising share. With
        // "3000,900,15#8000,500,10" and half the health, 0.3 is too low and 0.8 fits, which gives
        // 500 and 10. In the opposite order, 0.8 would win at a health of 0.2 as well. A stage
        // with an unreadable number is skipped.
        if (!tenThousandths || !value || !seconds || *tenThousandths / 10000 < healthShare) continue;
        cfgValue = *value;
        cfgTime = *seconds;
        return;
    }
}

void HPBarBoss::SetShield(int32_t value, int32_t secondsLeft) {
    // Losses are reported while the shield is shown and has time left. Before that,
    // `lastShieldValue` isn't a figure to compare with.
    if (mShieldCountDownStart && mShieldLeftTime > 0) {
        // In 64 bits, since the difference of two 32-bit values may not fit into 32. A shield that
        // has grown gives a negative loss and raises no event.
        const int64_t lost = int64_t{lastShieldValue} - value;
        lastShieldValue = value;
        if (lost > 0) {
            auto parameter = IntParameter(0, engine::ToInt<int32_t>(static_cast<double>(lost)));
            parameter->goParameter = m_Owner;
            RaiseEvent(GE_FLYTEXT, parameter);
        }
    }
    SetFillAmount(ShieldValueImage, Ratio(static_cast<float>(value), cfgValue));
    SetLabelText(ShieldValueText, engine::Format("{0}/{1}", value, cfgValue));
    // `OnLateFrame` picks this up and switches the shield on or off.
    mShieldLeftTime = secondsLeft;
}

void HPBarBoss::OnLateFrame() {
    const bool shielded = mShieldLeftTime > 0 && ownAttr && ownAttr->BossShieldValue() > 0;
    // A switch takes up the whole frame; the counting starts with the next one. The shield ends
    // when either its time or its value runs out.
    if (shielded != mShieldCountDownStart) return SwitchShield(shielded);
    if (!shielded) return;
    mShieldCountTime += FrameTime();
    if (mShieldCountTime < 1) return;
    // Takes away one second instead of resetting to 0, so the remainder isn't lost and the display
    // doesn't lag: 1.03 leaves 0.03. After a frame of 2.5 seconds, the surplus is made up one
    // second at a time in the frames that follow.
    mShieldCountTime -= 1;
    mShieldLeftTime = std::max(mShieldLeftTime - 1, 0);
    ShowShieldTime();
}

// Switching on needs `ownAttr`, which `OnLateFrame` has checked by then. The value taken here is
// what `SetShield` compares the first hit with.
void HPBarBoss::SwitchShield(bool on) {
    mShieldCountDownStart = on;
    mShieldCountTime = 0;
    if (Shield) Shield->SetActive(on);
    lastShieldValue = on ? ownAttr->BossShieldValue() : 0;
    if (on) ShowShieldTime();
}

void HPBarBoss::ShowShieldTime() {
    SetFillAmount(ShieldTimeImage, Ratio(static_cast<float>(mShieldLeftTime), cfgTime));
    SetLabelText(ShieldTimeText, std::to_string(mShieldLeftTime) + "s");
}

// --- The shake of the panel when the boss is hurt

void HPBarBoss::OnEnabled() {
    HPBar::OnEnabled();
    // Whatever is registered here has to be removed in `OnDisabled` with the same object and
    // handler.
    RegisterHandler<&HPBarBoss::OnObjectDead>(GE_SC_OBJ_DEAD, *this);
    RegisterHandler<&HPBarBoss::OnRevive>(GE_SC_REVIVE, *this);
}

void HPBarBoss::OnDisabled() {
    auto events = CoreEntry::gEventMgr();
    // Without an event manager there is nothing to unregister from.
    if (!events) return;
    events->RemoveListener(GE_SC_OBJ_DEAD, {this, EventHandler<&HPBarBoss::OnObjectDead>});
    events->RemoveListener(GE_SC_REVIVE, {this, EventHandler<&HPBarBoss::OnRevive>});
}

void HPBarBoss::OnObjectDead(const MsgData_sObjDeadInfo& dead) {
    if (!CoreEntry::gActorMgr()->IsMainPlayer(dead.ID)) return;
    StopHurtAnimation();
    mainplayerDead = true;
    log::Info("HPBarBoss StopHurtAnimation");
}

void HPBarBoss::OnRevive(const MsgData_sRevive& revived) {
    // A revival that failed, with a result other than 0, leaves the animation stopped.
    if (revived.Result != 0 || !CoreEntry::gActorMgr()->IsMainPlayer(revived.RoleID)) return;
    log::Info("HPBarBoss ShowHurtAnimation");
    // Cleared before the call below, since `ShowHurtAnimation` does nothing while it is set.
    mainplayerDead = false;
    ShowHurtAnimation();
}

// `SetValue` calls this at each animated loss, so the check for a dead main player belongs here
// and not at the callers.
void HPBarBoss::ShowHurtAnimation() {
    if (HurtAni && !mainplayerDead) HurtAni->Play();
}

void HPBarBoss::StopHurtAnimation() {
    if (HurtAni) HurtAni->Stop();
}

// --- The items that it may leave behind: "item,...#item,..."

void HPBarBoss::SetDropInfo(int32_t isShowReward, const std::string& warkeyReward) {
    if (!_dropText) return;
    if (isShowReward == 0 || warkeyReward.empty()) return _dropText->Owner().SetActive(false);
    // Values other than 0 and 1 leave the list as it was.
    if (isShowReward != 1) return;
    _dropText->Owner().SetActive(true);
    std::vector<int32_t> items;
    for (std::string_view entry : engine::Split(warkeyReward, '#')) {
        // Takes the number before the first comma, or the whole entry if there is none. Unreadable
        // entries are dropped and the later ones move up: "101,1#x#205" puts 101 into slot 0 and
        // 205 into slot 1.
        if (auto item = engine::TryParse<int32_t>(entry.substr(0, entry.find(',')))) items.push_back(*item);
    }
    // The slots are children named "0" to "3". Those without an item are hidden, and a fifth item
    // isn't shown.
    for (size_t i = 0; i < 4; ++i) {
        engine::Transform* slot = _dropText->GetTransform().FindChild(std::to_string(i));
        if (!slot) continue;
        slot->Owner().SetActive(i < items.size());
        if (i < items.size()) ShowDrop(*slot, items[i]);
    }
}

void HPBarBoss::ShowDrop(engine::Transform& slot, int32_t itemId) {
    const BagItemConfig& bag = ConfigManager::Instance().BagItem();
    const ConfigRow& row = bag.GetItemConfig(itemId);
    engine::Transform* icon = slot.FindChild("icon");
    if (!row || !icon) return;
    const auto quality = row->Get<int32_t>("quality");
    const std::string glowName = "pfx" + std::to_string(quality);
    // A slot is used again for other items, so glows of other qualities are hidden and a matching
    // one comes back. Children of the icon with other names are hidden too.
    for (engine::Transform* child : icon->Children()) child->Owner().SetActive(child->Owner().Name() == glowName);
    const bool glows = quality >= 0 && quality < static_cast<int32_t>(QuaPfxs.size()) &&
                       !QuaPfxs[static_cast<size_t>(quality)].empty();
    // Loaded once for a slot and quality; the name set below lets the next call find it.
    if (glows && !icon->FindChild(glowName)) {
        auto* glow = CommonTools::AddSubChild(&icon->Owner(), QuaPfxs[static_cast<size_t>(quality)]);
        if (glow) {
            const engine::Vec2 size = engine::RectTransform::GetOrConvert(slot.Owner()).Size();
            // The glow is scaled from this size to that of the slot: a slot 95 wide gives 95 / 76
            // = 1.25.
            constexpr float glowDesignSize = 76;
            glow->SetName(glowName);
            glow->GetTransform().SetLocalScale({size.x / glowDesignSize, size.y / glowDesignSize, 1});
        }
    }
    auto& sprites = AtlasSpriteManager::Instance();
    if (auto* image = icon->GetComponent<engine::Image>())
        image->SetSprite(sprites.GetSprite(row->Get<std::string>("icon")));
    if (auto* frame = slot.GetComponent<engine::Image>())
        frame->SetSprite(sprites.GetSprite(std::string(bag.GetQualityFrame(quality))));
    // Assigned, not added, so that a slot used again opens its present item and not the former one
    // too. The handler belongs to the slot, so it checks at the click whether the bar is still
    // there.
    UIEventListener::Get(&slot.Owner())->onPointerClick = [bar = engine::Ref<HPBarBoss>(this),
                                                           itemId](engine::SceneObject*) {
        if (bar) bar->OnBtnDrop(itemId);
    };
}

void HPBarBoss::OnBtnDrop(int32_t id) {
    // Looked up at the click; if the scripts have no such function, nothing happens.
    auto show = CoreEntry::gLuaMgr()->Globals()->GetPath<engine::Callback<void(int32_t)>>("Common.ShowItemTips");
    if (show) show(id);
}

}  // namespace QEND
