// The parts of panels: sprites by name, animations, dialogs of the game itself, and pointer events.
#include "PanelWorld.h"
#include "actor/ActorMgr.h"
#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/text/Text.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Text.h"
#include "net/msg/Player.h"
#include "res/ResourceLoader.h"
#include "scene/MainUIScene.h"
#include "scene/SceneObjMgr.h"
#include "ui/AtlasSpriteManager.h"
#include "ui/ObjectInstance.h"
#include "ui/TipAutoClose.h"
#include "ui/TipCurve.h"
#include "ui/TipsDialog.h"
#include "ui/UIAnimationMgr.h"
#include "ui/UIAnimationPopup.h"
#include "ui/UIEventListener.h"
#include "ui/UISwitchScene.h"

namespace QEND {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Runs the parts that panels are made of in a whole game: templates are packed, the manager or the
// part itself opens them, and frames are stepped by hand so that times are exact. The helpers
// reach into an open panel by the path of a child, and press its buttons. They check little: the
// panel must be loaded, and only Child accepts an unknown path, for which it returns null.
// Answers, notes and calls are mostly gathered in one string or list per test, which shows their
// order and also any call too many.
class PanelParts : public PanelWorld {
protected:
    // Invokes the button's handlers directly, without a touch or a frame, so it also works where
    // the button couldn't be hit. The object must have a Button.
    static void Click(const engine::Ref<engine::SceneObject>& object) {
        object->GetComponent<engine::Button>()->onClick->Invoke();
    }
    engine::SceneObject* Child(const std::string& panel, const std::string& path) {
        engine::Transform* child = panels->GetPanel(panel)->GetTransform().FindChild(path);
        return child ? &child->Owner() : nullptr;
    }
    // The path must exist and lead to an object with a Text; neither is checked.
    std::string TextOf(const std::string& panel, const std::string& path) {
        return Child(panel, path)->GetComponent<engine::Text>()->GetText();
    }
};

// A sprite is asked for as "atlas:name". The atlas Plain has no AtlasHolder and Late has an empty
// one, so no request here gives a sprite; the log tells how far each one got.
TEST_F(PanelParts, SpritesAreFoundByAtlasAndName) {
    const std::string late = "UI/Atlas/Late.template", emptyAtlas = R"({"components": [{"class": "AtlasHolder"}]})";
    Begin("", {{"UI/Atlas/Plain.template", "{}"}, {late, emptyAtlas}});
    auto& sprites = AtlasSpriteManager::Instance();
    engine::SceneObject* object = runtime.Create();
    auto* holder = object->AddComponent<AtlasHolder>();
    for (const char* name : {"hat.v2.png", "hat.v2.tga", "coat"}) {
        holder->Sprites.push_back(engine::New<engine::Sprite>());
        holder->Sprites.back()->SetName(name);
    }
    holder->Sprites.push_back(nullptr);
    auto byName = holder->GetSprites();
    // The key is the name without its last extension: both hats become "hat.v2" and the first one
    // keeps the place. With "coat" that makes two entries, and the null sprite is skipped.
    EXPECT_EQ(byName.size(), 2u);
    EXPECT_EQ(byName["hat.v2"], holder->Sprites[0]);

    log.Take();
    // There is no colon and so no sprite name, which has a message of its own.
    EXPECT_FALSE(sprites.GetSprite("Plain"));
    EXPECT_FALSE(sprites.GetSprite("Plain:hat"));
    EXPECT_FALSE(sprites.GetSprite("../../Secret:hat"));
    // A language is named here, and the message then speaks of the missing resource for that
    // language.
    EXPECT_FALSE(sprites.GetSprite("Plain:hat", true, "English"));
    auto lines = log.Take();
    EXPECT_THAT(lines, Contains(HasSubstr("1.Can not found sprite in path(Plain).")));
    EXPECT_THAT(lines, Contains(HasSubstr("The prefab has not component of 'AtlasHolder'. path:Plain")).Times(1));
    EXPECT_THAT(lines, Contains(HasSubstr("未找到多语言资源 prefab：English  name:hat")));
    EXPECT_THAT(lines, testing::Not(Contains(HasSubstr("Secret"))));
    // An unknown atlas is looked for only once, however often a text with its sprite is drawn.
    sprites.GetSprite("Nowhere:hat");
    // The message spells the name in lower case.
    EXPECT_THAT(log.Take(), Contains(HasSubstr("nowhere")));
    sprites.GetSprite("Nowhere:hat");
    EXPECT_THAT(log.Take(), testing::IsEmpty());

    // An atlas that arrives after the first request is found by the next one.
    engine::files::Delete(BundleFilePath(BundleOf(late)));
    sprites.GetSprite("Late:hat");
    // The atlas is empty, so even a successful load finds no hat. This message comes only once the
    // atlas was read, which makes it the sign that the second request did load it.
    const auto hasReadAtlas = Contains(HasSubstr("2.Can not found sprite(hat) in atlas(Late)."));
    EXPECT_THAT(log.Take(), testing::Not(hasReadAtlas));
    Write(BundleFilePath(BundleOf(late)), {{late, emptyAtlas}});
    sprites.GetSprite("Late:hat");
    EXPECT_THAT(log.Take(), hasReadAtlas);
}

// The curve of Pop goes from scale 0.5 at 0 seconds to 1 at 0.25 seconds, a slope of 0.5 / 0.25 =
// 2 at both ends. GetAnimationCfg gives its template for type 1 and an empty path for other types.
// AniCallFun notes its call before it fails, so the note proves the call and the failure must not
// stop the dialog.
TEST_F(PanelParts, DialogsPopIn) {
    Begin(
        "panel 'UIMain' {} panel 'Ask' {type = 2, AnimationType = 1, prefabPath = 'UI/Prefabs/Ask', cache = true} "
        "function GetAnimationCfg(type) return type == 1 and 'UI/Prefabs/Pop' or '' end",
        {{"Lua/Ask.lua", "function AniCallFun() table.insert(heard, 'there') error 'late' end"},
         Panel("Ask", "Lua/Ask.lua"),
         {"UI/Prefabs/Pop.template",
          R"({"components": [{"class": "UIAnimationPopup", "ScaleAnimation": [[0, 0.5, 2], [0.25, 1, 2]]}]})"}});
    panels->Init();
    EXPECT_TRUE(panels->ShowDialog("Ask", true, 0)->IsShown()) << "whatever its script does";
    EXPECT_THAT(Heard(), ElementsAre("there")) << "animations are off";
    panels->DestroyDialog("Ask");
    // Lets the destroyed dialog go before the next one is made.
    Step(0);

    // Turns animations on; until here AniCallFun was called as soon as the dialog was shown.
    ClientSetting::Instance().ReloadBackParam("PlayUIAnima=1");
    PanelBase* ask = panels->ShowDialog("Ask", true, 0);
    auto* scaler = ask->GetComponent<engine::CanvasScaler>();
    // A canvas is scaled through its reference resolution: 1280 / 0.5 = 2560 at the start, and
    // 1280 / 1 at the end. No frame has run yet, so the small size is set within ShowDialog.
    EXPECT_NEAR(scaler->ReferenceResolution().x, 2560, 1);
    // 0.2 seconds are less than the curve's 0.25, so the callback must wait; the next step reaches
    // 0.3.
    Step(0.2);
    EXPECT_THAT(Heard(), IsEmpty());
    Step(0.1);
    EXPECT_THAT(Heard(), ElementsAre("there"));
    EXPECT_NEAR(scaler->ReferenceResolution().x, 1280, 1);
    // The dialog is switched off here but not destroyed: `scaler` still belongs to it and is read
    // again below.
    panels->Release(false);
    panels->ShowDialog("Ask", true, 0);
    EXPECT_NEAR(scaler->ReferenceResolution().x, 2560, 1) << "also one that was switched off is never seen whole first";

    // A second animation drops the callback of the first one. A type without an animation calls back at once.
    std::string calls;
    engine::SceneObject* box = runtime.Create("box", engine::TypeOf<engine::RectTransform>());
    // An object without a canvas is animated through its child Frame; the box itself keeps its
    // scale of 1.
    engine::SceneObject* frame = runtime.Create("Frame", engine::TypeOf<engine::RectTransform>());
    frame->GetTransform().SetParent(&box->GetTransform());
    auto& animations = UIAnimationMgr::Instance();
    animations.PlayAni(
        box, [&] { calls += "a"; }, 1, 0, 0);
    animations.PlayAni(
        box, [&] { calls += "b"; }, 1, 0, 0);
    EXPECT_NEAR(frame->GetTransform().LocalScale().x, 0.5, 0.01);
    EXPECT_EQ(box->GetTransform().LocalScale().x, 1);
    // Type 99 has no template, so "c" comes at once, and the animation that is running for "b"
    // goes on.
    animations.PlayAni(
        box, [&] { calls += "c"; }, 99, 0, 0);
    // The four frames make 0.4 seconds, enough for the 0.25 of the curve. "a" is missing from the
    // result because the second PlayAni replaced it.
    for (int i = 0; i < 4; ++i) Step(0.1);
    EXPECT_EQ(calls, "cb");
}

// Holder is filled from another template when it is cloned, and Back picks one of its backgrounds
// each time it is switched on.
TEST_F(PanelParts, TemplatesFillPlaceholdersAndBackgrounds) {
    Begin("", {{"UI/Prefabs/Red.template", R"({"rect": {}})"},
               {"UI/Prefabs/Blue.template", R"({"rect": {}})"},
               {"UI/Prefabs/Holder.template", R"({"rect": {}, "components": [
                   {"class": "ObjectInstance", "m_Path": "UI/Prefabs/Red", "m_Position": [3, 4, 0], "m_Scale": [2, 2, 2], "m_ClearChild": true}],
                   "children": [{"name": "old"}]})"},
               {"UI/Prefabs/Back.template", R"({"rect": {}, "active": false, "components": [
                   {"class": "RandBGImpl", "strRandBgResources": ["UI/Prefabs/Red", "", "UI/Prefabs/None", "UI/Prefabs/Blue"]}]})"}});
    auto loader = CoreEntry::gResLoader();
    engine::SceneObject* holder = loader->ClonePre("UI/Prefabs/Holder");
    // m_ClearChild removes "old" within the cloning, so the one child left is the new instance.
    ASSERT_EQ(holder->Children().size(), 1);
    auto* instance = holder->GetComponent<ObjectInstance>()->Instance();
    EXPECT_EQ(engine::RectTransform::GetOrConvert(*instance).AnchoredPosition(), (engine::Vec2{3, 4}));
    EXPECT_EQ(instance->GetTransform().LocalScale().x, 2);

    engine::SceneObject* back = loader->ClonePre("UI/Prefabs/Back");
    std::set<std::string> shownCombinations;
    // With an even choice among the four entries, 100 rounds miss a given one with a chance of
    // 0.75^100, about 3 in 10^13, so the count below doesn't depend on luck.
    for (int i = 0; i < 100; ++i) {
        // The choice is made on switching on, so the object has to be off first.
        back->SetActive(false);
        back->SetActive(true);
        std::string shown;
        // Joins the names of all children that are on. If an earlier background stayed on beside
        // the new one, the joined name would be a further combination and the count would exceed
        // 3.
        for (auto* child : back->Children()) {
            if (child->ActiveSelf()) shown += child->Name();
        }
        shownCombinations.insert(shown);
    }
    EXPECT_EQ(shownCombinations.size(), 3) << "each of the two, and none where there is no template";
}

