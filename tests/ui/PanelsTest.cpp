// The calls that a panel's script gets, and how the game opens panels by their kind.
#include "PanelWorld.h"
#include "core/CommonTools.h"
#include "core/EventNames.h"
#include "data/PlayerData.h"
#include "engine/physics/Layers.h"
#include "engine/ui/PointerEvent.h"
#include "res/ResourceLoader.h"
#include "ui/GuideWidget.h"
#include "ui/LTableView.h"
#include "ui/ReuseTable.h"
#include "ui/TempListItemPool.h"
#include "ui/UITips.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using Panels = PanelWorld;

// Each test describes its panels as table rows and templates, starts a game with them through
// Begin, and opens and closes them by the calls of MainPanelMgr. Two records show what came of it:
// the `heard` table, which scripts fill, and the list of events, where + means opened and -
// closed. Reading either one empties it, so a bare Heard() or Events() marks where the next check
// starts. The script below sets one function per callback name; each turn of the loop has its own
// `name`, so each function notes the right call.
constexpr const char* script = R"(
    for _, name in ipairs {"Awake", "OnEnable", "OnShow", "OnHide", "OnRegisterEvent", "OnRemoveEvent", "AniCallFun", "OnDestroy"} do
        _ENV[name] = function() table.insert(heard, name) end
    end)";

// The lists pin down the order of the calls: a first show brings OnRegisterEvent twice, before
// OnEnable and after OnShow, while a hide brings a single OnRemoveEvent.
TEST_F(Panels, ScriptCallbacksFollowShowAndHide) {
    Begin(
        "panel 'UIMain' {} panel 'Bag' {type = 2, prefabPath = 'UI/Prefabs/Bag'} "
        "panel 'Silent' {type = 2, ignoreguide = true}",
        {{"Lua/Bag.lua", script}, Panel("Bag", "Lua/Bag.lua")});
    panels->Init();
    // Drops the +UIMain that Init raised.
    Events();
    PanelBase* bag = panels->ShowDialog("Bag", true, 0);
    EXPECT_THAT(Heard(), ElementsAre("Awake", "OnRegisterEvent", "OnEnable", "OnShow", "OnRegisterEvent"));
    // The panel is open already, so this adds neither an event nor a script call. Heard() was
    // emptied just before, so the list after Close would reveal a second OnShow. In the same way
    // Hide adds nothing after Close.
    bag->Show();
    EXPECT_THAT(Events(), ElementsAre("+Bag"));
    bag->Close();
    bag->Hide();
    EXPECT_THAT(Heard(), ElementsAre("OnHide", "OnRemoveEvent"));
    EXPECT_THAT(Events(), ElementsAre("-Bag"));

    // The row of Silent sets ignoreguide: neither its opening nor its closing raises an event.
    panels->ShowDialog("Silent", true, 0);
    panels->HideDialog("Silent", true);
    EXPECT_THAT(Events(), IsEmpty());

    // A panel that is destroyed while it is shown closes first.
    panels->ShowDialog("Bag", true, 0);
    Heard();
    panels->DestroyPanel("Bag");
    // Makes a second object while the destroyed one still waits for its end.
    panels->ShowDialog("Bag", true, 0);
    EXPECT_THAT(Events(), ElementsAre("+Bag", "-Bag", "+Bag"));
    panels->DestroyPanel("Bag");
    // Destruction is put off until a frame runs. This call discards what showing and closing
    // noted, and Step(0) then brings one OnDestroy from each of the two objects.
    Heard();
    Step(0);
    EXPECT_THAT(Heard(), ElementsAre("OnDestroy", "OnDestroy"));
    EXPECT_THAT(Events(), ElementsAre("-Bag"));
}

// OnHide is the same failing function as OnShow, so one show and one hide must log the error
// exactly twice. OnRemoveEvent is still called after the failed OnHide, and the caller's callback
// still runs.
TEST_F(Panels, FailingScriptLetsPanelOpenAndClose) {
    Begin("panel 'UIMain' {} panel 'Bag' {prefabPath = 'UI/Prefabs/Bag'}",
          {{"Lua/Bag.lua",
            "function OnShow() error('no bag') end OnHide = OnShow function OnRemoveEvent() "
            "table.insert(heard, 'removed') end"},
           Panel("Bag", "Lua/Bag.lua")});
    panels->Init();
    bool finished = false;
    panels->ShowPanel("Bag", true, [&] { finished = true; });
    EXPECT_TRUE(finished);
    panels->HidePanel("Bag");
    EXPECT_THAT(Heard(), ElementsAre("removed"));
    // Events were not emptied after Init, so UIMain is in the list too: showing a panel of type 1
    // closes the one before it, and its - comes ahead of the new +.
    EXPECT_THAT(Events(), ElementsAre("+UIMain", "-UIMain", "+Bag", "-Bag"));
    EXPECT_THAT(log.Take(), testing::Contains(testing::HasSubstr("no bag")).Times(2));
}

