// The buttons of skills: they cast once for a tap, again and again while held, and not while they cool down or are
// locked.
#include "HudWorld.h"
#include "actor/MorphMgr.h"
#include "combat/AutoAIMgr.h"
#include "core/Clock.h"
#include "core/EventNames.h"
#include "data/MainRole.h"
#include "data/PlayerData.h"
#include "data/SkillData.h"
#include "engine/input/Input.h"
#include "engine/object/RealSeconds.h"
#include "hud/MonsterTips.h"
#include "hud/SkillUIParentImpl.h"
#include "net/msg/Player.h"
#include "net/msg/Skill.h"
#include "scene/GameLogicMgr.h"

namespace QEND {
namespace {

using engine::TouchPhase;
using testing::ElementsAre;
using testing::IsEmpty;

// Checks the skill bar of the main panel by pressing its buttons with touches, keys or direct
// calls and collecting the skills that GE_NOTIFY_CAST_SKILL reports. The fixture gives the player
// a level and skills, opens the panel and lets a few frames pass, so that each test starts with
// buttons that are ready. Cooldowns arrive as messages to the skill manager, while locks,
// transformations and changes of role reach the buttons through events. The list of casts is
// shared by all steps of a test and is emptied when it is read. The last tests follow the arrow
// that leads to monsters.
class SkillButtons : public HudWorld {
protected:
    void SetUp() override {
        HudWorld::SetUp();
        player = EnterPlayer();
        PlayerData::Instance().BaseAttr->SetProf(1);
        PlayerData::Instance().BaseAttr->SetLevel(3);
        // A button finds its skill by the group: Own/Attack casts that of group 1, Own/1 that of
        // group 3 and Own/2 that of group 4. The skills are there before the panel opens. A test
        // that changes them later has to raise GE_SKILL_LIST.
        for (auto [group, skill] : {std::pair(1, 3000001), {3, 1011}, {4, 1012}, {5, 1013}, {6, 1014}})
            SkillData::Instance().Skills[group] = skill;
        CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_CAST_SKILL,
                                            EventMgr::EventFunction([this](GameEvent, EventParameter* parameter) {
                                                castSkills.push_back(parameter->intParameter);
                                            }));
        mainPanel = panels->Open("UIMain");
        // A failed ASSERT in SetUp keeps GoogleTest from running the test, which would otherwise
        // use these pointers.
        ASSERT_NE(mainPanel, nullptr);
        skillBar = mainPanel->Owner().FindBelow<SkillUIParentImpl>();
        ASSERT_NE(skillBar, nullptr);
        for (int frame = 0; frame < 3; ++frame) Step(0.01);
        log.Take();
    }

