// Texts that rise over characters in a fight, and those that tell the player's gains.
#include "HudWorld.h"
#include "actor/MonsterObj.h"
#include "actor/PetObj.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/EventNames.h"
#include "core/EventToUI.h"
#include "hud/DropUIMgr.h"
#include "hud/FixedFlyManager.h"
#include "hud/FlyAttrManager.h"
#include "hud/FlyTextManager.h"
#include "hud/ItemFlyAttr.h"
#include "net/msg/Activity.h"
#include "net/msg/Skill.h"
#include "scene/CutSceneManager.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Fixture for the tests below. They send the events that the game would send, move the clock with
// runtime.Step, and then read back the texts found in the scene. Many expectations depend on exact
// step lengths, so a changed delay in a manager shows up here as a text that comes too early or
// too late.
class FlyTexts : public HudWorld {
protected:
    void SetUp() override {
        HudWorld::SetUp();
        auto& modules = ModuleServer::MS();
        auto* root = runtime.Create("ModuleRoot");
        // The list is built before the loop starts, so the four managers exist before the first
        // LoadSrv runs. Each is then loaded and initialised before the next one is loaded.
        for (IModule* module : {FlyTextManager::Newer(root), FlyAttrManager::Newer(root), DropUIMgr::Newer(root),
                                FixedFlyManager::Newer(root)}) {
            module->LoadSrv(modules);
            module->InitializeSrv();
        }
        player = EnterPlayer();
        monster = Enter<MonsterObj>(AT_MONSTER, 2, "Snowling", 101);
        runtime.Step(1);
        log.Take();
    }

    // Plays the part of a server message about a skill that struck the target. Flags are bits that
    // can be combined, and a negative damage is healing. The event itself does not lower the
    // target's health, so a test that needs other health must set it.
    static void SendHit(const ActorObj& target, int32_t flags, double damage, int64_t caster = 0) {
        auto record = engine::New<MsgData_sCastEffect>();
        record->CasterID = caster;
        record->TargetID = target.ServerID;
        record->Flags = flags;
        record->Damage = damage;
        CoreEntry::gEventMgr()->TriggerEvent(GE_SC_SKILLEFFECT, EventParameter::Get(record));
    }
    // Returns the texts of this class that can be seen, in the order in which they were made.
    template <class T>
    std::vector<std::string> VisibleTexts() {
        // A text counts only if the UI camera sees its layer and its transform is being drawn, so
        // one that is hidden either way is left out. T needs a ShowText member; the cast holds
        // because the search asked for exactly that type.
        std::vector<std::string> texts;
        for (engine::Component* found : runtime.FindComponents(engine::TypeOf<T>())) {
            auto* item = static_cast<T*>(found);
            const bool seen = panels->uiCamera()->Sees(item->ShowText->Owner().Layer());
            if (seen && CommonTools::IsRenderActive(item->GetTransform())) texts.push_back(item->ShowText->GetText());
        }
        return texts;
    }
    // Applies no visibility test, unlike VisibleTexts: what the search finds is listed. An item
    // with a Scroll gives its rolling number and the change, as in "900 +60"; the others give name
    // and change, as in "Attack +2".
    std::vector<std::string> AttributeTexts() {
        std::vector<std::string> texts;
        for (engine::Component* found : runtime.FindComponents(engine::TypeOf<ItemFlyAttr>())) {
            auto* item = static_cast<ItemFlyAttr*>(found);
            texts.push_back(item->Scroll ? item->Scroll->TextShow->GetText() + " " + item->ChangeText->GetText()
                                         : item->NameText->GetText() + " " + item->ValueText->GetText());
        }
        return texts;
    }
    // The rate is a fraction: 0.07 appears as "(7%)", and 0 leaves the bracket out.
    static void SendExpGain(double exp, int32_t source, double rate) {
        auto record = engine::New<MsgData_sAddExpInfo>();
        record->exp = exp;
        record->src = source;
        record->rate = rate;
        CoreEntry::gEventMgr()->TriggerEvent(GE_AddExpInfo, EventParameter::Get(record));
    }
    // Attributes that are not named stay 0 in both arrays and so count as unchanged. The old
    // values travel in objParameter and the new ones in objParameter1; swapping them would turn
    // gains into losses.
    static void SendAttributeChanges(std::initializer_list<std::tuple<BasicAttrEnum, double, double>> changes) {
        BaseAttr::Values before{}, after{};
        for (auto [type, from, to] : changes) {
            before[static_cast<size_t>(type)] = from;
            after[static_cast<size_t>(type)] = to;
        }
        auto parameter = EventParameter::Get();
        parameter->objParameter = engine::ToValue(FlyAttrManager::GetShowAttr(before));
        parameter->objParameter1 = engine::ToValue(FlyAttrManager::GetShowAttr(after));
        CoreEntry::gEventMgr()->TriggerEvent(GE_FLY_ATTR, parameter);
    }
    // The time passes in a single Step, so a large value acts as one long frame. Some callers
    // ignore the result and just let old texts run out.
    std::vector<std::string> TextsAfter(double seconds) {
        runtime.Step(seconds);
        return VisibleTexts<FlyText>();
    }

