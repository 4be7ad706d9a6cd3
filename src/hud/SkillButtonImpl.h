// A button that casts a skill: once at a tap, and again and again while it is held. A shade and a number of seconds
// show its cooldown.
//
// The button has a number. GE_EU_ONSETSKILLID tells which skill belongs to it; SkillCastMgr casts the skill and keeps
// the cooldowns. Some numbers are special:
//
//     1, 1001  the normal attack: the player does not walk off in the middle of it
//     2 to 5   locked until SkillUIParentImpl opens them
//     6        the transformation, with a ball that fills until it is ready
//     907      the skill of the VIPs
#pragma once

#include "config/ConfigTables.h"
#include "core/GameEvent.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/GuideWidget.h"

namespace QEND {

class ActorObj;
class EventParameter;

class SkillButtonImpl : public engine::Component {
public:
    using SceneObject = engine::SceneObject;

    static void Describe(engine::Type<SkillButtonImpl>& type);

    // Set by the template. The other parts are children with fixed names.
    int32_t buttonindex = 0;
    engine::Ref<engine::Transform> EnergyBall;
    engine::Ref<engine::Renderer> EnergyBallMaterial;  // its "_offect" is how full the ball is
    engine::Ref<GuideWidget> guidewidget;

    engine::Ref<engine::Image> m_ImageDisable;  // covers a locked button
    bool IsLocked() const { return m_ImageDisable && m_ImageDisable->Owner().ActiveSelf(); }
    void SetLocked(bool locked);
    // Locks the button until the player has this level, whatever skill it gets before.
    void SetUnlockLevel(int32_t level);
    int32_t skillID = 0;  // 0: none
    int32_t defaultSkillID = 0;
    bool isDisable = false;  // this and the next two are for scripts
    float publicCD = 2;
    bool bPublicCDEnable = true;

    void RegisterEvent();
    void UnRegisterEvent();
    void OnEvent(GameEvent ge, EventParameter* param);

    // Presses the button when the first finger comes down; OnPressUp releases it with the last one.
    void OnPressDown(SceneObject*) {
        if (m_fingerCount++ == 0) OnPress(true);
    }
    void OnPressUp(SceneObject*) {
        if (m_fingerCount > 0 && --m_fingerCount == 0) OnPress(false);
    }
    void OnPress(bool isPressed);
    void CancelPress();
    void OnClick(SceneObject* obj);
    void onDragBegin(SceneObject*) { m_isDrag = true; }
    void OnDragOut(SceneObject*) { m_isDrag = false; }
    void OnDrag(SceneObject*, engine::PointerEvent*) {}  // for scripts
    void BtnPressedTween(bool isPressed);
    void PreProcessWhenNormalAttack(ActorObj* actor);

    std::string GetSkillIcon(int32_t skillId) const;
    void UpdateSkillIcon();
    void ResetInfo();
    // Takes the skill off the button.
    void RemoveSkill();
    void UpdateCD();
    void HideCoolEffect() { SetShown(CooolEffect, false); }
    void OnSkillCoolDown(int32_t entityId);
    // Called when another skill was cast. If both are in one group, the cooldown of the group begins.
    void OnSkillCoolDown(int32_t entityId, int32_t castSkillId);
    void OnCancleSkillCool();

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnEnabled() override;
    void OnLateFrame() override;
    void OnDestroyed() override { UnRegisterEvent(); }

private:
    enum : int32_t {
        Attack = 1,
        FirstLocked = 2,
        LastLocked = 5,
        Transformation = 6,
        Vip = 907,
        TransformedAttack = 1001
    };

    bool IsAttackButton() const { return buttonindex == Attack || buttonindex == TransformedAttack; }
    static void SetShown(const engine::Ref<engine::Transform>& effect, bool shown);
    void ShowCountdown(bool shown);
    void ShowCountdownSeconds(int32_t seconds);
    void SetShadeFill(float share);
    void SetBallFill(float share);
    void OnPointerClick(SceneObject* obj);
    void PressOrReleaseByKey(bool pressed);
    void UpdatePressedState();
    // Returns whether the button is on the screen: not in the set that lies beside it now.
    bool IsInShownSet() const;
    // Returns whether a finger in the middle of the button would press it.
    bool IsTouchable() const;
    void ReadCooldown();
    void ShowCooldownLeft(float secondsLeft);
    void ShowTransformationProgress();
    void ShowSkillReady();
    void ShowTransformationReady();
    void UpdateRepeatedCast();
    // Returns whether the button is locked, and then tells the player why.
    bool ExplainIfLocked() const;
    void TellIfCharging() const;

    engine::Ref<SceneObject> m_EnergeFire;
    engine::Ref<engine::Text> m_TextCDCountDown;
    engine::Ref<engine::Image> m_ImageSkillIcon, m_ImageCD;
    engine::Ref<engine::Transform> BeautyEffect, CooolEffect, wangzhevipEffect;
    ConfigRow skillDesc;
    int32_t m_nPlayerID = -1;
    int32_t BeautyOpenLevel = 0;
    float BeautyChangeTime = 30;  // seconds that a transformation lasts

    // The cooldown that it shows, in seconds of game time.
    float totalTime = 5;
    double fBeginTime = 0;
    float fDurTime = 0;
    int32_t m_LastShowCD = -1;
    bool bCDCool = false;

    int32_t m_unlockLevel = 0, m_fingerCount = 0;
    bool m_keyDown = false, m_isPressedByKey = false;  // the key is down; it presses the button now
    bool m_isPressed = false;
    bool m_isDrag = false;       // the press still counts; a click and the end of a drag clear this
    bool m_isPressDone = false;  // the press has cast the skill or was cancelled: its release casts nothing more
    float m_sendRatio = 0.1f;    // seconds until the next cast while it is held and ready
    float m_cooldownLeft = 0;    // seconds that its cooldown had left in the last frame
};

}  // namespace QEND