    SkillButtonImpl& Button(const std::string& path) {
        return *CommonTools::FindComponent<SkillButtonImpl>(skillBar->GetTransform(), path);
    }
    void Touch(TouchPhase phase, const SkillButtonImpl& button, double seconds = 0.01) {
        // The finger goes where the UI camera shows the button, so a touch takes the same way as a
        // real one and can be caught by whatever lies above the button.
        engine::Vec3 position = panels->uiCamera()->WorldToScreen(button.GetTransform().Position());
        engine::Shared<engine::Input>().ReportTouch(0, phase, {position.x, position.y});
        Step(seconds);
    }
    void Tap(const SkillButtonImpl& button) {
        Touch(TouchPhase::Began, button);
        Touch(TouchPhase::Ended, button);
        Step(0.01);
    }
    // Begins or ends the player's transformation. His body stays as it is: no other one can be loaded here.
    void Transform(bool begins) {
        MainRole::Instance().serverID = player->ServerID;
        // Without a main player the transformation is recorded but finds no body to replace. He is
        // back before the event is raised, since its listeners may ask for him. The same event
        // announces both the beginning and the end.
        CoreEntry::gActorMgr()->MainPlayer = nullptr;
        auto morphs = CoreEntry::gMorphMgr();
        begins ? morphs->DoMorphing(player->ServerID, 1) : morphs->DoMorphingFinish(player->ServerID);
        CoreEntry::gActorMgr()->MainPlayer = player;
        auto parameter = EventParameter::Get();
        parameter->longParameter = player->ServerID;
        CoreEntry::gEventMgr()->TriggerEvent(GE_SC_CHANGE_BEGIN, parameter);
    }
    std::vector<int32_t> TakeCastSkills() { return std::exchange(castSkills, {}); }
    void CoolDown(int32_t skill, int32_t ownMilliseconds, int32_t groupMilliseconds) {
        MsgData_sCooldown record;
        record.CasterID = player->ServerID;
        record.SkillID = skill;
        // Both times are in milliseconds, unlike the seconds of Step. The first holds for this
        // skill, the second for the other skills of its group.
        record.CD = ownMilliseconds;
        record.GroupID = 1;
        record.GroupCD = groupMilliseconds;
        casts->OnMagicCollDown(record);
    }
    static std::string ShownSeconds(const SkillButtonImpl& button) {
        auto* label = CommonTools::FindComponent<engine::Text>(button.GetTransform(), "Label_CD");
        // A label that is switched off may still hold an old text, so it counts as showing
        // nothing.
        return label->Enabled() ? label->GetText() : "";
    }
    static float ShownShade(const SkillButtonImpl& button) {
        auto* shade = CommonTools::FindComponent<engine::Image>(button.GetTransform(), "Image_Cd");
        return shade->Enabled() ? shade->FillAmount() : 0;
    }