// The panel closes in the middle of being shown. Its listeners then get a - without a + before it,
// so they must not count on pairs.
TEST_F(Panels, SelfClosingPanelRaisesNoOpenEvent) {
    Begin("panel 'UIMain' {} panel 'Bag' {type = 2, prefabPath = 'UI/Prefabs/Bag'}",
          {{"Lua/Bag.lua", std::string(script) + " function OnShow() self:Close() end OnEnable = nil"},
           Panel("Bag", "Lua/Bag.lua")});
    panels->Init();
    Events();
    panels->ShowDialog("Bag", true, 0);
    // The script sets OnEnable to nil, and a missing callback is skipped. No OnRegisterEvent is
    // heard either, neither the one that otherwise comes before OnEnable nor the one after OnShow.
    EXPECT_THAT(Heard(), ElementsAre("Awake", "OnHide", "OnRemoveEvent"));
    EXPECT_THAT(Events(), ElementsAre("-Bag"));
}

// Whether a part is visible is read from its layer. The template names the layer UI only at its
// root, so most checks look at the child Part: the layer has to reach the whole tree that was
// created.
TEST_F(Panels, CreatedPartsShareTheirPanelsVisibility) {
    Begin("panel 'UIMain' {} panel 'Bag' {prefabPath = 'UI/Prefabs/Bag'}",
          {{"UI/Prefabs/Piece.template", R"({"rect": {}, "layer": "UI", "children": [{"name": "Part", "rect": {}}]})"},
           Panel("Bag", "", R"(, "children": [{"name": "Made", "rect": {}, "components": [
                     {"class": "ObjectInstance", "m_Path": "UI/Prefabs/Piece"}]}])")});
    panels->Init();
    panels->ShowPanel("Bag", true, nullptr);
    PanelBase* bag = panels->GetPanel("Bag");
    engine::SceneObject* addedPart = CommonTools::AddSubChild(&bag->Owner(), "UI/Prefabs/Piece");
    auto isSeen = [](engine::SceneObject& part) { return part.Layer() == engine::LayerNumber("UI"); };
    // Made holds the ObjectInstance; its first child is the created Piece, and the child of that
    // is Part.
    EXPECT_TRUE(isSeen(bag->GetTransform().FindChild("Made")->Child(0)->Child(0)->Owner()));
    EXPECT_TRUE(isSeen(addedPart->GetTransform().Child(0)->Owner()));
    panels->HidePanel("Bag");
    // The template's root is on the layer UI itself, so it must be moved off that layer when it is
    // added to a hidden panel.
    EXPECT_FALSE(isSeen(*CommonTools::AddSubChild(&bag->Owner(), "UI/Prefabs/Piece")));

    // The cells of a panel's lists are shown and hidden with it, too.
    engine::SceneObject* piece = CoreEntry::gResLoader()->LoadResource("UI/Prefabs/Piece")->Root();
    auto addChild = [&](engine::SceneObject& parent, const char* name) {
        auto& rectangle = engine::RectTransform::GetOrConvert(*runtime.Create(name));
        rectangle.SetParent(&parent.GetTransform(), false);
        return &rectangle.Owner();
    };
    // The panel is hidden from above in the first round and shown again for the second, so each
    // kind of list makes its cells in both states.
    for (bool shown : {false, true}) {
        if (shown) panels->ShowPanel("Bag", true, nullptr);
        engine::SceneObject* view = addChild(bag->Owner(), "list");
        engine::SceneObject* content = addChild(*view, "container");
        // Gives the list built by hand the state of its panel, which the cells made below must
        // take over. The container is attached before this call so that it belongs to the tree by
        // then.
        CommonTools::SetlayerUI(view->GetTransform(), shown);
        auto& grid = *view->AddComponent<Lui::LGridView>();
        grid.cell_tpl = piece;
        grid.cols = grid.cellsCount = 1;
        grid.cellsSize = {10, 10};
        grid.reloadData(true);
        EXPECT_EQ(isSeen(grid.cellAtIndex(0)->Node()->GetTransform().Child(0)->Owner()), shown);
        // The container is off while the table gets its view and its item, so the table becomes
        // active only with both in place.
        content->SetActive(false);
        auto& table = *content->AddComponent<ReuseTable>();
        table.m_ScrollView = view->AddComponent<engine::ScrollView>();
        table.m_ItemPrefab = piece;
        content->SetActive(true);
        table.SetCount(1);
        EXPECT_EQ(isSeen(table.GetItem(0)->Owner()), shown);
        EXPECT_EQ(isSeen(TempListItemPool<engine::RectTransform>().ReuseOrMakeItem(*content, *piece)->Owner()), shown);
    }
}