// Both dialogs use the same children but different components. TipsDialog shows either Ok and
// Cancel or Single alone, and a click gives the answer and closes it.
TEST_F(PanelParts, DialogsReportAnswersAndCountDown) {
    // The list of children stays open here; the loop adds the buttons and makeDialog closes it.
    std::string buttons = R"(, "children": [{"name": "Note", "rect": {}, "components": [{"class": "Text"}]})";
    for (const char* name : {"Ok", "Cancel", "Single"})
        buttons += R"(, {"name": ")" + std::string(name) +
                   R"(", "rect": {}, "components": [{"class": "Image"}, {"class": "Button"}, {"class": "Text"}]})";
    auto makeDialog = [&](const std::string& name, const std::string& component) {
        Text panel = Panel(name, "", buttons + "]");
        // Puts the dialog's own component in place of PanelBase. The searched text must match what
        // Panel writes for an empty script to the letter; otherwise nothing is replaced and the
        // dialog's component is missing.
        panel.text = engine::ReplaceAll(panel.text, R"({"class": "PanelBase", "LuaPath": ""})", component);
        return panel;
    };
    Begin(
        "panel 'UIMain' {} panel 'TipsDialog' {type = 2, prefabPath = 'UI/Prefabs/Tips'} "
        "panel 'TipAutoClose' {type = 2, prefabPath = 'UI/Prefabs/Count'}",
        {makeDialog("Tips", R"({"class": "TipsDialog", "mContextText": "Note", "mOKButton": "Ok", "mOKText": "Ok",
                              "mCancelButton": "Cancel", "mCancelText": "Cancel", "mMidleButton": "Single",
                              "mMidleText": "Single"})"),
         makeDialog("Count", R"({"class": "TipAutoClose", "Note": "Note"})")});
    panels->Init();
    std::string answers;
    TipsDialog::SetTipsDialog(
        "sure?", "yes", "no", [&] { answers += "y"; }, [&] { answers += "n"; });
    Step(0);
    EXPECT_EQ(TextOf("TipsDialog", "Note") + TextOf("TipsDialog", "Ok") + TextOf("TipsDialog", "Cancel"), "sure?yesno");
    EXPECT_FALSE(Child("TipsDialog", "Single")->ActiveSelf());
    Click(Child("TipsDialog", "Cancel"));
    EXPECT_EQ(answers, "n");
    EXPECT_FALSE(panels->IsShow("TipsDialog"));
    // Opens the dialog again with one button, so Ok, which was visible before, has to be hidden
    // now.
    TipsDialog::SetSimpleTipsDialog("well", [&] { answers += "w"; });
    EXPECT_FALSE(Child("TipsDialog", "Ok")->ActiveSelf());
    Click(Child("TipsDialog", "Single"));
    EXPECT_EQ(answers, "nw");

    std::vector<std::string> notes;
    // The callback returns the seconds as a string. `auto` makes that a copy, so it stays valid
    // when the vector grows.
    auto note = [&](int32_t seconds) { return notes.emplace_back(std::to_string(seconds)); };
    TipAutoClose::Show(3, "", note);
    // 15 steps make 1.5 of the 3 seconds. The next 14 lead to 2.9, when the dialog is still open,
    // and 3 more to 3.2, when it is closed. No check falls on 3.0 itself, where rounding in the
    // sums could decide.
    for (int i = 0; i < 15; ++i) Step(0.1);
    EXPECT_EQ(PlayerData::Instance().ReviceHideLessTime, 1);
    for (int i = 0; i < 14; ++i) Step(0.1);
    EXPECT_TRUE(panels->IsShow("TipAutoClose"));
    for (int i = 0; i < 3; ++i) Step(0.1);
    EXPECT_FALSE(panels->IsShow("TipAutoClose"));
    EXPECT_THAT(notes, ElementsAre("3", "2", "1", "0"));
    EXPECT_EQ(PlayerData::Instance().ReviceHideLessTime, 0);
    // A negative time opens nothing.
    TipAutoClose::Show(-1, "", note);
    EXPECT_FALSE(panels->IsShow("TipAutoClose"));
    // A curve on which nothing was set reports a time of 1.
    EXPECT_EQ(TipCurve().GetAnimationTime(), 1);

    // The countdown closes when the player is alive again.
    CoreEntry::gSceneObjMgr();
    auto* player = runtime.Create("player")->AddComponent<PlayerObj>();
    player->Init(0, 0, 0, {}, true);
    CoreEntry::gActorMgr()->AddActorObj(player);
    TipAutoClose::Show(3, "", note);
    Step(0.1);
    auto revive = engine::New<MsgData_sRevive>();
    // The message has to name the player that was added above. Only 0.1 of the 3 seconds have
    // passed, so it is the message and not the countdown that closes the dialog.
    revive->RoleID = player->ServerID;
    CoreEntry::gEventMgr()->TriggerEvent(GE_SC_REVIVE, EventParameter::Get(engine::Ptr<MsgData>(revive)));
    EXPECT_FALSE(panels->IsShow("TipAutoClose"));
}