    PlayerObj* player = nullptr;
    PanelBase* mainPanel = nullptr;
    SkillUIParentImpl* skillBar = nullptr;
    std::vector<int32_t> castSkills;
};

TEST_F(SkillButtons, CastOnceForATap) {
    Tap(Button("Own/Attack"));
    Tap(Button("Own/1"));
    EXPECT_THAT(TakeCastSkills(), ElementsAre(3000001, 1011));
    // The button shrinks in the frame of the touch.
    SkillButtonImpl& button = Button("Own/2");
    Touch(TouchPhase::Began, button);
    EXPECT_FLOAT_EQ(button.GetTransform().LocalScale().x, 0.95f);
    Touch(TouchPhase::Ended, button);
    EXPECT_EQ(button.GetTransform().LocalScale().x, 1);
    EXPECT_THAT(TakeCastSkills(), ElementsAre(1012));
}

TEST_F(SkillButtons, CastAgainWhileHeld) {
    SkillButtonImpl& button = Button("Own/Attack");
    // The skill isn't cast when the finger comes down: after 0.05 seconds there is nothing yet.
    // After 0.11 and 0.22 seconds the button has had time for two casts, about one in each tenth
    // of a second.
    Touch(TouchPhase::Began, button, 0.05);
    EXPECT_THAT(TakeCastSkills(), IsEmpty());
    Step(0.06);
    Step(0.11);
    EXPECT_EQ(TakeCastSkills().size(), 2u);
    // The cooldown of 0.4 seconds is over after 0.2 + 0.21, but the button then waits for its next
    // turn, which comes within another 0.1 seconds.
    CoolDown(3000001, 400, 0);
    Step(0.2);
    EXPECT_THAT(TakeCastSkills(), IsEmpty());
    Step(0.21);
    EXPECT_THAT(TakeCastSkills(), IsEmpty()) << "it has just cooled down";
    Step(0.1);
    EXPECT_EQ(TakeCastSkills().size(), 1u);
    Touch(TouchPhase::Ended, button);
    Step(0.2);
    // Lifting the finger casts only if the press hasn't cast yet, as with a short tap. This press
    // has, so nothing more may come.
    EXPECT_THAT(TakeCastSkills(), IsEmpty()) << "the press has been answered";
    EXPECT_TRUE(player->CanBeControlledByInputFromNormalAttack);

    // A film begins while the finger holds the button.
    Touch(TouchPhase::Began, button, 0.05);
    // The event that switches off the stick also ends a press. It comes after 0.05 seconds, before
    // the first cast, so neither holding on nor lifting the finger may cast anything.
    CoreEntry::gEventMgr()->TriggerEvent(GE_JOYSTICK_STATE, EventParameter::Get(1));
    Step(0.2);
    Touch(TouchPhase::Ended, button);
    EXPECT_THAT(TakeCastSkills(), IsEmpty());
}

TEST_F(SkillButtons, AnswerTwoFingersAsOne) {
    SkillButtonImpl& button = Button("Own/Attack");
    // The button counts presses and releases, so it stays pressed until both fingers have left.
    // Whatever is cast in the first 0.06 seconds is thrown away, because the test is about the
    // time after the first release.
    button.OnPressDown(nullptr);
    button.OnPressDown(nullptr);
    Step(0.06);
    TakeCastSkills();
    button.OnPressUp(nullptr);
    Step(0.11);
    EXPECT_EQ(TakeCastSkills().size(), 1u) << "one is still on it";
    button.OnPressUp(nullptr);
    Step(0.2);
    EXPECT_THAT(TakeCastSkills(), IsEmpty());
}

TEST_F(SkillButtons, ShowTheCooldownThatEndsLast) {
    SkillButtonImpl &whirl = Button("Own/1"), &charge = Button("Own/2"), &attack = Button("Own/Attack");
    // The skill itself cools down for 6 seconds and its group for 1. Own/2 is in the group and
    // shows 1, while Own/1 shows its own longer time. The attack isn't affected.
    CoolDown(1011, 6000, 1000);
    Step(0.01);
    EXPECT_EQ(ShownSeconds(whirl), "6");
    EXPECT_EQ(ShownSeconds(charge), "1") << "of the group";
    EXPECT_EQ(ShownSeconds(attack), "");
    Step(2.99);
    EXPECT_EQ(ShownSeconds(whirl), "3");
    // After 3 of 6 seconds half of the shade is left.
    EXPECT_NEAR(ShownShade(whirl), 0.5, 0.01);
    EXPECT_EQ(ShownSeconds(charge), "");
    Tap(whirl);
    Tap(charge);
    EXPECT_THAT(TakeCastSkills(), ElementsAre(1012));
    // With the two taps this passes the end of the 6 seconds, and the button flashes for a moment.
    Step(3.1);
    EXPECT_EQ(ShownSeconds(whirl), "");
    const engine::SceneObject& flash = whirl.GetTransform().FindChild("CooolEffect")->Owner();
    EXPECT_TRUE(flash.ActiveSelf());
    Step(0.6);
    EXPECT_FALSE(flash.ActiveSelf());
    // Cooldowns go on while the game is paused in the background.
    CoolDown(1011, 6000, 6000);
    runtime.Pause(true);
    Step(0.01);
    // Only real time passes during the pause. Of 6 seconds 4 are gone afterwards, so about 1.98
    // are left, which is shown as 2. After another 1.7 seconds 0.28 are left and still shown as 1,
    // as the rest is rounded up.
    engine::SkipRealTime(4);
    runtime.Pause(false);
    Step(0.01);
    EXPECT_EQ(ShownSeconds(whirl), "2");
    EXPECT_EQ(ShownSeconds(charge), "2");
    Step(1.7);
    EXPECT_EQ(ShownSeconds(whirl), "1") << "not yet";
    Step(1);
    TakeCastSkills();
    // Whole seconds are shown, but the cast waits for the rest.
    CoolDown(1011, 1500, 0);
    // The 1500 milliseconds are shown as one whole second, so the label is empty after 1.2
    // seconds. The skill itself is still cooling for 0.3 seconds, and the tap must not cast it.
    Step(1.2);
    EXPECT_EQ(ShownSeconds(whirl), "");
    Tap(whirl);
    EXPECT_THAT(TakeCastSkills(), IsEmpty());

    CoolDown(1011, 6000, 1000);
    Step(0.01);
    // The button loses its skill while a cooldown of its group is running. When the manager tells
    // the cooldowns again, the empty button must not pick one up.
    charge.ResetInfo();
    casts->UpdateSkillCD();
    Step(0.01);
    EXPECT_EQ(ShownSeconds(charge), "") << "it has no skill";
}

TEST_F(SkillButtons, UnlockWithPlayerLevel) {
    BaseAttr& attr = *PlayerData::Instance().BaseAttr;
    // The first four fields are skipped. The others are the levels for Own/1 to Own/4, so level 9
    // leaves all of these locked.
    LuaMgr::Instance()->DoString("t_skilllimit[1].limit_levels = '0#0#0#0#10#20#30#40'");
    EXPECT_THAT(skillBar->GetSkillLockLevel(), ElementsAre(10, 20, 30, 40));
    attr.SetLevel(9);
    skillBar->ReBindLock();
    SkillButtonImpl& button = Button("Own/1");
    EXPECT_TRUE(button.IsLocked());
    // Neither an upgraded skill nor binding the buttons anew may open the lock, since the level
    // hasn't changed.
    CoreEntry::gEventMgr()->TriggerEvent(GE_SKILL_UPGRADE);
    EXPECT_TRUE(button.IsLocked());
    player->RebindSkillButton();  // as new clothes do
    EXPECT_TRUE(button.IsLocked());
    Touch(TouchPhase::Began, button);
    EXPECT_EQ(button.GetTransform().LocalScale().x, 1);
    Touch(TouchPhase::Ended, button);
    EXPECT_THAT(TakeCastSkills(), IsEmpty());
    EXPECT_TRUE(panels->IsShow("TipShowUI")) << "says why";

    attr.SetLevel(11);
    // The event carries the old level, the attribute already holds the new one. Going from 9 to 11
    // passes the limit of 10, and going from 11 to 21 passes that of 20.
    CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_LV, EventParameter::Get(9));
    Step(3);
    attr.SetLevel(21);
    CoreEntry::gEventMgr()->TriggerEvent(GE_PLAYER_LV, EventParameter::Get(11));
    Step(3);
    EXPECT_TRUE(panels->IsShow("UISkillOpenTips")) << "the second has its own time";
    // The lock opens only when the announcement is over. The second one restarts the wait: it is
    // still shown after 3 seconds and gone after 4.1, and then both buttons open together.
    EXPECT_TRUE(button.IsLocked());
    Step(1.1);
    EXPECT_FALSE(panels->IsShow("UISkillOpenTips"));
    EXPECT_FALSE(button.IsLocked());
    EXPECT_FALSE(Button("Own/2").IsLocked());
    EXPECT_TRUE(Button("Own/3").IsLocked());