// The table holds two mistakes: a text where a number belongs, and an entry that is no row at all.
// Neither stops the other rows from being read, and the bad row keeps its good column,
// subTypeLayer.
TEST_F(Panels, WrongTableValueSkipsOnlyItsColumn) {
    Begin(
        "panel 'UIMain' {} panel 'Bad' {enumLayerType = 'front', subTypeLayer = 3} panel 'Bag' {} t_MainPanelUI.x = 1");
    panels->Init();
    EXPECT_EQ(panels->CurPanelName(), "UIMain");
    EXPECT_TRUE(panels->HasPanel("Bag"));
    EXPECT_EQ(panels->GetPanelConfig("Bad")->subTypeLayer, 3);
    // The message gives table, row and column; Bad is the second row that was inserted.
    EXPECT_THAT(log.Take(), testing::Contains(testing::HasSubstr("t_MainPanelUI, 2, enumLayerType")));
}

// Init is run twice in one game, first with a requested panel and no role set by the test, then
// with a role. Preloading happens only in the second run.
TEST_F(Panels, InitOpensRequestedPanelOrMainPanel) {
    Begin(
        "panel 'UIMain' {} panel 'LoginPanel' {} panel 'Ahead' {preload = true} panel 'xy' {} "
        "panel 'UIMain' {enumLayerType = 3}");
    // The request is made before Init, which then prefers it to UIMain.
    MainPanelMgr::gotoPanel("LoginPanel");
    panels->Init();
    EXPECT_EQ(panels->CurPanelName(), "LoginPanel");
    EXPECT_FALSE(panels->isLoadedPanel("Ahead"));
    EXPECT_FALSE(panels->HasPanel("xy"));
    // Of two rows with the same name the first one counts: it leaves enumLayerType out, which
    // reads as 0, and the 3 of the later row is ignored.
    EXPECT_EQ(panels->GetPanelConfig("UIMain")->enumLayerType, 0);

    PlayerData::Instance().RoleID = 7;
    panels->Init();
    EXPECT_EQ(panels->CurPanelName(), "UIMain");
    ASSERT_TRUE(panels->isLoadedPanel("Ahead"));
    // Preloaded means that the object exists but is switched off.
    EXPECT_FALSE(panels->GetLoadedPanel("Ahead")->Owner().ActiveSelf());
}

// Without the table Init logs a message and returns with no current panel, whose name is then
// empty.
TEST_F(Panels, MissingPanelTableOpensNothing) {
    Begin("t_MainPanelUI = nil");
    panels->Init();
    EXPECT_THAT(log.Take(), testing::Contains(testing::HasSubstr("请检查 MainPanelUIConfig ")));
    EXPECT_EQ(panels->CurPanelName(), "");
}

// Open chooses by the row's type: 1, the default, is shown as a panel and 2 as a dialog, while 3
// gives null, as does a name without a row.
TEST_F(Panels, OpenByKind) {
    Begin(
        "panel 'UIMain' {ignoreguide = true} panel 'Map' {fullview = true, enumLayerType = 1} panel 'Ask' {type = 2} "
        "panel 'Other' {type = 3} panel 'CommonTopBar' {type = 2, ignoreguide = true, subTypeLayer = 1} "
        "panel 'Missing' {type = 2, prefabPath = 'UI/Prefabs/None'}");
    panels->Init();
    // UIMain is open but has ignoreguide, and GetTopUI(false) passes it over, as it does
    // CommonTopBar further down.
    EXPECT_EQ(panels->GetTopUI(false), nullptr);
    PanelBase* map = panels->Open("Map");
    // A template that can't be loaded gives null and leaves the open Map as it is.
    EXPECT_EQ(panels->Open("Missing"), nullptr);
    EXPECT_TRUE(panels->IsHaveFullView());
    PanelBase* ask = panels->Open("Ask");  // closes the panel behind it
    EXPECT_FALSE(map->IsShown());
    EXPECT_FALSE(panels->IsHaveFullView());
    // A dialog doesn't become the current panel: Map keeps that place even while it is closed.
    EXPECT_EQ(panels->CurPanelName(), "Map");
    EXPECT_EQ(panels->Open("Other"), nullptr);
    EXPECT_EQ(panels->Open("Nobody"), nullptr);

    PanelBase* bar = panels->ShowDialog("CommonTopBar", true, 0);
    EXPECT_EQ(panels->GetTopUI(false), ask);
    EXPECT_EQ(panels->GetTopUI(true), bar);
    panels->Close("Ask");
    EXPECT_FALSE(ask->IsShown());

    std::vector<std::string> opened;
    // Nobody has no row, so its callback isn't expected; the wait ends with the other two.
    for (const char* name : {"Map", "Ask", "Nobody"})
        panels->OpenAsyn(name, [&](PanelBase* panel) { opened.push_back(panel->PanelName()); });
    StepUntil([&] { return opened.size() == 2; });
    EXPECT_THAT(opened, ElementsAre("Map", "Ask"));

    // A panel that is closed while it loads stays closed until it is opened again.
    panels->Release(true);
    // Without the cached templates Ask has to load again, which gives Close a load to interrupt.
    CoreEntry::gResLoader()->ClearPrefabs();
    loads->Clear();
    panels->OpenAsyn("Ask", [&](PanelBase*) { opened.push_back("closed"); });
    panels->Close("Ask");
    // No callback will come that could be waited for, so this runs until the loads are over and
    // then checks that nothing was added.
    Settle();
    EXPECT_THAT(opened, testing::SizeIs(2));
    panels->OpenAsyn("Ask", [&](PanelBase*) { opened.push_back("again"); });
    StepUntil([&] { return opened.size() > 2; });
    EXPECT_EQ(opened.back(), "again");
}