    PlayerObj* player = nullptr;
    MonsterObj* monster = nullptr;
};

// Texts over a monster are there at once, without a step. Amounts lose their fraction (12.9 gives
// "12") and are limited by health: 5000 against 100 gives "100", and healing at full health gives
// nothing. One hit can make two texts, as SUPER with BLOCKED does.
TEST_F(FlyTexts, HitTextsShowDamageAndEffects) {
    const struct {
        int32_t flags;
        double damage;
        std::vector<std::string> shown;
    } cases[] = {
        {0, 0, {}},
        {0, 12.9, {"12"}},
        {0, 5000, {"100"}},  // no more than there was to lose
        {0, -30, {}},        // nothing to heal
        {STIFF, 12, {}},
        {CRIT | KILL, 12, {"Critical 12"}},
        {KNOCKBACK, 12, {"12"}},
        {MISS, 0, {"Dodge"}},
        {SUPER | BLOCKED, 12, {"Devastating 12", "Blocked"}},
        {KING | KILL, 12, {"12", "King12"}},
        {0, std::nan(""), {}},
    };
    // The loop variable must stay a reference, since the trace works out the case number from its
    // address within the array. The three seconds at the end of a case clear its texts before the
    // next.
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "case " << &c - cases);
        SendHit(*monster, c.flags, c.damage);
        EXPECT_THAT(VisibleTexts<FlyText>(), testing::UnorderedElementsAreArray(c.shown));
        EXPECT_THAT(TextsAfter(3), IsEmpty());
    }
    // With 80 of 100 health only 20 are missing, so healing by 30 shows "+20".
    monster->mBaseAttr->SetCurHP(80);
    SendHit(*monster, 0, -30);
    EXPECT_THAT(VisibleTexts<FlyText>(), ElementsAre("+20"));
    EXPECT_THAT(Problems(), IsEmpty());
}

// The new health may arrive before the hit that caused it. Health falls from 100 to 40 and then a
// hit of 60 comes: limited by the 40 that are left it would show "40", but the text must say "60".
// Healing has the same problem, as by then nothing is missing any more.
TEST_F(FlyTexts, EarlierHealthUpdateKeepsHitAmount) {
    auto setHealth = [&](int32_t health) {
        monster->mBaseAttr->SetCurHP(health);
        monster->Health->OnHPChange();
    };
    setHealth(40);
    SendHit(*monster, 0, 60);
    EXPECT_THAT(VisibleTexts<FlyText>(), ElementsAre("60"));
    TextsAfter(3);
    setHealth(100);
    SendHit(*monster, 0, -60);
    EXPECT_THAT(VisibleTexts<FlyText>(), ElementsAre("+60"));
    TextsAfter(3);
    SendHit(*monster, 0, 5000);
    EXPECT_THAT(VisibleTexts<FlyText>(), ElementsAre("100"));
}