    struct {
        const char* levels;
        std::vector<int32_t> expectedLevels;
    } cases[] = {{"1#5#10", {}}, {"0#0#0#0#1#x#3#4", {1, 3, 4}}};
    for (const auto& [levels, expectedLevels] : cases) {
        LuaMgr::Instance()->DoString("t_skilllimit[1].limit_levels = '" + std::string(levels) + "'");
        EXPECT_EQ(skillBar->GetSkillLockLevel(), expectedLevels);
        skillBar->ReBindLock();
        EXPECT_FALSE(Button("Own/4").IsLocked()) << "without a level";
    }
    EXPECT_THAT(Problems(), IsEmpty());
}

// The role, its skills and its level may be told in any order; the buttons follow.
TEST_F(SkillButtons, FollowCurrentRoleAndSkills) {
    BaseAttr& attr = *PlayerData::Instance().BaseAttr;
    auto level = engine::New<MsgData_sClientAttr>();
    level->AttrType = eaLevel;
    level->AttrValue = 3;
    attr.SetLevel(0);
    CoreEntry::gEventMgr()->TriggerEvent(GE_MEINFO);
    EXPECT_TRUE(Button("Own/1").IsLocked());
    PlayerData::Instance().OnUpdateAttr({level});
    EXPECT_FALSE(Button("Own/1").IsLocked());
    // The level goes from 0 to 3 here because it has only just been told, so the button opens
    // without an announcement.
    EXPECT_FALSE(panels->IsShow("UISkillOpenTips"));

    SkillData::Instance().Skills.erase(4);
    // The event makes the buttons read the skills again. Own/2 loses the skill of group 4, while
    // Own/1 keeps its own.
    CoreEntry::gEventMgr()->TriggerEvent(GE_SKILL_LIST);
    Tap(Button("Own/2"));
    EXPECT_THAT(TakeCastSkills(), IsEmpty()) << "that was another role's";
    Tap(Button("Own/1"));
    EXPECT_THAT(TakeCastSkills(), ElementsAre(1011));
}