// Two widgets answer to "Bag": Off by its Name field, and the other by the name of its object, as
// it has no Name. Only the active one is found, though Off comes first, and Off can't be found by
// its object's name.
TEST_F(Panels, GuideWidgetsReportClicksAndVisibility) {
    Begin("panel 'UIMain' {prefabPath = 'UI/Prefabs/Marked'}", {Panel("Marked", "", R"(, "children": [
               {"name": "Off", "rect": {}, "active": false, "components": [{"class": "GuideWidget", "Name": "Bag"}]},
               {"name": "Bag", "rect": {"anchoredPosition": [3, 4]}, "components": [{"class": "GuideWidget"}]}])")});
    std::vector<std::string> guideEvents;
    EventMgr::EventFunctionLua listener = [&](int32_t event, EventParameter* parameter) {
        guideEvents.push_back(
            engine::Format("{0} {1} {2}", event, parameter->stringParameter, parameter->intParameter));
    };
    // Both kinds of event go into one list, so their order is checked as well. Listening starts
    // before Init to catch the first showing.
    for (int32_t event : {GE_UI_GUIDE_CLICK, GE_UI_GUIDE_ENABLE_CHANGE})
        CoreEntry::gEventMgr()->AddListener(event, listener, false);
    panels->Init();
    GuideWidget* mark = panels->getCurPanelObj()->GetGuideWidget("Bag");
    ASSERT_NE(mark, nullptr);
    EXPECT_EQ(mark->Owner().Name(), "Bag");
    EXPECT_EQ(panels->getCurPanelObj()->GetGuideWidget("Off"), nullptr);
    EXPECT_NEAR(mark->GetPosition().y, 4, 0.01);
    Step(0.01);
    mark->OnButtonClick();
    mark->Owner().SetActive(false);
    Step(0.01);
    // Each entry is event, "panel,widget" and number: 507 reports visibility with 1 or 0, and 506
    // the click.
    EXPECT_THAT(guideEvents, ElementsAre("507 UIMain,Bag 1", "506 UIMain,Bag 0", "507 UIMain,Bag 0"));
}

// The game's calls end in functions of the script table Common. ShowNotice is left out of it on
// purpose of the check: the call then does nothing.
TEST_F(Panels, TipsAreShownByScripts) {
    Begin(R"(Common = {
        ShowTips = function(text) table.insert(heard, text) end,
        ShowTipDlg = function(title, text, ok, cancel, okText, cancelText)
            table.insert(heard, table.concat({title, text, okText, cancelText}, " "))
            ok()
            cancel()
        end,
        ShowSliderProgress = function() error("no bar") end})");
    UITips::ShowTips("hello");
    UITips::ShowNotice("nobody is there to show it");
    std::string answers;
    // Here each button's text stands next to its callback, whereas the script gets both callbacks
    // first and then both texts. The script's answers arrive before the call returns.
    UITips::ShowTipsDialog(
        "T", "D", "O", [&] { answers += "yes"; }, "N", [&] { answers += "no"; });
    EXPECT_THAT(Heard(), ElementsAre("hello", "T D O N"));
    EXPECT_EQ(answers, "yesno");
    // A call doesn't throw if the scripts can't show something: its caller may have more to do.
    EXPECT_NO_THROW(UITips::ShowSliderProgress("Herb", 1000, nullptr));
}

}  // namespace
}  // namespace QEND
