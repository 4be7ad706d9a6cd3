/*
 * Turns taps, holds and key presses on one button into casts, and draws how long its skill still
 * cools down. Fingers and the key share one count, so the first of them begins a press and the
 * last one ends it. In each late frame with a skill, a player and a cast manager, the cooldown is
 * read, then drawn, then the press is checked against what is on the screen, and last a held
 * button casts again. Events bring the skill and start or cancel the countdown between frames.
 * m_isPressDone ties hold, release and click together, so that a press that has cast by holding
 * does not cast again when it ends.
 */
#include "hud/SkillButtonImpl.h"

#include <cmath>

#include "actor/ActorCasts.h"
#include "actor/ActorCooldowns.h"
#include "actor/ActorMgr.h"
#include "actor/MorphMgr.h"
#include "combat/SkillCastMgr.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Ui.h"
#include "hud/SkillUIParentImpl.h"
#include "ui/AtlasSpriteManager.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/UIEventListener.h"
#include "ui/UITips.h"
#include "ui/UiUtil.h"

namespace QEND {
namespace {

// RegisterEvent and UnRegisterEvent both walk this list, so a new event needs one entry here and a
// case in OnEvent.
constexpr GameEvent buttonEvents[] = {
    GE_EU_ONSETSKILLID,        GE_EU_ONSKILLCOOLDOWN,          GE_EU_ONCANCELSKILLCOOL,
    GE_EU_ONPRESS_SKILLBUTTON, GE_EU_ONPROCESSING_SKILLBUTTON, GE_EU_MOSHENCHANGE_CD,
    GE_JOYSTICK_STATE};

// The result may be null. OnLateFrame tests it once for all its steps; code that events or clicks
// reach tests it itself.
SkillCastMgr* CastManager() { return ModuleServer::MS().GSkillCastMgr.Get(); }
PlayerObj* Player() { return CoreEntry::gActorMgr()->MainPlayer.Get(); }

}  // namespace

void SkillButtonImpl::Describe(engine::Type<SkillButtonImpl>& type) {
    using Self = SkillButtonImpl;
    type.Base<engine::Component>()
        .Fields<&Self::buttonindex, &Self::EnergyBall, &Self::EnergyBallMaterial, &Self::guidewidget>()
        .ScriptOnlyFields<&Self::m_ImageDisable, &Self::m_ImageSkillIcon, &Self::m_ImageCD, &Self::m_TextCDCountDown,
                          &Self::m_EnergeFire, &Self::BeautyEffect, &Self::CooolEffect, &Self::wangzhevipEffect,
                          &Self::skillID, &Self::defaultSkillID, &Self::skillDesc, &Self::totalTime, &Self::fBeginTime,
                          &Self::BeautyChangeTime, &Self::BeautyOpenLevel, &Self::fDurTime, &Self::m_LastShowCD,
                          &Self::bCDCool, &Self::m_isPressed, &Self::m_isDrag, &Self::m_sendRatio, &Self::m_nPlayerID,
                          &Self::isDisable, &Self::publicCD, &Self::bPublicCDEnable>();
    // OnSkillCoolDown has two overloads, so each is registered with its parameter types; a bare
    // pointer to it would be ambiguous.
    type.Methods<&Self::RegisterEvent, &Self::UnRegisterEvent, &Self::OnEvent, &Self::OnPressDown, &Self::OnPressUp,
                 &Self::OnPress, &Self::OnClick, &Self::onDragBegin, &Self::OnDragOut, &Self::OnDrag,
                 &Self::BtnPressedTween, &Self::PreProcessWhenNormalAttack, &Self::GetSkillIcon, &Self::UpdateSkillIcon,
                 &Self::ResetInfo, &Self::UpdateCD, &Self::HideCoolEffect>()
        .Method<Self, void, int32_t>("OnSkillCoolDown", &Self::OnSkillCoolDown)
        .Method<Self, void, int32_t, int32_t>("OnSkillCoolDown", &Self::OnSkillCoolDown)
        .Methods<&Self::OnCancleSkillCool>();
}

// --- Its parts

void SkillButtonImpl::OnCreated() {
    // Any of these parts may be empty afterwards. The methods below test a part before they use
    // it, or are called only after such a test.
    const engine::Transform& self = GetTransform();
    m_TextCDCountDown = CommonTools::FindComponent<engine::Text>(self, "Label_CD");
    m_ImageDisable = CommonTools::FindComponent<engine::Image>(self, "Image_Disable");
    m_ImageSkillIcon = CommonTools::FindComponent<engine::Image>(self, "Image_SkillIcon");
    m_ImageCD = CommonTools::FindComponent<engine::Image>(self, "Image_Cd");
    if (engine::Transform* fire = self.FindChild("EnergeFire")) m_EnergeFire = &fire->Owner();
    BeautyEffect = self.FindChild("CellEffect");
    CooolEffect = self.FindChild("CooolEffect");
    wangzhevipEffect = self.FindChild("uf_dazhaotixing");
    if (m_EnergeFire) m_EnergeFire->SetActive(false);
    // EnergyBall comes from the template and not from the search above, but starts hidden too.
    // UpdateSkillIcon shows it when the button gets a skill.
    for (const auto& effect : {BeautyEffect, CooolEffect, wangzhevipEffect, EnergyBall}) SetShown(effect, false);

    UIEventListener* pointer = UIEventListener::Get(&Owner());
    pointer->onPointerClick = {this, &SkillButtonImpl::OnPointerClick};
    pointer->onPointerDown = {this, &SkillButtonImpl::OnPressDown};
    pointer->onPointerUp = {this, &SkillButtonImpl::OnPressUp};
    pointer->onDragBegin = {this, &SkillButtonImpl::onDragBegin};
    pointer->onDragOut = {this, &SkillButtonImpl::OnDragOut};
    pointer->onDrag = {this, &SkillButtonImpl::OnDrag};

    // This lock has no level behind it. It lasts until SetUnlockLevel compares the player's level
    // with a limit.
    if (buttonindex >= FirstLocked && buttonindex <= LastLocked) SetLocked(true);
    constexpr int32_t transformation = 120;
    if (buttonindex == Transformation)
        BeautyOpenLevel =
            Column<int32_t>(ConfigManager::Instance().Common().GetLevelOpen(transformation), "open_level");
    // Listening lasts from creation to destruction, independent of OnEnabled, so a skill that is
    // assigned while the button is disabled is not missed.
    RegisterEvent();
}

void SkillButtonImpl::OnFirstFrame() {
    // The transformation keeps its text enabled, because ShowSkillReady goes on to
    // ShowTransformationReady only while the text is enabled.
    if (buttonindex != Transformation) ShowCountdown(false);
}

void SkillButtonImpl::OnEnabled() {
    // Has to come before m_isPressed is cleared below, or the button would stay at its pressed
    // size.
    if (m_isPressed) BtnPressedTween(false);
    // A finger from before may still report its release. OnPressUp ignores that at a count of 0,
    // so the count can't become negative.
    m_fingerCount = 0;
    m_keyDown = m_isPressedByKey = false;
    m_isPressed = m_isDrag = m_isPressDone = bCDCool = isDisable = false;
    bPublicCDEnable = true;
}

void SkillButtonImpl::SetShown(const engine::Ref<engine::Transform>& effect, bool shown) {
    if (effect) effect->Owner().SetActive(shown);
}

void SkillButtonImpl::SetLocked(bool locked) {
    if (m_ImageDisable) m_ImageDisable->Owner().SetActive(locked);
}

void SkillButtonImpl::SetUnlockLevel(int32_t level) {
    // The level is kept because ResetInfo locks the button whatever the level is; UpdateSkillIcon
    // then applies the kept level again. With a limit of 30, level 29 is locked and level 30 is
    // open. The initial limit of 0 locks nobody out.
    m_unlockLevel = level;
    SetLocked(PlayerData::Instance().BaseAttr->Level() < level);
}

void SkillButtonImpl::ShowCountdown(bool shown) {
    if (m_ImageCD) m_ImageCD->SetEnabled(shown);
    if (m_TextCDCountDown) m_TextCDCountDown->SetEnabled(shown);
}

void SkillButtonImpl::ShowCountdownSeconds(int32_t seconds) {
    // ShowCooldownLeft compares with this number and writes the text only when the second changes.
    m_LastShowCD = seconds;
    if (m_TextCDCountDown) m_TextCDCountDown->SetText(std::to_string(seconds));
    ShowCountdown(true);
}

void SkillButtonImpl::SetShadeFill(float share) {
    if (m_ImageCD) m_ImageCD->SetFillAmount(share);
}

// Shows how full the ball is. On a full one, the fire burns.
void SkillButtonImpl::SetBallFill(float share) {
    if (!EnergyBallMaterial) return;
    if (auto material = EnergyBallMaterial->OwnMaterial()) material->SetFloat("_offect", share);
    if (m_EnergeFire) m_EnergeFire->SetActive(share >= 1);
}

// --- The finger

void SkillButtonImpl::BtnPressedTween(bool isPressed) {
    const float scale = isPressed ? 0.95f : 1;
    // A locked button doesn't shrink, but it may always grow back, since it can become locked
    // while it is pressed.
    if (!isPressed || !IsLocked()) GetTransform().SetLocalScale({scale, scale, 1});
}

void SkillButtonImpl::PreProcessWhenNormalAttack(ActorObj* actor) {
    if (actor && IsAttackButton()) actor->ReqirueCanNotBeControlledByInputFromNormalAttack();
}

// Presses or releases the button by its key, which counts as one more finger, however often the event comes.
void SkillButtonImpl::PressOrReleaseByKey(bool pressed) {
    // Only a press needs a button that can be touched. A release goes through even under a window,
    // or the key would stay in m_fingerCount and the press would never end.
    if (pressed == m_isPressedByKey || (pressed && !IsTouchable())) return;
    m_isPressedByKey = pressed;
    pressed ? OnPressDown(&Owner()) : OnPressUp(&Owner());
}

// A transformed player has other buttons in the same places. The buttons that leave the screen are released, and a key
// that is still down presses the new ones. It also presses a button again when a window that lay over it is gone.
void SkillButtonImpl::UpdatePressedState() {
    if (!m_isPressed && !m_keyDown) return;
    const bool isOnScreen = IsInShownSet();
    // Cancelling comes first: the release by key below then finds m_isPressed cleared and casts
    // nothing.
    if (!isOnScreen) CancelPress();
    PressOrReleaseByKey(m_keyDown && isOnScreen);
}

bool SkillButtonImpl::IsInShownSet() const {
    const auto* bar = Owner().FindAbove<SkillUIParentImpl>();
    // A button outside any SkillUIParentImpl has no second set that could replace it, so it counts
    // as shown.
    return !bar || !bar->IsInOffscreenSet(*this);
}

bool SkillButtonImpl::IsTouchable() const {
    // The front hit may be a child of the button, such as its icon, so the search goes upwards
    // from it to the nearest button. A window on top leads to another button or to none.
    const auto hits =
        engine::Shared<engine::Ui>().HitTest(engine::RectTransform::GetOrConvert(Owner()).MiddleOnScreen());
    return IsInShownSet() && !hits.empty() && hits.front().object->FindAbove<SkillButtonImpl>() == this;
}

void SkillButtonImpl::OnPress(bool isPressed) {
    BtnPressedTween(isPressed);
    if (isPressed) {
        m_isPressed = m_isDrag = true;
        m_isPressDone = false;
        return PreProcessWhenNormalAttack(Player());
    }
    // Read before both flags are cleared. If the finger was dragged out, m_isDrag is false already
    // and the release does nothing more here.
    const bool pressCounts = m_isPressed && m_isDrag;
    m_isPressed = m_isDrag = false;
    if (!pressCounts) return;
    // A tap that ends before the first repeated cast casts here. The flag is set before OnClick,
    // so the pointer click that follows the release finds the press done.
    if (!std::exchange(m_isPressDone, true)) return OnClick(&Owner());
    // The player may walk again as soon as the finger is off.
    PlayerObj* player = Player();
    if (player && IsAttackButton()) player->ReleaseCanNotBeControlledByInputFromNormalAttack();
}

// Ends the press without a cast. The finger may stay on the button, but does nothing any more.
void SkillButtonImpl::CancelPress() {
    if (!m_isPressed) return;
    BtnPressedTween(false);
    m_isPressed = m_isDrag = false;
    // OnPointerClick tests this flag too, so a click after a cancelled press casts nothing.
    // m_fingerCount stays as it is, because the fingers still have to report their release.
    m_isPressDone = true;
}

// A click comes right after the release of the same finger, which may have cast the skill already.
void SkillButtonImpl::OnPointerClick(SceneObject* obj) {
    // While another finger or the key still holds the button, the count is above 0 and the click
    // is dropped; the press goes on.
    if (m_fingerCount == 0 && !std::exchange(m_isPressDone, true)) OnClick(obj);
}

bool SkillButtonImpl::ExplainIfLocked() const {
    const bool transforms = buttonindex == Transformation;
    // The transformation can be refused without a visible lock: its own level from the
    // configuration counts as well.
    if (!IsLocked() && !(transforms && PlayerData::Instance().BaseAttr->Level() < BeautyOpenLevel)) return false;
    if (transforms)
        UITips::ShowUnHeroModelShow();
    else if (buttonindex == Vip)
        MainPanelMgr::Instance()->ShowDialog("UIBaiYinVIP", true, 0);
    else
        UITips::ShowTips(MyLoc::Get("CS.SkillButtonImpl.197.0"));
    return true;
}

void SkillButtonImpl::TellIfCharging() const {
    const std::string chargingText = MyLoc::Get("CS.SkillButtonImpl.180.0");
    // A fill of 1 means ready. The tip doesn't end the click; OnClick goes on to the cast.
    if (m_ImageCD && m_ImageCD->FillAmount() < 1 && !chargingText.empty()) UITips::ShowTips(chargingText);
}

void SkillButtonImpl::OnClick(SceneObject*) {
    if (ExplainIfLocked()) return;
    if (buttonindex == Transformation) {
        if (guidewidget) guidewidget->OnButtonClick();
        TellIfCharging();
    }
    if (skillID == 0) return;
    PlayerObj* player = Player();
    // Done before the row is looked up, so that a skill without a row doesn't keep the player from
    // walking.
    if (player && IsAttackButton()) player->ReleaseCanNotBeControlledByInputFromNormalAttack();
    if (!SkillRow(skillID)) return;
    // Stops the repetition if a script calls this while the button is held. After a normal release
    // the flag is cleared already.
    m_isDrag = false;
    // The next hold waits 0.05 seconds of ready time for its first cast; between repeated casts it
    // is 0.1.
    m_sendRatio = 0.05f;
    if (buttonindex == Transformation) log::Info("Player_Skill_Beauty:{0}", skillID);
    if (SkillCastMgr* casts = CastManager()) casts->CastSkill(skillID);
}

void SkillButtonImpl::UpdateRepeatedCast() {
    if (!m_isPressed || !m_isDrag) return;
    SkillCastMgr& casts = *CastManager();
    if (casts.InCDCoolState(skillID)) {
        // During the cooldown m_sendRatio stands still, and only the time left is noted, converted
        // from milliseconds. If 0.02 seconds are left now and the next frame takes 0.05, that
        // frame takes 0.03 off m_sendRatio.
        m_cooldownLeft = std::max(casts.QuerySkillCDOverTime(skillID), casts.QueryShareCDOverTime(skillID)) / 1000;
        return;
    }
    // In the frame in which the cooldown ends, only the time after its end counts.
    m_sendRatio -= std::max(FrameTime() - std::exchange(m_cooldownLeft, 0.0f), 0.0f);
    // Subtracting frame times leaves tiny remainders. Five frames of 0.02 seconds may not bring
    // 0.1 to exactly 0, and without this tolerance the cast would slip by a frame.
    constexpr float rounding = 1e-4f;
    if (m_sendRatio > rounding) return;
    // Set before the checks below, so that a refused attempt also waits 0.1 seconds instead of
    // being repeated in the next frame.
    m_sendRatio = 0.1f;
    PlayerObj* player = Player();
    if (player->IsInEndure()) return;
    PreProcessWhenNormalAttack(player);
    if (IsLocked() || !SkillRow(skillID)) return;
    // From now on the release of this press doesn't cast; OnPress lets the player of an attack
    // button walk again instead.
    m_isPressDone = true;
    CastManager()->CastSkill(skillID);
}

// --- Its skill

std::string SkillButtonImpl::GetSkillIcon(int32_t skillId) const {
    return Column<std::string>(SkillRow(skillId), "icon");
}

void SkillButtonImpl::UpdateSkillIcon() {
    const std::string icon = GetSkillIcon(skillID);
    if (icon.empty()) log::Error("技能没找到图标  skillID:{0}", skillID);
    if (m_ImageSkillIcon) {
        // RemoveSkill switches the whole icon object off, so enabling the image alone would not
        // bring it back.
        m_ImageSkillIcon->Owner().SetActive(!icon.empty());
        if (!icon.empty()) m_ImageSkillIcon->SetSprite(AtlasSpriteManager::Instance().GetSprite(icon));
        m_ImageSkillIcon->SetEnabled(true);
    }
    skillDesc = SkillRow(skillID);
    // Undoes the lock that ResetInfo may have set, if the player's level reaches the kept limit.
    SetUnlockLevel(m_unlockLevel);
    SetShown(EnergyBall, true);
    PlayerObj* player = Player();
    // A skill that is cooling keeps its times and fill; the resets below would show it as ready
    // until the next late frame.
    if (player && player->Cooldowns().IsCooling(skillID)) return ShowCountdown(true);
    totalTime = fDurTime = 0;
    fBeginTime = 0;
    bCDCool = false;
    SetShadeFill(1);
    SetBallFill(1);
    if (buttonindex != Transformation) ShowCountdown(false);
}

void SkillButtonImpl::RemoveSkill() {
    defaultSkillID = skillID = 0;
    // Without a row, the cooldown of another skill's group can't start a countdown on the empty
    // button.
    skillDesc = {};
    // Nothing would count the seconds down any more.
    if (buttonindex != Transformation) ShowCountdown(false);
    if (m_ImageSkillIcon) m_ImageSkillIcon->Owner().SetActive(false);
}

void SkillButtonImpl::ResetInfo() {
    RemoveSkill();
    // During a transformation the effect stays as it is, since a reset may happen in the middle of
    // one.
    if (!CoreEntry::gMorphMgr()->IsMorphing()) SetShown(BeautyEffect, false);
    for (const auto& effect : {CooolEffect, EnergyBall, wangzhevipEffect}) SetShown(effect, false);
    SetLocked(true);
}

// --- Its cooldown

void SkillButtonImpl::OnLateFrame() {
    // These tests hold for all the steps below, which use the player and the manager without
    // asking again.
    if (skillID == 0 || !Player() || !CastManager()) return;
    ReadCooldown();
    UpdateCD();
    // Runs before the repeated cast, so that a button whose set has just left the screen doesn't
    // cast once more.
    UpdatePressedState();
    UpdateRepeatedCast();
}

// Reads the cooldown that the button shows, in whole seconds: the skill's own or its group's, whichever ends later.
void SkillButtonImpl::ReadCooldown() {
    SkillCastMgr& casts = *CastManager();
    const bool isOwnLonger = casts.QuerySkillCDOverTime(skillID) > casts.QueryShareCDOverTime(skillID);
    const int32_t milliseconds = isOwnLonger ? casts.GetSkillCDTime(skillID) : casts.GetShareSkillCDTime(skillID);
    // The integer division drops the rest: 1500 milliseconds are shown as a cooldown of 1 second.
    totalTime = static_cast<float>(milliseconds / 1000);
    fBeginTime = isOwnLonger ? casts.GetSkillCDBegin(skillID) : casts.GetShareSkillCDBegin(skillID);
}

void SkillButtonImpl::UpdateCD() {
    // This is negative while the beginning lies ahead. Without a cooldown, totalTime is 0, and 0
    // <= -0.3 would be false; raising fDurTime to 0 in the comparison below makes the skill ready
    // in this case too.
    fDurTime = static_cast<float>(GameTime() - fBeginTime);
    // The beginning may be rounded up to a moment that is still to come.
    if (totalTime <= std::max(fDurTime, 0.0f)) return ShowSkillReady();
    // Remembers that a cooldown was seen, so that ShowSkillReady plays its effect once at the end
    // and not in each ready frame.
    bCDCool = true;
    if (!m_ImageCD) return;
    if (m_TextCDCountDown && !m_TextCDCountDown->Enabled()) ShowCountdown(true);
    if (buttonindex == Vip) SetShown(wangzhevipEffect, false);
    buttonindex == Transformation ? ShowTransformationProgress() : ShowCooldownLeft(totalTime - fDurTime);
}

void SkillButtonImpl::ShowCooldownLeft(float secondsLeft) {
    // UpdateCD comes here only when totalTime is above 0, so the division is defined. With 6 of 8
    // seconds left the share is 0.75; it falls towards 0, while a ready button has 1.
    const float share = secondsLeft / totalTime;
    if (std::abs(m_ImageCD->FillAmount() - share) > 0.01f) SetShadeFill(share);
    // Rounds to the nearest second: 2.6 shows 3, 2.4 shows 2, and 0.3 still shows 1.
    const auto seconds = std::max(static_cast<int32_t>(std::lround(secondsLeft)), 1);  // "0" would say that it is ready
    if (seconds == m_LastShowCD) return;
    m_LastShowCD = seconds;
    if (m_TextCDCountDown) m_TextCDCountDown->SetText(std::to_string(seconds));
}

// The ball empties while the player is transformed, and fills again afterwards.
void SkillButtonImpl::ShowTransformationProgress() {
    const bool transformed = CoreEntry::gMorphMgr()->IsMorphing();
    // Both phases count from the same beginning. With 30 seconds of transformation in a cooldown
    // of 120, the ball is at 20 / 30 after 10 seconds, and at 45 / 90 after 75, when the player
    // has changed back.
    const float filledSeconds = transformed ? BeautyChangeTime - fDurTime : fDurTime - BeautyChangeTime;
    const float fullSeconds = transformed ? BeautyChangeTime : totalTime - BeautyChangeTime;
    // If the cooldown isn't longer than the transformation, no time is left for filling, and the
    // ball counts as full.
    const float share = fullSeconds > 0 ? std::clamp(filledSeconds / fullSeconds, 0.0f, 1.0f) : 1;
    // Hidden while the ball fills, so that ShowTransformationReady can show it anew and raise its
    // event again.
    if (!transformed) SetShown(BeautyEffect, false);
    // The fill of the shade stands for that of the ball too, because the two are set together.
    if (std::abs(m_ImageCD->FillAmount() - share) <= 0.01f) return;
    SetBallFill(share);
    SetShadeFill(share);
}

void SkillButtonImpl::ShowSkillReady() {
    // The flag is cleared even if the button is locked or has no effect, so a later unlock doesn't
    // play the effect of an old cooldown.
    if (std::exchange(bCDCool, false) && CooolEffect && !IsLocked()) {
        SetShown(CooolEffect, true);
        Schedule<&SkillButtonImpl::HideCoolEffect>(0.5);
    }
    if (buttonindex == Vip) SetShown(wangzhevipEffect, true);
    // A disabled text means that the countdown is gone already, which spares the rest in the
    // following ready frames.
    if (!m_ImageCD || !m_TextCDCountDown || !m_TextCDCountDown->Enabled()) return;
    if (buttonindex == Transformation) return ShowTransformationReady();
    SetShadeFill(1);
    ShowCountdown(false);
}

// Also raises GE_MOSHEN_GUIDE when the ball has just become full.
void SkillButtonImpl::ShowTransformationReady() {
    if (m_ImageCD->FillAmount() < 1) {
        SetShadeFill(1);
        SetBallFill(1);
    }
    // An active effect shows that this full ball was announced before; without this test the event
    // would be raised in each frame.
    if (!BeautyEffect || BeautyEffect->Owner().ActiveSelf()) return;
    SetShown(BeautyEffect, true);
    CoreEntry::gEventMgr()->TriggerEvent(GE_MOSHEN_GUIDE, EventParameter::Get());
}

// --- Events

void SkillButtonImpl::RegisterEvent() {
    for (GameEvent event : buttonEvents) CoreEntry::gEventMgr()->AddListener(event, {this, &SkillButtonImpl::OnEvent});
}

void SkillButtonImpl::UnRegisterEvent() {
    auto events = CoreEntry::gEventMgr();
    // This also runs on destruction, when the event manager may be gone.
    if (!events) return;
    for (GameEvent event : buttonEvents) events->RemoveListener(event, {this, &SkillButtonImpl::OnEvent});
}

void SkillButtonImpl::OnEvent(GameEvent ge, EventParameter* param) {
    if (!param) return;
    // For the skill events, intParameter is the number of a button, intParameter1 a skill and
    // intParameter2 the entity that owns it. The other events use the parameters differently, so
    // these values mean something only in the matching cases.
    const int32_t skill = param->intParameter1, entity = param->intParameter2;
    const bool isThisButton = param->intParameter == buttonindex;
    const bool isThisSkill = skill == skillID && entity == m_nPlayerID;
    switch (ge) {
        case GE_EU_ONSETSKILLID:
            if (!isThisButton) return;
            defaultSkillID = skillID = skill;
            m_nPlayerID = entity;
            return UpdateSkillIcon();
        case GE_EU_ONSKILLCOOLDOWN:
            // The button's own skill brings its full cooldown; any other skill matters only if it
            // shares the group.
            return isThisSkill ? OnSkillCoolDown(entity) : OnSkillCoolDown(entity, skill);
        case GE_EU_ONCANCELSKILLCOOL:
            if (isThisSkill) OnCancleSkillCool();
            return;
        case GE_EU_ONPRESS_SKILLBUTTON:
            // While the flag is set, no button answers this event, so it is set before the cast.
            if (!isThisButton || !CastManager() || CastManager()->IsPressButtonHandled()) return;
            CastManager()->SetPressButtonHandled(true);
            return CastManager()->CastSkill(skillID);
        case GE_EU_ONPROCESSING_SKILLBUTTON:
            // The buttons of the transformed player lie in the places of his own, and have the same keys.
            if (!isThisButton && buttonindex != param->intParameter + (TransformedAttack - Attack)) return;
            // Kept even if the press is refused below: UpdatePressedState tries again in later
            // frames while the key is down. Number 3 reaches buttons 3 and 1003.
            m_keyDown = param->objParameter == engine::Value(true);
            return PressOrReleaseByKey(m_keyDown);
        case GE_EU_MOSHENCHANGE_CD: {
            // An id of 0 counts as the own player.
            const bool isOtherPlayer =
                param->longParameter1 != 0 && param->longParameter1 != MainRole::Instance().serverID;
            if (buttonindex != Transformation || isOtherPlayer) return;
            const int64_t now = UiUtil::GetNowTimeStamp();
            // The event carries the end as a time stamp, so an end at 1030 and a current time of
            // 1000 give 30 seconds.
            BeautyChangeTime = static_cast<float>(param->longParameter - now);
            return log::Info("开始变身，发送的结束时间{0}=======当前时间{1}======经过时间{2}", param->longParameter,
                             now, BeautyChangeTime);
        }
        case GE_JOYSTICK_STATE:
            // Any state but 0 ends a hold, so the button has to be pressed anew to cast again.
            if (param->intParameter != 0) CancelPress();
            return;
        default:
            return;
    }
}

void SkillButtonImpl::OnSkillCoolDown(int32_t entityId) {
    SkillCastMgr::SkillCDData cooldown;
    if (!CastManager() || !CastManager()->GetSkillCDData(entityId, skillID, cooldown)) return;
    PlayerObj* player = Player();
    if (player && player->EntityID == entityId) {
        totalTime = static_cast<float>(cooldown.iCDCoolTime / 1000);
        // Shows the number at once. The shade follows in the next late frame, when the times are
        // read from SkillCastMgr again.
        ShowCountdownSeconds(cooldown.iCDCoolTime / 1000);
    }
    fBeginTime = GameTime();
}

void SkillButtonImpl::OnSkillCoolDown(int32_t entityId, int32_t castSkillId) {
    // m_nPlayerID is -1 until a skill is assigned, so a fresh button ignores the casts of all
    // entities.
    if (castSkillId == 0 || m_nPlayerID <= 0 || entityId != m_nPlayerID) return;
    const ConfigRow& castSkill = SkillRow(castSkillId);
    if (!castSkill || !skillDesc || castSkill->Get<int32_t>("group_cd_id") != skillDesc->Get<int32_t>("group_cd_id"))
        return;
    const int32_t seconds = castSkill->Get<int32_t>("group_cd") / 1000;
    totalTime = static_cast<float>(seconds);
    ShowCountdownSeconds(seconds);
    fBeginTime = GameTime();
}

void SkillButtonImpl::OnCancleSkillCool() {
    SkillCastMgr::SkillCDData cooldown;
    if (!CastManager() || !CastManager()->GetSkillCDData(m_nPlayerID, skillID, cooldown)) return;
    totalTime = 0;
    // Leaves 0 in m_LastShowCD. A running countdown shows at least 1, so the next one is sure to
    // write its text. This call also enables the countdown, which is why it is hidden only
    // afterwards.
    ShowCountdownSeconds(0);
    ShowCountdown(false);
}

}  // namespace QEND