TEST_F(SkillButtons, RespondToKeysWhenTouchable) {
    // The manager numbers the buttons from 1, the attack, so 2 stands for Own/1 and 3 for Own/2.
    // PressingButton and PressedButton are the two halves of a press: down and up.
    casts->PressButton(2);
    EXPECT_THAT(TakeCastSkills(), ElementsAre(1011));
    casts->PressingButton(3);
    casts->PressedButton(3);
    EXPECT_THAT(TakeCastSkills(), ElementsAre(1012));
    // Keys don't press buttons that a finger couldn't touch.
    auto press = [&] {
        for (int32_t button : {1, 3}) {
            casts->PressingButton(button);
            casts->PressedButton(button);
        }
        return TakeCastSkills();
    };
    panels->ShowDialog("UIRule", true, 0);
    // Half a second lets the other panel open fully, so that it covers the buttons.
    Step(0.5);
    EXPECT_THAT(press(), IsEmpty());
    panels->HideDialog("UIRule", true);
    Step(0.5);
    EXPECT_THAT(press(), ElementsAre(3000001, 1012));
    // While he is transformed, he has other buttons in the same places.
    casts->SetBtnSkillID(player->EntityID, 1001, 1011);
    Transform(true);
    // Of the two keys only one casts now, and it casts the skill given for the transformation. His
    // own buttons must stay silent although they are in the same places.
    EXPECT_THAT(press(), ElementsAre(1011));
    // A key that is still down when he turns back presses his own button again.
    casts->PressingButton(1);
    Step(0.2);
    TakeCastSkills();
    Transform(false);
    // The key was pressed for a button that is no longer there. It has to go over to his own
    // attack, and each cast from now on must be that skill.
    for (int frame = 0; frame < 3; ++frame) Step(0.11);
    EXPECT_THAT(TakeCastSkills(), testing::AllOf(testing::Not(IsEmpty()), testing::Each(3000001)));
    casts->PressedButton(1);
}

// A held key counts as an action of the player: the game doesn't take over, as it does when he has done nothing for a
// while.
TEST_F(SkillButtons, HeldKeyCountsAsPlayerActivity) {
    CoreEntry::SetgGameMgr(CoreEntry::CoreRootObj()->AddComponent<GameLogicMgr>());
    engine::Shared<engine::Input>().ReportKey(engine::Key::H, true);
    for (int second = 0; second < 8; ++second) {
        Step(1);
        // The time of the last action is compared with real time, so real time has to advance
        // along with the frames. The key is reported only once, yet after 8 seconds the last
        // action must be less than 2 seconds old.
        engine::SkipRealTime(1);
    }
    EXPECT_LT(RealTime() - CoreEntry::gAutoAIMgr()->LastOPTime(), 2);
}

TEST_F(SkillButtons, KeyReleaseAlwaysStopsCasting) {
    CoreEntry::SetgGameMgr(CoreEntry::CoreRootObj()->AddComponent<GameLogicMgr>());
    auto& input = engine::Shared<engine::Input>();
    const auto isTyping = std::make_shared<bool>(false);  // the game asks until its end
    // The input keeps these functions after the test has ended. The flag is therefore shared and
    // owned by the function too, as a reference to a local variable would dangle.
    input.SetUi([](engine::Vec2) { return false; }, [isTyping] { return *isTyping; });
    auto press = [&](bool down) {
        for (engine::Key key : {engine::Key::H, engine::Key::J}) input.ReportKey(key, down);
        for (int frame = 0; frame < 3; ++frame) Step(0.02);
    };
    auto skillsCastNow = [&] {
        TakeCastSkills();
        // Throws away earlier casts and watches 4 seconds, so that a button stuck in its pressed
        // state shows itself.
        for (int frame = 0; frame < 200; ++frame) Step(0.02);
        return TakeCastSkills();
    };
    press(true);
    EXPECT_THAT(skillsCastNow(), testing::Not(IsEmpty()));
    press(false);
    EXPECT_THAT(skillsCastNow(), IsEmpty()) << "both in one frame";
    press(true);
    *isTyping = true;
    // The typing begins after the keys went down, so their release comes while keys are otherwise
    // ignored. It must count all the same. The flag is cleared before the check, or the typing
    // itself could hide a button that is still pressed.
    press(false);
    *isTyping = false;
    EXPECT_THAT(skillsCastNow(), IsEmpty()) << "while a text field has the cursor";
}

