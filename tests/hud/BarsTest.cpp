// Names and health bars over heads: who has them, their colours, their place, and how they follow the health.
#include "HudWorld.h"
#include "actor/ActorHealth.h"
#include "actor/ActorOutfit.h"
#include "actor/MonsterObj.h"
#include "actor/NpcObj.h"
#include "actor/ObjectPoolManager.h"
#include "actor/OtherPlayer.h"
#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "data/TeamData.h"
#include "engine/ui/CanvasGroup.h"
#include "hud/HPBarBoss.h"
#include "hud/HeadTypeLogo.h"
#include "motion/FollowPlayer.h"
#include "net/msg/Player.h"
#include "res/ResourceLoader.h"
#include "scene/CollectionObj.h"
#include "ui/AtlasSpriteManager.h"

namespace QEND {
namespace {

using engine::Vec3;
using testing::HasSubstr;
using testing::IsEmpty;

using HealthBars = HudWorld;

// Puts characters into a small world, lets their Health ask for a bar, and reads the names,
// colours and fills from the bar that BarOf finds. A change of health or attributes reaches the
// bar at once, while fading, trailing and following need Step to pass time. Bars are used again:
// one that was removed goes to the next character, so it must not keep anything of its last owner,
// and several tests check just that. Boss bars, the names over magic keys and plants, and the
// marks over NPCs are covered in the later tests.
TEST_F(HealthBars, NameColourShowsRelationToPlayer) {
    EnterPlayer();
    PlayerData& player = PlayerData::Instance();
    // Together with the member list below, this makes the character with id 12 a team mate. Id 11
    // is a stranger.
    TeamData::Instance().TeamID = 1;
    auto friendly = engine::New<MsgData_sTeamRole>();
    friendly->RoleID = 12;
    TeamData::Instance().Members = {friendly};
    using Mode = PKMode;
    using Status = PKStatus;
    // Factions come first. The same faction is friendly even with a red status in the mode
    // PK_MODE_ALL, and a different one is hostile even in peace, coloured by the other's faction.
    // Without factions the status decides: red makes even a team mate hostile, grey only a
    // stranger. Without a status, team mates are green, and strangers turn from normal to red in
    // PK_MODE_ALL.
    struct {
        int32_t own, other, mode, status;
        int64_t id;
        const char* color;
        bool hostile;
    } cases[] = {
        {11, 11, Mode::PK_MODE_ALL, Status::PK_STATUS_RED, 11, HPBar::GreenRgb, false},
        {14, 12, Mode::PK_MODE_PEACE, 0, 11, HPBar::RedRgb, true},
        {11, 14, Mode::PK_MODE_PEACE, 0, 11, HPBar::BlueRgb, true},
        {11, 15, Mode::PK_MODE_PEACE, 0, 11, HPBar::YellowRgb, true},
        {11, 16, Mode::PK_MODE_PEACE, 0, 11, HPBar::OrangeRgb, true},
        {0, 0, Mode::PK_MODE_PEACE, Status::PK_STATUS_RED, 12, HPBar::RedRgb, true},
        {0, 0, Mode::PK_MODE_PEACE, Status::PK_STATUS_GRAY, 11, HPBar::GreyRgb, true},
        {0, 0, Mode::PK_MODE_PEACE, Status::PK_STATUS_GRAY, 12, HPBar::GreyRgb, false},
        {0, 0, Mode::PK_MODE_PEACE, 0, 12, HPBar::GreenRgb, false},
        {0, 0, Mode::PK_MODE_PEACE, 0, 11, HPBar::NormalRgb, false},
        {0, 0, Mode::PK_MODE_ALL, 0, 11, HPBar::RedRgb, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "case " << &c - cases);
        player.BaseAttr->Faction = c.own;
        player.CurPKMode = c.mode;
        auto* other = Enter<OtherPlayer>(AT_REMOTE_PLAYER, c.id, "Ben");
        // The faction is kept both in the character and in its attributes, and the two have to
        // agree.
        other->Faction = other->mBaseAttr->Faction = c.other;
        other->ChangePKStatus(c.status);
        other->Health->OnCreateHPBar();
        HPBar* bar = BarOf(*other);
        ASSERT_NE(bar, nullptr);
        EXPECT_THAT(bar->NameText->GetText(), HasSubstr(std::string("<color=#") + c.color + ">Ben"));
        // The fill shows only whether he is hostile, so a grey name can stand over a red or a
        // green bar.
        EXPECT_EQ(bar->ValueImage->GetSprite(),
                  AtlasSpriteManager::Instance().GetSprite(c.hostile ? "UIMainFZ:ImgBg_xuetiaohong"
                                                                     : "UIMainFZ:ImgBg_xuetiaolv"));
        // The ids come again in later cases, so both the bar and the listed character must go
        // before the next one enters.
        other->Health->OnRemoveHPBar(true);
        CoreEntry::gActorMgr()->Unlist(*other);
    }
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(HealthBars, NamesShowNewLevelAndVipRank) {
    EnterPlayer();
    // Keeps a table that scripts may have made already, and replaces only this function by one
    // whose result is easy to find in the text.
    LuaMgr::Instance()->DoString(
        "Common = Common or {} function Common.GetVipScColor(level) return 'VIP' .. level end");
    auto* other = Enter<OtherPlayer>(AT_REMOTE_PLAYER, 11, "Ben");
    other->Health->OnCreateHPBar();
    // The bar exists already. The change arrives as an attribute message and must renew its text
    // without a new bar.
    for (const auto& [attribute, expectedText] : {std::pair(eaVipLevel, "VIP7 Ben"), {eaLevel, "Lv. 7"}}) {
        auto attr = engine::New<MsgData_sClientAttr>();
        attr->AttrType = attribute;
        attr->AttrValue = 7;
        other->UpdateAttr({attr});
        EXPECT_THAT(BarOf(*other)->NameText->GetText(), HasSubstr(expectedText));
    }
}

TEST_F(HealthBars, LongNamesOfPlayersAreCut) {
    EnterPlayer();
    // What counts is the drawn width and not the number of letters. Thirty wide letters are cut
    // and end in an ellipsis, while seventeen ordinary ones fit. The Chinese name is looked up by
    // its last two characters, so its end must still be there.
    const std::pair<std::string, const char*> cases[] = {
        {std::string(30, 'W'), "WWW…"}, {"Wilhelmina Strong", "Wilhelmina Strong"}, {"冰雪世界的大英雄安娜", "安娜"}};
    int64_t id = 10;
    for (const auto& [name, shownPart] : cases) {
        auto* other = Enter<OtherPlayer>(AT_REMOTE_PLAYER, ++id, name);
        other->Health->OnCreateHPBar();
        EXPECT_THAT(BarOf(*other)->NameText->GetText(), HasSubstr(shownPart));
        EXPECT_LT(BarOf(*other)->NameText->PreferredWidth(), 300);
    }
}

TEST_F(HealthBars, DependOnCharacterKind) {
    PlayerObj* player = EnterPlayer();
    player->mBaseAttr->Name = "Anna";
    player->Health->OnCreateHPBar();
    HPBar* own = BarOf(*player);
    ASSERT_NE(own, nullptr);
    EXPECT_THAT(own->NameText->GetText(), HasSubstr("Anna"));
    EXPECT_FALSE(own->ValueImage->Owner().ActiveInHierarchy()) << "he sees his health elsewhere";

    auto* npc = Enter<NpcObj>(AT_NPC, 2, "Miller");
    npc->Health->OnCreateHPBar();
    EXPECT_EQ(BarOf(*npc)->NameText->GetText(), "Miller");
    auto* monster = Enter<MonsterObj>(AT_MONSTER, 3, "Snowling", 101);
    monster->Health->OnCreateHPBar();
    EXPECT_EQ(BarOf(*monster)->NameText->GetText(), "<color=#EEE048>Snowling  Lv. 7</color>");
    // These kinds get no bar, neither when one is asked for nor later when their health changes.
    for (ActorType kindWithoutBar : {AT_MECHANICS, AT_TRAP, AT_SCENE_BUFF}) {
        auto* cart = Enter<MonsterObj>(kindWithoutBar, 20 + kindWithoutBar);
        cart->Health->OnCreateHPBar();
        SetHealth(*cart, 50);
        EXPECT_EQ(BarOf(*cart), nullptr);
    }

    // A bar that is free again goes to the next character who needs one.
    HPBar* bar = BarOf(*monster);
    // Asking twice keeps the bar that is there.
    monster->Health->OnCreateHPBar();
    EXPECT_EQ(BarOf(*monster), bar);
    monster->Health->OnDead();
    EXPECT_EQ(BarOf(*monster), nullptr);
    EXPECT_FALSE(bar->Running());
    auto* next = Enter<MonsterObj>(AT_MONSTER, 4, "Snowling", 101);
    // Set before the bar is created. Both fills must start at 40 of 100, without a trail from the
    // full health or from the monster that had this bar before.
    next->mBaseAttr->SetCurHP(40);
    next->Health->OnCreateHPBar();
    EXPECT_EQ(BarOf(*next), bar);
    EXPECT_FLOAT_EQ(bar->ValueImage->FillAmount(), 0.4f);
    EXPECT_FLOAT_EQ(bar->MoveImage->FillAmount(), 0.4f);

    // These events may come without a parameter, or with a wrong one.
    for (GameEvent event :
         {GE_HPBAR_CREATE, GE_HPBAR_UPDATE, GE_HPBAR_DESTORY, GE_COLLECT_INFO_CREATE, GE_MAGICKEY_INFO_DESTORY}) {
        // Listeners must cope with no parameter at all, and below with one whose object is a text
        // and not a character.
        CoreEntry::gEventMgr()->TriggerEvent(event);
        auto parameter = EventParameter::Get();
        parameter->objParameter = engine::ToValue(std::string("somebody"));
        CoreEntry::gEventMgr()->TriggerEvent(event, parameter);
    }
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(HealthBars, HiddenFrameAppearsOnlyForPlayers) {
    engine::SceneObject* body = runtime.Create("bar");
    engine::SceneObject* frame = runtime.Create("frame");
    engine::SceneObject* value = runtime.Create("value");
    frame->GetTransform().SetParent(&body->GetTransform());
    value->GetTransform().SetParent(&frame->GetTransform());
    frame->SetActive(false);
    // The body is inactive while the component is added, so that ValueImage is set before the bar
    // comes to life.
    body->SetActive(false);
    auto* bar = body->AddComponent<HPBar>();
    bar->ValueImage = value->AddComponent<engine::Image>();
    body->SetActive(true);
    EnterPlayer();
    // The same bar goes from an NPC to a player and back, so the frame has to be hidden again and
    // not only shown once.
    const std::pair<ActorObj*, bool> cases[] = {{Enter<NpcObj>(AT_NPC, 2, "Miller"), false},
                                                {Enter<OtherPlayer>(AT_REMOTE_PLAYER, 3, "Emil"), true},
                                                {Enter<NpcObj>(AT_NPC, 4, "Smith"), false}};
    for (auto [character, hasFrame] : cases) {
        bar->Init(&character->Owner(), 1, 0, false);
        EXPECT_EQ(frame->ActiveSelf(), hasFrame) << character->mBaseAttr->Name;
    }
}

TEST_F(HealthBars, TrailingFillFollowsDamage) {
    EnterPlayer();
    auto* monster = Enter<MonsterObj>(AT_MONSTER, 3, "", 101);
    monster->Health->OnCreateHPBar();
    HPBar* bar = BarOf(*monster);
    // The value drops at once and the trail still stands at full. It then needs half a second: 0.5
    // after 0.25 seconds, and 0 after 0.51.
    SetHealth(*monster, 0);
    EXPECT_EQ(bar->ValueImage->FillAmount(), 0);
    EXPECT_EQ(bar->MoveImage->FillAmount(), 1);
    Step(0.25);
    EXPECT_NEAR(bar->MoveImage->FillAmount(), 0.5, 0.01);
    Step(0.26);
    EXPECT_EQ(bar->MoveImage->FillAmount(), 0);
    SetHealth(*monster, 70);
    EXPECT_FLOAT_EQ(bar->MoveImage->FillAmount(), 0.7f) << "healing shows at once";
    // Values outside 0 to 1 are limited. NaN needs care of its own, because every comparison with
    // it is false and an ordinary limit would let it through.
    for (auto [value, shown] : {std::pair(1.2f, 1.0f), {-0.1f, 0.0f}, {std::nanf(""), 0.0f}}) {
        bar->SetValue(value, false);
        EXPECT_EQ(bar->ValueImage->FillAmount(), shown);
    }
}

// Moves its object late in the frame, as the camera does.
class LateMover : public engine::Component {
public:
    static void Describe(engine::Type<LateMover>& type) { type.Base<engine::Component>(); }
    void OnLateFrame() override { GetTransform().Translate({0.5f, 0, 0}); }
};

TEST_F(HealthBars, FollowCharacterWithinSameFrame) {
    // The type is known only to this test and has to be registered before it can be added to an
    // object.
    runtime.Types().Add<LateMover>();
    auto* monster = Enter<MonsterObj>(AT_MONSTER, 3, "", 101);
    monster->Health->OnCreateHPBar();
    // Monster and camera both move after the ordinary part of the frame. A bar placed before that
    // would lag behind by a step of up to half a unit, far more than the 0.01 allowed below.
    monster->Owner().AddComponent<LateMover>();
    camera->Owner().AddComponent<LateMover>();
    const engine::Transform& bar = BarOf(*monster)->GetTransform();
    // Two units above the monster's feet, taken through the scene's camera to the screen and from
    // there through the UI camera to the place where the bar belongs.
    auto expected = [&] {
        Vec3 head = monster->GetPosition() + Vec3{0, 2, 0};
        return panels->uiCamera()->ScreenToWorld(camera->WorldToScreen(head));
    };
    for (int frame = 0; frame < 3; ++frame) {
        // In the last frame the view turns as well, so a bar that was merely moved along would end
        // up in the wrong place.
        if (frame == 2) camera->GetTransform().Rotate({0, 10, 0});
        Step(0.02);
        EXPECT_LT(Length(bar.Position() - expected()), 0.01f);
    }
}

TEST_F(HealthBars, OverlapShowsMostImportantName) {
    engine::New<HPBarManager>();  // scripts may make another one, and drop it
    PlayerObj* player = EnterPlayer();
    player->SetPosition({3, 0, 0});
    // A name without a CanvasGroup counts as hidden. Half is the limit because names fade and
    // don't switch.
    auto isNameShown = [&](ActorObj& actor) {
        auto* group = BarOf(actor)->NameText->GetComponent<engine::CanvasGroup>();
        return group && group->alpha > 0.5f;
    };
    std::vector<MonsterObj*> crowd;
    for (int i = 0; i < 3; ++i) {
        crowd.push_back(Enter<MonsterObj>(AT_MONSTER, 10 + i, "Snowling", 101));
        // A tenth of a unit apart, so the three names cover each other on the screen.
        crowd.back()->SetPosition({0, 0, static_cast<float>(i) * 0.1f});
        crowd.back()->Health->OnCreateHPBar();
    }
    auto waitForFade = [&] {
        // Sixty steps of 0.016 make nearly a second, enough for a fade to finish.
        for (int i = 0; i < 60; ++i) Step(0.016);
    };
    waitForFade();
    EXPECT_TRUE(isNameShown(*crowd[0]));
    EXPECT_FALSE(isNameShown(*crowd[1]) || isNameShown(*crowd[2]));
    EXPECT_TRUE(BarOf(*crowd[1])->ValueImage->Owner().ActiveInHierarchy()) << "its health stays";

    // Being the target outweighs what put the first monster in front before.
    player->m_SelectTargetObject = crowd[2];
    waitForFade();
    EXPECT_TRUE(isNameShown(*crowd[2])) << "the target comes first";
    EXPECT_FALSE(isNameShown(*crowd[0]) || isNameShown(*crowd[1]));

    // Away from the others it no longer competes with the target, so both names can be seen.
    crowd[0]->SetPosition({-4, 0, 0});
    waitForFade();
    EXPECT_TRUE(isNameShown(*crowd[0]));

    auto mate = engine::New<MsgData_sTeamRole>();
    mate->RoleID = 20;
    TeamData::Instance().TeamID = 1;
    TeamData::Instance().Members = {mate};
    auto* teamMate = Enter<OtherPlayer>(AT_REMOTE_PLAYER, 20, "Ben");
    // On the very spot of the player, so that their two names must compete.
    teamMate->SetPosition(player->GetPosition());
    player->Health->OnCreateHPBar();
    teamMate->Health->OnCreateHPBar();
    waitForFade();
    EXPECT_TRUE(isNameShown(*teamMate)) << "his own name he knows";
    EXPECT_FALSE(isNameShown(*player));

    // A monster behind the camera is computed to be at the same spot of the picture. Nobody sees it there, so it hides
    // no name.
    const Vec3 name = BarOf(*crowd[0])->BindNode->Position(), eye = camera->GetTransform().Position();
    // Puts the monster's name at the mirror image of the first one's, through the eye. The name
    // should be at eye * 2 - name, and it stands over its monster by name - position, which is
    // subtracted too. Along one axis with eye 10, name 2 and position 0, the monster goes to 16
    // and its name to 18, as far behind the eye as 2 is before it.
    crowd[1]->SetPosition(eye * 2 - name * 2 + crowd[0]->GetTransform().Position());
    waitForFade();
    EXPECT_TRUE(isNameShown(*crowd[0]));
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(HealthBars, FightHidesPlayersOwnName) {
    PlayerObj* player = EnterPlayer();
    player->Health->OnCreateHPBar();
    auto* target = Enter<MonsterObj>(AT_MONSTER, 10, "Snowling", 101);
    target->SetPosition({4, 0, 0});
    target->Health->OnCreateHPBar();
    player->m_SelectTargetObject = target;
    // Reads the group without a check for null, so it may be called only after the names have been
    // through some frames.
    auto nameAlpha = [&](ActorObj& actor) {
        return BarOf(actor)->NameText->GetComponent<engine::CanvasGroup>()->alpha;
    };
    // Counts game time and not calls. The end is fixed from the clock before the first step.
    auto wait = [&](double seconds) {
        for (double end = runtime.Time().time + seconds; runtime.Time().time < end;) Step(0.05);
    };
    wait(1);
    EXPECT_EQ(nameAlpha(*player), 1);
    // A larger maximum lowers the share of health from 100 of 100 to 100 of 200, though no health
    // was lost. Only a real loss counts as fighting.
    player->mBaseAttr->SetMaxHP(200);
    player->Health->OnHPChange();
    wait(1);
    EXPECT_EQ(nameAlpha(*player), 1) << "he could have more now, and has lost nothing";
    // The target's loss is enough to start a fight, the player himself needn't be hit.
    SetHealth(*target, 60);
    wait(1);
    EXPECT_EQ(nameAlpha(*player), 0);
    // The title lies below the name in the tree and so fades with the name's CanvasGroup.
    EXPECT_TRUE(BarOf(*player)->ImageHeroTitle->GetTransform().IsBelow(BarOf(*player)->NameText->GetTransform()))
        << "his title goes with the name";
    EXPECT_EQ(nameAlpha(*target), 1);
    SetHealth(*target, 90);
    // The gain in health must not renew the fight. After these four seconds the name is back.
    wait(4);
    EXPECT_EQ(nameAlpha(*player), 1) << "healing is no fight";
}

TEST_F(HealthBars, BossHealthHasSections) {
    EnterPlayer();
    auto* boss = Enter<MonsterObj>(AT_BOSS, 9, "Old Winter", 201);
    boss->Health->OnCreateHPBar();
    EXPECT_TRUE(HPBarManager::Instance().IsHaveBossBar());
    auto* bar = dynamic_cast<HPBarBoss*>(BarOf(*boss));
    ASSERT_NE(bar, nullptr);
    // At full health the number is that of all sections, and the uppermost one is full and not
    // empty.
    EXPECT_EQ(bar->LastText->GetText(), "x5");
    EXPECT_EQ(bar->ValueImage->FillAmount(), 1) << "full";
    // Remembered before the boss walks away, to show at the end that the bar didn't go with him.
    const Vec3 barPosition = bar->GetTransform().Position();
    boss->SetPosition({3, 0, 3});

    // Now with three sections: 0.5 * 3 = 1.5, so the second section is half full and is the one
    // counted. The whole section below it fills the background.
    bar->Init(&boss->Owner(), 0.5f, 3, false);
    EXPECT_EQ(bar->LastText->GetText(), "x2");
    EXPECT_NEAR(bar->ValueImage->FillAmount(), 0.5, 0.001);
    EXPECT_EQ(bar->BackImage->FillAmount(), 1);

    // Only the attribute changes here. The name picks up the new level with the next SetValue.
    boss->mBaseAttr->SetLevel(12);  // he grows with the players who come to him
    bar->SetValue(0.5f, false);
    EXPECT_THAT(bar->NameText->GetText(), HasSubstr("12"));

    // A great loss: the trailing fill starts one section above, at the same place in it.
    bar->SetValue(0.95f, false);
    // In sections, the value falls from 0.95 * 3 = 2.85 to 0.1 * 3 = 0.3. The trail doesn't run
    // through all of that: it starts at 1.85, one section above the new one and at the old 0.85
    // within it.
    bar->SetValue(0.1f, true);
    EXPECT_NEAR(bar->ValueImage->FillAmount(), 0.3, 0.001);
    Step(0.05);
    EXPECT_EQ(bar->MoveImage->FillAmount(), 1);
    // The trail covers 1.85 - 0.3 = 1.55 sections in 0.61 seconds. After 0.05 seconds it has lost
    // about 0.127, so the upper part stands near 0.723 while the part in the lowest section is
    // still full.
    EXPECT_NEAR(bar->TopMoveImage->FillAmount(), 0.85 - 1.55 * 0.05 / 0.61, 0.01);
    EXPECT_EQ(bar->TopMoveImage->GetSprite(), bar->BarSprite[1]);
    Step(0.57);
    // 0.62 seconds have passed in all, so the trail has arrived at the value and the upper part is
    // used up.
    EXPECT_NEAR(bar->MoveImage->FillAmount(), 0.3, 0.001);
    EXPECT_EQ(bar->TopMoveImage->FillAmount(), 0);
    EXPECT_EQ(bar->GetTransform().Position(), barPosition) << "it has a place of its own";

    // Without health there is no section to count, and NaN is treated like zero.
    for (float value : {0.0f, std::nanf("")}) {
        bar->SetValue(value, false);
        EXPECT_EQ(bar->LastText->GetText(), "");
    }
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(HealthBars, BossBarTouchShowsPossibleLoot) {
    EnterPlayer();
    panels->Open("UIMain");
    auto* boss = Enter<MonsterObj>(AT_BOSS, 9, "Old Winter", 201);
    boss->Health->OnCreateHPBar();
    // The position of the icon may be read only after this, or the touch would go to where the bar
    // was on its way.
    Step(0.5);  // it comes down from above
    const engine::Transform* lootIcon = CommonTools::DeepFindChild(BarOf(*boss)->GetTransform(), "1");
    const Vec3 touchPosition = panels->uiCamera()->WorldToScreen(lootIcon->Position());
    // Beginning and end at the same point, each with a frame of its own, make a tap.
    for (auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) {
        engine::Shared<engine::Input>().ReportTouch(0, phase, {touchPosition.x, touchPosition.y});
        Step(0.02);
    }
    EXPECT_TRUE(panels->IsShow("UIItemTip"));
}

TEST_F(HealthBars, TargetedBossIsInFront) {
    PlayerObj* player = EnterPlayer();
    auto* first = Enter<MonsterObj>(AT_BOSS, 9, "Old Winter", 201);
    auto* second = Enter<MonsterObj>(AT_BOSS, 10, "Young Winter", 201);
    for (MonsterObj* boss : {first, second}) boss->Health->OnCreateHPBar();
    auto inFront = [](MonsterObj* boss) {
        const engine::Transform& bar = BarOf(*boss)->GetTransform();
        // The last child of a parent is drawn over its siblings, so being in front is a matter of
        // order in the tree.
        return bar.Parent()->Child(bar.Parent()->ChildCount() - 1) == &bar;
    };
    // Without a target, the bar created last is in front.
    EXPECT_TRUE(inFront(second));
    // The order changes with the selection itself, no frame passes before the check.
    player->SelectTarget(first);
    EXPECT_TRUE(inFront(first));
    player->SelectTarget(second);
    EXPECT_TRUE(inFront(second));
}

TEST_F(HealthBars, BossShieldShowsDamageAndDisappears) {
    EnterPlayer();
    auto* boss = Enter<MonsterObj>(AT_BOSS, 9, "Old Winter", 201);
    boss->mBaseAttr->SetBossShieldValue(300);
    boss->mBaseAttr->SetBossShieldLeftTime(2);
    boss->Health->OnCreateHPBar();
    auto* bar = dynamic_cast<HPBarBoss*>(BarOf(*boss));
    ASSERT_NE(bar, nullptr);
    int32_t shownDamage = 0;
    // Keeps the last number that was to fly up, which lets the test see the damage without looking
    // at any text on the screen.
    CoreEntry::gEventMgr()->AddListener(GE_FLYTEXT, EventMgr::EventFunction([&](GameEvent, EventParameter* parameter) {
                                            shownDamage = parameter->intParameter1;
                                        }));
    Step(0.1);
    EXPECT_TRUE(bar->Shield->ActiveSelf());
    boss->mBaseAttr->SetBossShieldValue(180);
    // The health stays at 100. This call only makes the bar compare the shield with what it last
    // knew: 300 - 180 = 120.
    SetHealth(*boss, 100);
    EXPECT_EQ(shownDamage, 120);
    auto* value = CommonTools::FindComponent<engine::Image>(bar->Shield->GetTransform(), "Value");
    // 180 at a fill of 0.12 means a full shield of 1500, and not the 300 that this one had when
    // the bar appeared.
    EXPECT_FLOAT_EQ(value->FillAmount(), 0.12f);
    auto shieldLoss = engine::New<MsgData_sClientAttr>();
    shieldLoss->AttrType = eaBossShieldValue;
    shieldLoss->AttrValue = 80;
    // Here the loss comes as an attribute message without any change of health: 180 - 80 = 100.
    boss->UpdateAttr({shieldLoss});
    EXPECT_EQ(shownDamage, 100) << "also when it takes the whole blow";
    boss->mBaseAttr->SetBossShieldValue(0);
    // Only 0.2 of the shield's 2 seconds are over, so it goes because its value is used up.
    Step(0.1);
    EXPECT_FALSE(bar->Shield->ActiveSelf());

    // The next boss gets this bar, but not the shield of the last one.
    boss->mBaseAttr->SetBossShieldValue(300);
    // Long enough to outlast the steps below, so that time can't be what removes this shield.
    boss->mBaseAttr->SetBossShieldLeftTime(20);
    SetHealth(*boss, 100);
    Step(0.1);
    SetHealth(*boss, 90);
    boss->Health->OnRemoveHPBar(true);
    shownDamage = 0;
    auto* next = Enter<MonsterObj>(AT_BOSS, 10, "Young Winter", 201);
    next->Health->OnCreateHPBar();
    ASSERT_EQ(BarOf(*next), bar);
    // The step from the old boss's 300 to the new one's nothing must not be shown as a blow.
    EXPECT_EQ(shownDamage, 0);
    EXPECT_FALSE(bar->Shield->ActiveSelf());

    // A shield that ran out while the boss had no bar doesn't count as broken by a blow.
    next->Health->OnRemoveHPBar(true);
    boss->Health->OnCreateHPBar();
    Step(0.1);
    EXPECT_TRUE(bar->Shield->ActiveSelf());
    boss->Health->OnRemoveHPBar(true);
    // Changed while no bar watches. The new bar has to start from the present value and not
    // compare it with the 300 it showed last.
    boss->mBaseAttr->SetBossShieldValue(0);
    boss->Health->OnCreateHPBar();
    EXPECT_EQ(shownDamage, 0);
}

TEST_F(HealthBars, NewMagicKeyKeepsItsName) {
    auto* master = Enter<OtherPlayer>(AT_REMOTE_PLAYER, 5, "Ben");
    auto changeKey = [&](engine::SceneObject* key) {
        if (key) key->AddComponent<FollowPlayer>()->Master = master;
        // The new key takes its place in the outfit before the old one is destroyed, so the label
        // is never without a key to belong to. A null key only removes the old one.
        runtime.Destroy(std::exchange(master->Outfit().MagicKey.model, key));
        Step(0.01);
    };
    changeKey(runtime.Create("key"));
    auto* label = runtime.FindComponent<CollectionInfo>();
    ASSERT_NE(label, nullptr);
    EXPECT_TRUE(label->Running());
    changeKey(runtime.Create("next key"));
    // The end of the old key must not stop the label, which belongs to the new key by now.
    EXPECT_TRUE(label->Running());
    EXPECT_EQ(label->m_Owner, master->Outfit().MagicKey.model);

    // The name is hidden with the master, also when something of his outfit changes meanwhile.
    master->Outfit().MagicKey.worn = true;
    master->Outfit().MagicKey.wantedID = 1;
    master->Outfit().ShowAll(false);
    // The stars stay the same. The call only makes the outfit refresh while it is hidden, and that
    // must not bring the name back.
    master->Outfit().ChangeStars(master->Outfit().Stars);
    EXPECT_FALSE(label->Running());
    master->Outfit().ShowAll(true);
    EXPECT_TRUE(label->Running());
    changeKey(nullptr);
    EXPECT_FALSE(label->Running());
}

TEST_F(HealthBars, ObjectNamesFollowLanguage) {
    auto* master = Enter<OtherPlayer>(AT_REMOTE_PLAYER, 5, "Ben");
    master->Outfit().MagicKey.model = runtime.Create("key");
    master->Outfit().MagicKey.model->AddComponent<FollowPlayer>()->Master = master;
    auto* plant = runtime.Create("plant")->AddComponent<CollectionObj>();
    plant->ServerID = 6;
    plant->ConfigID = 1;
    // Called by hand after both ids are set, since the plant's name depends on them.
    plant->OnEnabled();
    Step(0.01);
    auto names = [&] {
        std::set<std::string> found;
        // Collects the texts of the key's and the plant's label. The set sorts them, which is why
        // the expected names stand in this order whatever order the labels were found in.
        for (auto* label : runtime.FindComponents(engine::TypeOf<CollectionInfo>()))
            found.insert(dynamic_cast<CollectionInfo&>(*label).NameText->GetText());
        return found;
    };
    auto setLanguage = [](const std::string& language) {
        LuaMgr::Instance()->DoString("require('Lua/Settings').language.Set('" + language + "')");
    };
    setLanguage("Chinese");
    EXPECT_THAT(names(), testing::ElementsAre("冬草", "灯笼"));
    // Neither a frame nor a new label comes in between: labels that are already shown change their
    // text at once.
    setLanguage("English");
    EXPECT_THAT(names(), testing::ElementsAre("Lantern", "Winter herb"));
}

TEST_F(HealthBars, ReusedBarRestoresTemplateFill) {
    auto* monster = Enter<MonsterObj>(AT_MONSTER, 3, "Snowling", 101);
    monster->Health->OnCreateHPBar();
    HPBar* bar = BarOf(*monster);
    // Kept from before the change, as the bar must come back to this sprite for its next owner.
    const auto templateSprite = bar->ValueImage->GetSprite();
    bar->SetHpImageType(false);
    // Makes sure that the sprite did change. Without this, the last check would hold even if
    // nothing were restored.
    EXPECT_NE(bar->ValueImage->GetSprite(), templateSprite);
    monster->Health->OnDead();
    auto* next = Enter<MonsterObj>(AT_MONSTER, 4, "Snowling", 101);
    next->Health->OnCreateHPBar();
    ASSERT_EQ(BarOf(*next), bar);
    EXPECT_EQ(bar->ValueImage->GetSprite(), templateSprite);
}

TEST_F(HealthBars, HeadMarksFollowPresentNpcs) {
    auto* miller = Enter<NpcObj>(AT_NPC, 2, "Miller", 1);
    auto* baker = Enter<NpcObj>(AT_NPC, 3, "Baker", 2);
    // Takes away the place over the baker's head where a mark would go, so that his mark has to
    // use his own position.
    runtime.Destroy(&baker->GetTransform().FindChild("E_top")->Owner());
    baker->GetTransform().SetLocalScale({2, 2, 2});
    Step(0.01);
    auto* marks = CoreEntry::gResLoader()->ClonePre("UI/Prefabs/HPBar/HeadMarks")->GetComponent<HeadTypeLogo>();
    // The marks also find the NPCs who are there already. The miller is reported on top of that
    // and must still get one mark only, hence two children below.
    marks->OnModelEventUpdate(miller);  // he comes in the same frame
    Step(0.01);
    EXPECT_EQ(HeadTypeLogo::Instance(), marks);
    engine::Transform& grid = marks->grid->GetTransform();
    ASSERT_EQ(grid.ChildCount(), 2);
    EXPECT_EQ(grid.Child(1)->Position(), baker->GetPosition()) << "without a place of its own";
    EXPECT_EQ(grid.Child(1)->WorldScale(), (Vec3{2, 2, 2})) << "as large as he is";
    miller->SetPosition({5, 0, 0});
    Step(0.01);
    // Two units above his new position: the mark follows the place over his head and not his feet.
    EXPECT_EQ(grid.Child(0)->Position(), (Vec3{5, 2, 0}));

    marks->OnModelRemoveUpdate(miller);
    // The mark is only switched off and stays in the grid. When he returns it is used again, so
    // the count remains two.
    EXPECT_FALSE(grid.Child(0)->Owner().ActiveSelf());
    marks->OnModelEventUpdate(miller);
    EXPECT_TRUE(grid.Child(0)->Owner().ActiveSelf());
    EXPECT_EQ(grid.ChildCount(), 2);

    // The NPC gets a new body before his last one is removed: his mark stays. It goes when the new body goes into the
    // pool.
    auto* newBody = Enter<NpcObj>(AT_NPC, 2, "Miller", 1);
    marks->OnModelEventUpdate(newBody);
    // The mark belongs to the body reported last. A late removal of the earlier body with the same
    // id is therefore ignored.
    marks->OnModelRemoveUpdate(miller);
    EXPECT_TRUE(grid.Child(0)->Owner().ActiveSelf());
    // The pool has to exist before RecycleObj can put the body into it. Going there removes the
    // mark without a call to OnModelRemoveUpdate from the test.
    CoreEntry::SetgObjPoolMgr(CoreEntry::CoreRootObj()->AddComponent<ObjectPoolManager>());
    newBody->RecycleObj();
    EXPECT_FALSE(grid.Child(0)->Owner().ActiveSelf());
    EXPECT_THAT(Problems(), IsEmpty());
}

}  // namespace
}  // namespace QEND