// One box serves both questions, and only the latest one counts. Both handlers write to the same
// list, so an answer to the replaced question would show up beside the right one.
TEST_F(PanelParts, TeleportWaitsForConfirmation) {
    Begin("", {{"UI/Prefabs/Common/UISwitchScene.template",
                R"({"rect": {}, "children": [{"name": "Frame", "rect": {}, "children": [
                    {"name": "Ok", "rect": {}, "components": [{"class": "Button"}]},
                    {"name": "Cancel", "rect": {}, "components": [{"class": "Button"}]}]}]})"}});
    auto& question = UISwitchScene::Instance();
    std::vector<int64_t> confirmedIds;
    question.Alarm.push_back([&](int64_t id) { confirmedIds.push_back(id); });
    question.TeleportRequest.push_back([&](int32_t, int32_t map, int32_t, int32_t) { confirmedIds.push_back(map); });
    question.InitUITip(1, 7, 0, 0, 0, 0);
    // Replaces the question with id 7 before it was answered; Ok then reports only the map 1002.
    question.InitUITip(0, 0, 1, 1002, 3, 4);
    engine::SceneObject* box = runtime.Find("UISwitchScene(Clone)");
    ASSERT_NE(box, nullptr);
    Click(&box->GetTransform().FindChild("Frame/Ok")->Owner());
    EXPECT_THAT(confirmedIds, ElementsAre(1002));
    EXPECT_FALSE(box->ActiveSelf());
    question.InitUITip(1, 7, 0, 0, 0, 0);
    EXPECT_TRUE(box->ActiveSelf());
    Click(&box->GetTransform().FindChild("Frame/Cancel")->Owner());
    // After Cancel nothing is left to confirm, so even a direct call adds no id.
    question.OnClickOK();
    EXPECT_THAT(confirmedIds, ElementsAre(1002));
}