// A pet's hit counts as the player's own through m_MasterServerID, so both texts have the same
// size. Caster 77 is neither of them, and its text must be less than 0.8 times as large.
TEST_F(FlyTexts, OwnHitsAreLargerThanOthers) {
    auto* pet = Enter<PetObj>(AT_PET, 5, "Fox");
    pet->m_MasterServerID = player->ServerID;
    std::vector<float> sizes;
    for (int64_t caster : {player->ServerID, pet->ServerID, int64_t{77}}) {
        SendHit(*monster, 0, 5, caster);
        // Sizes are taken at the same age of each text, so that a change of scale over its life
        // can't spoil the comparison.
        runtime.Step(0.3);
        for (engine::Component* text : runtime.FindComponents(engine::TypeOf<FlyText>()))
            sizes.push_back(static_cast<FlyText*>(text)->ShowText->GetTransform().LocalScale().x);
        runtime.Step(3);
    }
    // Stops the test before the indexing below could run past the end, and shows that each hit had
    // exactly one text when measured.
    ASSERT_EQ(sizes.size(), 3u);
    EXPECT_EQ(sizes[0], sizes[1]);
    EXPECT_LT(sizes[2], sizes[0] * 0.8f);
}

TEST_F(FlyTexts, PlayerTextsAppearInSequence) {
    SendHit(*player, 0, 1);
    SendHit(*player, SUPER, 2);
    SendHit(*player, 0, 3);
    EXPECT_THAT(VisibleTexts<FlyText>(), IsEmpty());
    EXPECT_THAT(TextsAfter(0.05), ElementsAre("1"));
    EXPECT_THAT(TextsAfter(0.05), ElementsAre("1"));
    EXPECT_THAT(TextsAfter(0.06), ElementsAre("1", "3"));

    TextsAfter(2);
    // Names are spaced wider than damage: "Haste" comes between 0.6 and 0.9 seconds, after
    // "Poison".
    for (const char* name : {"Poison", "Haste", "Poison"}) player->SetFlyText(name, 0);
    EXPECT_THAT(TextsAfter(0.3), ElementsAre("Poison"));
    EXPECT_THAT(TextsAfter(0.3), ElementsAre("Poison"));
    EXPECT_THAT(TextsAfter(0.3), testing::UnorderedElementsAre("Poison", "Haste"));
    TextsAfter(1);
    EXPECT_THAT(TextsAfter(3), IsEmpty());

    // At a low frame rate several texts come in one frame, so that they don't fall behind the fight.
    for (int blow = 1; blow <= 4; ++blow) SendHit(*player, 0, blow);
    EXPECT_THAT(TextsAfter(1.0 / 3), testing::UnorderedElementsAre("1", "2", "3", "4"));
    TextsAfter(3);

    // A character who leaves takes his waiting texts along.
    auto* pooled = Enter<MonsterObj>(AT_MONSTER, 3);
    // One owner is switched off and the other destroyed, each with a text still waiting. "Haste"
    // was sent last and must still come within 0.1 seconds, so the dropped texts may not hold it
    // up.
    auto* destroyed = Enter<MonsterObj>(AT_MONSTER, 4);
    for (const auto& [owner, name] :
         {std::pair<ActorObj*, const char*>(pooled, "Slow"), {destroyed, "Weak"}, {player, "Haste"}}) {
        auto parameter = EventParameter::Get(4);
        parameter->goParameter = &owner->Owner();
        parameter->objParameter = engine::ToValue(std::string(name));
        CoreEntry::gEventMgr()->TriggerEvent(GE_FLYTEXT, parameter);
    }
    pooled->Owner().SetActive(false);
    runtime.DestroyNow(&destroyed->Owner());
    EXPECT_THAT(TextsAfter(0.1), ElementsAre("Haste"));
}