TEST_F(SkillButtons, MonsterArrowReturnsAfterDungeon) {
    MonsterTips* arrow = MonsterTips::myself();
    ASSERT_NE(arrow, nullptr);
    EXPECT_FALSE(arrow->RotObj->ActiveSelf());
    arrow->monsterPos = {10, 0, 0};
    arrow->m_active = true;
    Step(0.2);
    // The arrow points to the right when its target is to the right of the player.
    const engine::Vec3 offset = arrow->tempPos->GetTransform().Position() - arrow->RotObj->GetTransform().Position();
    EXPECT_GT(offset.x, 0);
    EXPECT_NEAR(offset.y, 0, 0.01);
    arrow->monsterPos = {0, 0, 10};
    Step(0.2);
    // At 0 degrees the arrow points right, so a target further along the camera's view, which is
    // up on the screen, turns it to 90.
    EXPECT_NEAR(arrow->RotObj->GetTransform().Angles().z, 90, 0.1);
    CoreEntry::gEventMgr()->TriggerEvent(GE_FuBen_exit);
    EXPECT_FALSE(arrow->m_active);
    // Leaving the dungeon must not disable the arrow for good: the next event with 1 switches it
    // on again.
    CoreEntry::gEventMgr()->TriggerEvent(GE_EVENT_MONSTER_TIPS, EventParameter::Get(1));
    EXPECT_TRUE(arrow->m_active);
    // The arrow is off when its panel was hidden, as happens before the player leaves the map.
    engine::SceneObject* panel = arrow->Owner().Parent();
    for (bool shown : {false, true}) panel->SetActive(shown);
    EXPECT_FALSE(arrow->m_active);
    EXPECT_FALSE(arrow->RotObj->ActiveSelf());
}

TEST_F(SkillButtons, MonsterArrowLeadsThroughZones) {
    CoreEntry::SetgGameMgr(CoreEntry::CoreRootObj()->AddComponent<GameLogicMgr>());
    // A zone lists its two corners as x, z, x, z, and the arrow points to the middle: 8, 8, 12, 12
    // gives 10, 10 and -12, 8, -8, 12 gives -10, 10.
    LuaMgr::Instance()->DoString("t_zone[1001] = {{8, 8, 12, 12}, {-12, 8, -8, 12}} require('Lua/Waves').Lead(1001)");
    const MonsterTips* arrow = MonsterTips::myself();
    for (const engine::Vec3 zone : {engine::Vec3{10, 0, 10}, {-10, 0, 10}}) {
        EXPECT_TRUE(arrow->m_active);
        EXPECT_TRUE(arrow->RotObj->ActiveSelf());
        EXPECT_EQ(arrow->monsterPos, zone);
        // One unit off the middle is still inside the zone, so entering it is enough. The arrow
        // then leads to the next zone, and after the last one it goes off.
        player->SetPosition(zone + engine::Vec3{1, 0, 1});
        for (int frame = 0; frame < 3; ++frame) Step(0.01);
    }
    EXPECT_FALSE(arrow->m_active);
    EXPECT_FALSE(arrow->RotObj->ActiveSelf());
    EXPECT_THAT(Problems(), IsEmpty());
}

}  // namespace
}  // namespace QEND