// Part is a child of Box, 20 wide and 30 to the right of its middle, so it covers 20 to 40. Only
// Box has a listener, and what happens on Part reaches it, too.
TEST_F(PanelParts, ListenerReportsClicksAndDrags) {
    Begin("panel 'UIMain' {prefabPath = 'UI/Prefabs/Box'}",
          {Panel("Box", "", R"(, "children": [{"name": "Box", "rect": {}, "components": [{"class": "Image"}],
              "children": [{"name": "Part", "rect": {"anchoredPosition": [30, 0], "sizeDelta": [20, 20]},
                            "components": [{"class": "Image"}]}]}])")});
    panels->Init();
    engine::SceneObject* box = Child("UIMain", "Box");
    auto* listener = UIEventListener::Get(box);
    // An object has one listener: a second Get returns it rather than adding another, so whoever
    // sets a handler replaces the one before.
    EXPECT_EQ(UIEventListener::Get(box), listener);
    std::vector<std::string> calls;
    auto note = [&](const char* callName) {
        // The handlers must get the object that has the listener, even if its child was touched;
        // "another" would give that away.
        return [&calls, callName, box](engine::SceneObject* go) { calls.push_back(go == box ? callName : "another"); };
    };
    listener->onPointerDown = note("down");
    listener->onPointerClickSelf = note("self");
    listener->onPointerClick = note("click");
    listener->onDragBegin = note("begin");
    listener->onDragOut = note("end");
    listener->onDrag = [&](engine::SceneObject*, engine::PointerEvent* data) {
        calls.push_back(data->movement.x > 0 ? "right" : "left");
    };
    auto& input = engine::Shared<engine::Input>();
    const auto& device = engine::Shared<engine::Device>();
    using enum engine::TouchPhase;
    // `x` counts from the middle of the screen, where Box lies. Each touch gets a frame of its
    // own, so that its phase is handled before the next is reported.
    auto touch = [&](float x, engine::TouchPhase phase) {
        engine::Vec2 center{static_cast<float>(device.screenWidth) / 2, static_cast<float>(device.screenHeight) / 2};
        input.ReportTouch(0, phase, center + engine::Vec2{x, 0});
        Step(0.01);
    };
    touch(0, Began);
    touch(0, Ended);
    EXPECT_THAT(std::exchange(calls, {}), ElementsAre("down", "self", "click"));
    // Hits Part: Box still gets down and click, but not onPointerClickSelf, which is only for
    // touches on Box itself.
    touch(30, Began);
    touch(30, Ended);
    EXPECT_THAT(std::exchange(calls, {}), ElementsAre("down", "click"));
    touch(0, Began);
    // A move of 40 makes the touch a drag: begin comes before the first onDrag, and lifting the
    // finger ends it without a click.
    touch(40, Moved);
    touch(40, Ended);
    EXPECT_THAT(calls, ElementsAre("down", "begin", "right", "end"));
}

// The scene does the work of Init, which isn't called here. The first MainUIScene of the game
// opens LoginPanel and a second one UIMain; each must also turn on the camera that was switched
// off before.
TEST_F(PanelParts, ScenesOpenTheirFirstPanel) {
    Begin("panel 'UIMain' {} panel 'LoginPanel' {}");
    for (const char* panel : {"LoginPanel", "UIMain"}) {
        panels->SetUIVisible(false);  // by a script, on the way here
        runtime.Create()->AddComponent<MainUIScene>();
        // The new component gets its first frame here, and the panel has to be open after it.
        Step(0);
        EXPECT_EQ(panels->CurPanelName(), panel);
        EXPECT_TRUE(panels->uiCamera()->Enabled());
    }
}

}  // namespace
}  // namespace QEND