TEST_F(FlyTexts, HitTextStaysAtSpotWhileCameraMoves) {
    monster->GetTransform().SetPosition({-1, 0, 0});
    SendHit(*monster, 0, 5);
    runtime.Step(0.01);
    auto* text = runtime.FindComponent<FlyText>();
    ASSERT_NE(text, nullptr);
    EXPECT_TRUE(text->Inverse) << "to the left of the player";
    const engine::Vec3 before = text->GetTransform().Position();
    // The text keeps the place where the hit landed, so it must not follow the monster.
    monster->GetTransform().SetPosition({3, 0, 0});
    runtime.Step(0.01);
    EXPECT_NEAR(text->GetTransform().Position().x, before.x, 1e-3f);
    // When the camera moves left, a fixed spot in the world moves right on the screen, and the
    // text has to move with it.
    camera->GetTransform().SetPosition({-1, 0, -10});
    runtime.Step(0.01);
    EXPECT_GT(text->GetTransform().Position().x, before.x);
}

// The monster's text is already visible and the player's still waits; closing must remove both.
// The later hit shows that the manager goes on working.
TEST_F(FlyTexts, SceneChangeRemovesOldTexts) {
    SendHit(*monster, 0, 5);
    SendHit(*player, 0, 6);
    FlyTextManager::CloseAllFlyText();
    EXPECT_THAT(TextsAfter(1), IsEmpty());
    SendHit(*monster, 0, 7);
    EXPECT_THAT(VisibleTexts<FlyText>(), ElementsAre("7"));
    EXPECT_THAT(Problems(), IsEmpty());
}

// A gain of 0 shows nothing. 999999 is written in full, while 1234567 is shortened to "1230
// thousand". The second gain waits while the first is shown.
TEST_F(FlyTexts, GainTextsAppearInTurn) {
    SendExpGain(0, 0, 0);
    SendExpGain(999999, 277, 0.07);
    SendExpGain(1234567, 277, 0);
    runtime.Step(0.1);
    EXPECT_THAT(VisibleTexts<FixedFlyItem>(), ElementsAre("Experience +999999 (7%)"));
    // The skill's text appears although an experience gain is still waiting, so it does not queue
    // behind it.
    auto skill = EventParameter::Get(63);
    skill->stringParameter = "Frost";
    CoreEntry::gEventMgr()->TriggerEvent(GE_FLY_SKILL, skill);
    runtime.Step(0.1);
    EXPECT_THAT(VisibleTexts<FixedFlyItem>(), ElementsAre("Experience +999999 (7%)", "Frost!"));
    // Gains that still wait are shown after the scene has changed.
    FlyTextManager::CloseAllFlyText();
    runtime.Step(0.3);
    EXPECT_THAT(VisibleTexts<FixedFlyItem>(), ElementsAre("Experience +1230 thousand"));
    // Gains that wait are forgotten when the player leaves the game with this role.
    SendExpGain(5, 0, 0);
    // Closing the texts alone would let the waiting gain of 5 appear afterwards, as the step
    // before showed. It is this event that empties the queue.
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    FlyTextManager::CloseAllFlyText();
    runtime.Step(0.4);
    EXPECT_THAT(VisibleTexts<FixedFlyItem>(), IsEmpty());
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(FlyTexts, AttributeChangesFollowPowerChange) {
    // Values lose their fraction before they are subtracted: Attack goes from 10 to 12 and shows
    // "+2", though the real difference is 1.2. Hit is 10 both times and gets no text.
    SendAttributeChanges({{BasicAttrEnum::Power, 900, 960},
                          {BasicAttrEnum::Attack, 10.9, 12.1},
                          {BasicAttrEnum::Defence, 80, 50},
                          {BasicAttrEnum::Hit, 10.4, 10.9}});
    EXPECT_THAT(AttributeTexts(), ElementsAre("900 +60"));
    runtime.Step(0.11);
    EXPECT_THAT(AttributeTexts(), ElementsAre("913 +60", "Attack +2"));
    // At this scale one second of stepping is a tenth of a second in game time, too little for
    // Defence to get its turn.
    runtime.SetTimeScale(0.1f);
    runtime.Step(1);
    EXPECT_EQ(AttributeTexts().size(), 2u) << "in slow motion the next would lie on the one before";
    runtime.SetTimeScale(1);
    runtime.Step(0.5);
    EXPECT_THAT(AttributeTexts(), ElementsAre("960 +60", "Attack +2", "Defence -30"));
    runtime.Step(3);
    runtime.Step(0.1);
    EXPECT_THAT(AttributeTexts(), IsEmpty());

    // Scripts choose what is shown, and how fast.
    LuaMgr::Instance()->DoString(R"(
        local QEND = Native.QEND
        local popups = QEND.FlyAttrManager
        assert(#popups.ShowAttr == 11 and #popups.Prefabs == 4 and popups.ShowAttr[1] == QEND.BasicAttrEnum.Power)
        popups.ShowAttr = {QEND.BasicAttrEnum.Defence}
        popups.ShowAttrGap = 0
        popups.flyAttr:ShowTextChange("Luck", 1, 3, 0)
        assert(QEND.EFFECTMASK.KING == 16777216 and QEND.FlyTextType.Crit and QEND.FixedFlyType.Exp)
    )");
    // The script left Defence alone in ShowAttr, so GetShowAttr returns one value instead of
    // eleven.
    BaseAttr::Values now{};
    now[static_cast<size_t>(BasicAttrEnum::Defence)] = 50;
    EXPECT_THAT(FlyAttrManager::GetShowAttr(now), ElementsAre(50));
    EXPECT_THAT(AttributeTexts(), ElementsAre("Luck +2"));
    EXPECT_THAT(Problems(), IsEmpty());
}

TEST_F(FlyTexts, InterruptedGainTextReturnsAfterFilm) {
    CutSceneManager& films = CutSceneManager::Instance();
    SendAttributeChanges({{BasicAttrEnum::Power, 900, 960}});
    films.TryPlayerCutScene(FindRow(ConfigManager::Instance().Common().Animations(), 5));
    // In four seconds the text would have run out if its time went on during the film. Afterwards
    // it begins again at 900.
    for (int i = 0; i < 4; ++i) runtime.Step(1);
    ASSERT_NE(films.CurID(), 0);
    EXPECT_THAT(AttributeTexts(), IsEmpty());
    films.SkipCutScene();
    runtime.Step(0.01);
    EXPECT_THAT(AttributeTexts(), ElementsAre("900 +60"));
}

TEST_F(FlyTexts, GainsDuringFilmAppearAfterwards) {
    CutSceneManager& films = CutSceneManager::Instance();
    films.TryPlayerCutScene(FindRow(ConfigManager::Instance().Common().Animations(), 5));
    ASSERT_NE(films.CurID(), 0);
    SendExpGain(15, 0, 0);
    SendAttributeChanges({{BasicAttrEnum::Power, 900, 960}, {BasicAttrEnum::Attack, 10, 12}});
    runtime.Step(1);
    EXPECT_THAT(VisibleTexts<FixedFlyItem>(), IsEmpty());
    EXPECT_THAT(AttributeTexts(), IsEmpty());

    films.SkipCutScene();
    // Sent after the film ends but before the next frame, while the older change is still waiting,
    // to test their order.
    SendAttributeChanges({{BasicAttrEnum::Power, 960, 970}});
    runtime.Step(0.01);
    EXPECT_THAT(VisibleTexts<FixedFlyItem>(), ElementsAre("Experience +15"));
    EXPECT_THAT(AttributeTexts(), ElementsAre("900 +60")) << "the older one first";
    // By now the second power change has taken the place of the first. Its number is still rolling
    // towards 970, so just the ending is compared.
    for (int i = 0; i < 2; ++i) runtime.Step(0.31);
    EXPECT_THAT(AttributeTexts(), testing::UnorderedElementsAre(testing::EndsWith("+10"), "Attack +2"));
}

// No removal event is sent here; the label has to notice by itself that its drop is gone.
TEST_F(FlyTexts, DestroyedDropHidesItsName) {
    engine::SceneObject* drop = runtime.Create("drop");
    ModuleServer::MS().GDropTextMgr->Create(drop, "Ore", 1);
    auto* label = runtime.FindComponent<DropText>();
    ASSERT_NE(label, nullptr);
    runtime.DestroyNow(drop);
    runtime.Step(0.01);
    EXPECT_FALSE(label->Running());
}

TEST_F(FlyTexts, DropsShowNamesAndFlyIntoBag) {
    auto* drop = runtime.Create("drop");
    EventToUI::SetArg(Arg1, drop);
    EventToUI::SetArg(Arg2, std::string("Ore2"));
    EventToUI::SetArg(Arg3, 99);  // a quality without colours
    EventToUI::SendEvent("EU_ADD_DROPITEMTEXT");
    auto* label = runtime.FindComponent<DropText>();
    ASSERT_NE(label, nullptr);
    EXPECT_EQ(engine::RectTransform::GetOrConvert(label->GetTransform().FindChild("Bg")->Owner()).SizeDelta(),
              (engine::Vec2{36, 25}));
    // Labels are counted through the shared parent, so a second one for the same drop would be
    // noticed.
    const size_t labels = label->GetTransform().Parent()->Children().size();
    EventToUI::SetArg(Arg1, drop);
    EventToUI::SetArg(Arg2, std::string("Ore2"));
    EventToUI::SetArg(Arg3, 99);
    EventToUI::SendEvent("EU_ADD_DROPITEMTEXT");
    EXPECT_EQ(label->GetTransform().Parent()->Children().size(), labels) << "told twice";
    EventToUI::SetArg(Arg1, drop);
    EventToUI::SetArg(Arg3, -1);
    EventToUI::SendEvent("EU_ADD_DROPITEMTEXT");
    EXPECT_TRUE(label->Owner().ActiveSelf()) << "of no quality, that says nothing";
    // The label follows its drop. One unit in the world is more than one unit in the label's
    // space, hence the margin of 1.
    const float before = label->GetTransform().Position().x;
    drop->GetTransform().SetPosition({1, 0, 0});
    runtime.Step(0.01);
    EXPECT_GT(label->GetTransform().Position().x, before + 1);
    EventToUI::SetArg(Arg1, drop);
    EventToUI::SendEvent("EU_REMOVE_DROPITEMTEXT");
    EXPECT_FALSE(label->Owner().ActiveSelf());

    auto pickUp = [&] {
        EventToUI::SetArg(Arg1, std::string("Common:Gem"));
        EventToUI::SetArg(Arg2, engine::Vec3{1, 0, 0});
        EventToUI::SetArg(Arg3, engine::Vec3{300, -200, 0});
        EventToUI::SetArg(Arg4, std::string("Ore x2"));
        EventToUI::SetArg(Arg5, 3);
        EventToUI::SendEvent("EU_SHOW_DROPFLY");
    };
    // Both start in the same frame. A tip appears only when its flight has ended, between 0.7 and
    // 1.0 seconds, and the second waits for a later turn.
    pickUp();
    pickUp();
    runtime.Step(0.7);
    EXPECT_EQ(runtime.FindComponent<DropFlyTipItem>(), nullptr) << "still on its way";
    runtime.Step(0.2);
    runtime.Step(0.1);
    EXPECT_EQ(runtime.FindComponents(engine::TypeOf<DropFlyTipItem>()).size(), 1u) << "one after another";
    runtime.Step(0.9);
    EXPECT_EQ(runtime.FindComponents(engine::TypeOf<DropFlyTipItem>()).size(), 2u);
    // Loading a scene must hide the tips at once. The objects may still be found, so the test asks
    // whether they are drawn.
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEGIN_LOADSCENE);
    for (engine::Component* tip : runtime.FindComponents(engine::TypeOf<DropFlyTipItem>()))
        EXPECT_FALSE(CommonTools::IsRenderActive(tip->GetTransform()));
}

}  // namespace
}  // namespace QEND
