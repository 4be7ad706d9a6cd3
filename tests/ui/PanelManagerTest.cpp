// The order in which panels are shown, and the ones that stay loaded.
#include "PanelWorld.h"
#include "core/TimeMgr.h"
#include "engine/device/Device.h"
#include "engine/physics/Layers.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Raycaster.h"
#include "engine/ui/Ui.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Drives the panel manager with small tables of panels written as Lua text, where type 2 stands
// for a dialog. A test calls Begin with its table and then Init, before it shows anything. It then
// compares what the manager reports with the events, the log and the scene objects. Events, the
// log and Heard hand over what has gathered since they were last read, so tests read them once
// before a step to drop what came earlier.
class PanelManagerTest : public PanelWorld {
protected:
    std::vector<std::string> Stack() const { return panels->PanelNameStack(); }
    void Show(const std::string& name) { panels->ShowPanel(name, true, nullptr); }
};

TEST_F(PanelManagerTest, ShownPanelReplacesCurrentPanel) {
    Begin("panel 'UIMain' {} panel 'Bag' {} panel 'Ghost' {prefabPath = 'None'} panel 'Ask' {type = 2}");
    panels->Init();
    EXPECT_TRUE(panels->IsShow("UIMain"));
    ASSERT_TRUE(panels->uiCamera());
    panels->ShowDialog("Ask", true, 0);
    Events();

    int finished = 0;
    // Showing a full panel has to bring the game back to normal speed, whatever the last one left
    // behind.
    CoreEntry::gTimeMgr()->SetTimeScale(0.5f);
    panels->ShowPanel("Bag", true, [&] { ++finished; });
    // The dialog goes first, then the present panel, and the new one comes last.
    EXPECT_THAT(Events(), ElementsAre("-Ask", "-UIMain", "+Bag"));
    EXPECT_EQ(CoreEntry::gTimeMgr()->TimeScale(), 1);
    panels->ShowPanel("Bag", true, [&] { ++finished; });  // it is shown already
    // The second call finds the panel open and doesn't run its callback.
    EXPECT_EQ(finished, 1);
    EXPECT_THAT(Stack(), ElementsAre("UIMain", "Bag"));

    // A panel that can't be loaded leaves the present one open.
    log.Take();
    panels->ShowPanel("Ghost", true, [&] { ++finished; });
    panels->ShowPanel("Nobody", true, [&] { ++finished; });
    // The two failures differ: the table knows Ghost but there is nothing at its path, while
    // Nobody has no row at all. Neither runs the callback.
    EXPECT_THAT(log.Take(), testing::IsSupersetOf({testing::HasSubstr("没有找到 界面路径:None"),
                                                   testing::HasSubstr("has not pannel:Nobody")}));
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(panels->CurPanelName(), "Bag");
    EXPECT_TRUE(panels->IsShow("Bag"));

    // A panel that was closed can be opened again.
    panels->Close("Bag");
    // The name stays after the panel is closed. Whether it has to be opened again can therefore
    // not be decided by the name alone.
    EXPECT_EQ(panels->CurPanelName(), "Bag");
    panels->ShowPanel("Bag", true, [&] { ++finished; });
    EXPECT_TRUE(panels->IsShow("Bag"));
    EXPECT_EQ(finished, 2);
}

TEST_F(PanelManagerTest, ReturnOpensPreviousPanel) {
    Begin(
        "for _, name in ipairs {'UIMain', 'Bag', 'Shop', 'UIWaitDialog', 'PanelLoadingWindow'} do panel(name) {} end "
        "panel 'Ask' {type = 2}");
    struct Case {
        std::vector<std::string> shown;
        bool returns;
        std::string now;
        std::vector<std::string> stack;
    };
    // UIWaitDialog and PanelLoadingWindow are left out of the list of earlier panels, so the way
    // back from Shop skips them. When nothing earlier is left, the call returns false and the
    // panel stays open, but the list is empty afterwards.
    const Case cases[] = {
        {{"UIMain", "Bag", "Shop"}, true, "Bag", {"UIMain", "Bag"}},
        {{"UIMain", "Bag"}, true, "UIMain", {"UIMain"}},
        {{"Bag", "UIWaitDialog", "Shop"}, true, "Bag", {"Bag"}},
        {{"PanelLoadingWindow", "Shop"}, false, "Shop", {}},
        {{"Shop"}, false, "Shop", {}},
        {{}, false, "", {}},
    };
    panels->Init();
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testing::PrintToString(testCase.shown));
        // Clears panels and history, so that each case starts from nothing.
        panels->Release(true);
        for (const std::string& name : testCase.shown) Show(name);
        EXPECT_EQ(panels->ReturnPrePanel(true), testCase.returns);
        EXPECT_EQ(panels->CurPanelName(), testCase.now);
        EXPECT_EQ(panels->PanelNameStack(), testCase.stack);
        // In the last case the name is empty, and no panel may count as shown under it.
        EXPECT_EQ(panels->IsShow(testCase.now), !testCase.now.empty());
    }

    // A panel that is in the list of earlier panels already isn't added again, and leaves the dialogs open.
    panels->Release(true);
    for (const char* name : {"Bag", "Shop"}) Show(name);
    panels->ShowDialog("Ask", true, 0);
    Show("Bag");
    EXPECT_THAT(Stack(), ElementsAre("Bag", "Shop"));
    EXPECT_TRUE(panels->IsShow("Ask"));
    EXPECT_FALSE(panels->IsShow("Shop"));
}

TEST_F(PanelManagerTest, ChosenPanelWinsOverClosingScript) {
    Begin("panel 'UIMain' {} panel 'Shop' {} panel 'Film' {prefabPath = 'UI/Prefabs/Film'}",
          {{"Lua/Film.lua", "function OnHide() Native.QEND.MainPanelMgr.Instance:Open('UIMain') end"},
           Panel("Film", "Lua/Film.lua")});
    panels->Init();
    Show("Film");
    panels->Close("Film");
    // Nothing else was chosen, so the panel that the closing script opens is shown.
    EXPECT_TRUE(panels->IsShow("UIMain"));
    Show("Film");
    // Film's script asks for UIMain while Film makes way for Shop. The request comes in the middle
    // of showing Shop and must not win.
    Show("Shop");
    EXPECT_TRUE(panels->IsShow("Shop"));
    EXPECT_FALSE(panels->IsShow("UIMain"));
    EXPECT_EQ(panels->CurPanelName(), "Shop");
}

TEST_F(PanelManagerTest, DialogListFollowsShowAndHide) {
    Begin("panel 'UIMain' {} panel 'Ask' {type = 2} panel 'CommonTopBar' {type = 2}");
    panels->Init();
    EXPECT_FALSE(panels->HasDialog());
    panels->ShowDialog("CommonTopBar", true, 0);
    // CommonTopBar has type 2 as well but doesn't count as an open dialog, and HideAllDialog
    // leaves it alone.
    EXPECT_FALSE(panels->HasDialog());
    for (int i = 0; i < 2; ++i) panels->ShowDialog("Ask", true, 0);
    EXPECT_TRUE(panels->HasDialog());
    panels->HideDialog("Ask", true);
    EXPECT_FALSE(panels->HasDialog());
    // The first HideDialog hides the dialog but takes away only one of its two openings, so it
    // stays in the list until the second one.
    EXPECT_NE(panels->GetDialog("Ask"), nullptr);  // it was opened twice
    panels->HideDialog("Ask", true);
    EXPECT_EQ(panels->GetDialog("Ask"), nullptr);
    EXPECT_EQ(panels->ShowDialog("Nobody", true, 0), nullptr);

    // HideAllDialog hides a dialog without an event. ShowDialog brings it back.
    panels->ShowDialog("Ask", true, 0);
    Events();
    panels->HideAllDialog();
    EXPECT_THAT(Events(), IsEmpty());
    EXPECT_FALSE(panels->IsShow("Ask"));
    EXPECT_TRUE(panels->IsShow("CommonTopBar"));
    panels->ShowDialog("Ask", true, 0);
    EXPECT_TRUE(panels->IsShow("Ask"));
    panels->DestroyDialog("Ask");
    // Destroyed objects go away when a frame passes, even one that takes no time.
    Step(0);
    EXPECT_FALSE(panels->isLoadedPanel("Ask"));
}

TEST_F(PanelManagerTest, ReshownDialogRegistersItsEventsAgain) {
    // The part that both scripts share. They differ only in OnDisable, which decides whether
    // hiding without an event takes a panel's registrations away.
    const std::string notes = R"(
        function OnRegisterEvent() table.insert(heard, "hears") end
        function OnRemoveEvent() table.insert(heard, "deaf") end )";
    Begin("for _, name in ipairs {'Leaves', 'Stays'} do panel(name) {type = 2, prefabPath = 'UI/Prefabs/' .. name} end",
          {{"Lua/Leaves.lua", notes + "function OnDisable() end"},
           {"Lua/Stays.lua", notes},
           Panel("Leaves", "Lua/Leaves.lua"),
           Panel("Stays", "Lua/Stays.lua")});
    panels->Init();
    for (int time = 0; time < 2; ++time) {
        for (const char* name : {"Leaves", "Stays"}) panels->ShowDialog(name, true, 0);
        if (time == 0) panels->HideAllDialog();
    }
    // Two entries come from the first showing. Hiding and showing both again adds just one pair,
    // and a script without that pair must not register twice.
    EXPECT_THAT(Heard(), ElementsAre("hears", "hears", "deaf", "hears")) << "only one of them has been deaf";
    runtime.DestroyNow(&panels->GetPanel("Leaves")->Owner());
    // The old object was destroyed at once, so the name is free when the panel is added again, now
    // inside the other dialog. It is then hidden and shown along with that one.
    panels->AddPanel("Leaves", &panels->GetPanel("Stays")->Owner())->Show();
    Heard();
    panels->HideAllDialog();
    panels->ShowDialog("Stays", true, 0);
    EXPECT_THAT(Heard(), ElementsAre("deaf", "hears")) << "a part of another one";
}

TEST_F(PanelManagerTest, LastOpenedDialogIsOnTop) {
    // The prefab gets a small image as something to hit, as the test looks at what lies under the
    // middle of the screen. The dialog is the parent of the image.
    const std::string area = R"(, "children": [{"name": "Area", "rect": {"sizeDelta": [9, 9]},
        "components": [{"class": "Image"}]}])";
    Begin("for _, name in ipairs {'People', 'Chat'} do panel(name) {type = 2, prefabPath = 'UI/Prefabs/Wide'} end",
          {Panel("Wide", "", area)});
    panels->Init();
    auto top = [] {
        const auto& device = engine::Shared<engine::Device>();
        // The first hit is the topmost one. Asking the raycast checks what a touch would reach and
        // not only the sorting numbers.
        auto hits = engine::Shared<engine::Ui>().HitTest(
            {static_cast<float>(device.screenWidth) / 2, static_cast<float>(device.screenHeight) / 2});
        return hits.empty() ? std::string() : hits[0].object->Parent()->Name();
    };
    // From the third round on both dialogs are open already. Showing one again has to lift it
    // above the other.
    for (const char* name : {"People", "Chat", "People", "Chat"}) {
        PanelBase* dialog = panels->ShowDialog(name, true, 0);
        EXPECT_EQ(top(), name);
        EXPECT_EQ(panels->GetTopUI(false), dialog) << "what a key closes";
    }
}

TEST_F(PanelManagerTest, OldestHiddenPanelIsUnloadedBeyondLimit) {
    Begin("for i = 1, 11 do panel('Panel' .. i) {type = 2} end panel 'Kept' {type = 2, cache = true}");
    panels->Init();
    panels->ShowDialog("Kept", true, 0);
    panels->HideDialog("Kept", true);
    for (int i = 1; i <= 11; ++i) {
        // Each panel is hidden a second after the one before, which makes clear which is the
        // oldest.
        Step(1);
        std::string name = "Panel" + std::to_string(i);
        panels->ShowDialog(name, true, 0);
        panels->HideDialog(name, true);
        // Ten hidden panels besides Kept may stay loaded. The eleventh pushes out Panel1, while
        // Kept was hidden even earlier and remains because of `cache`.
        EXPECT_TRUE(panels->isLoadedPanel("Panel1") || i == 11);
    }
    EXPECT_FALSE(panels->isLoadedPanel("Panel1"));
    EXPECT_TRUE(panels->isLoadedPanel("Panel2"));
    EXPECT_TRUE(panels->isLoadedPanel("Kept"));
}

TEST_F(PanelManagerTest, UnusedPanelsAreUnloadedAfterDelay) {
    Begin("panel 'UIMain' {} panel 'Bag' {} panel 'Ask' {type = 2} panel 'Ahead' {type = 2, preload = true}");
    panels->Init();
    Show("Bag");
    panels->HidePanel("Bag");
    // The list is set by hand to Bag alone, which is hidden. UIMain thus has to stay loaded
    // without a place in the list, and Bag without being shown.
    panels->PanelNameStack() = {"Bag"};
    panels->ShowDialog("Ahead", true, 0);
    panels->HideDialog("Ahead", true);
    for (int i = 0; i < 3; ++i) {
        panels->ShowDialog("Ask", true, 0);
        panels->HideDialog("Ask", true);
    }
    Step(60);
    panels->CheckDestroyMemery();
    // At exactly 60 seconds the dialog is still there. Half a second more and the next check
    // unloads it.
    EXPECT_TRUE(panels->isLoadedPanel("Ask"));
    Step(0.5);
    panels->CheckDestroyMemery();
    EXPECT_FALSE(panels->isLoadedPanel("Ask"));
    Step(1000);
    panels->CheckDestroyMemery();
    for (const char* kept : {"UIMain", "Bag", "Ahead"}) EXPECT_TRUE(panels->isLoadedPanel(kept)) << kept;
}

TEST_F(PanelManagerTest, SceneChangeKeepsPreloadedAndCachedPanels) {
    Begin("panel 'UIMain' {} panel 'Ahead' {preload = true} panel 'Kept' {type = 2, cache = true}");
    panels->Init();
    for (const char* name : {"Ahead", "UIMain"}) Show(name);
    panels->ShowDialog("Kept", true, 0);
    // These references turn empty when their objects are destroyed, so they tell a panel that was
    // kept from one that was loaded again under the same name.
    engine::Ref<PanelBase> gone = panels->GetPanel("UIMain"), kept = panels->GetPanel("Kept");
    // With false, panels marked `preload` or `cache` stay loaded but are hidden, and the current
    // name, the history and the dialog list are emptied. With true, as below, those panels go as
    // well.
    panels->Release(false);
    Step(0);
    EXPECT_FALSE(gone);
    ASSERT_TRUE(kept);
    EXPECT_FALSE(kept->Owner().ActiveSelf());
    EXPECT_FALSE(kept->IsShown());
    EXPECT_TRUE(panels->isLoadedPanel("Ahead"));
    EXPECT_THAT(Stack(), IsEmpty());
    EXPECT_EQ(panels->CurPanelName(), "");
    EXPECT_FALSE(panels->HasDialog());
    Show("Ahead");
    EXPECT_TRUE(panels->IsShow("Ahead"));
    panels->Release(true);
    Step(0);
    EXPECT_FALSE(kept);
    EXPECT_FALSE(panels->isLoadedPanel("Ahead"));
}

TEST_F(PanelManagerTest, OrderAndLayerFollowTableAndVisibility) {
    Begin("panel 'UIMain' {enumLayerType = 2, subTypeLayer = 5} panel 'Part' {subTypeLayer = 2}");
    panels->Init();
    PanelBase* main = panels->GetPanel("UIMain");
    EXPECT_EQ(main->Canvas()->sortingOrder, 805);
    EXPECT_EQ(main->Canvas()->PlaneDistance(), 600);
    EXPECT_EQ(main->Canvas()->GetCamera(), panels->uiCamera().Get());
    EXPECT_EQ(main->Owner().Parent(), panels->uUIRootObj.Get());
    PanelBase* part = panels->AddPanel("Part", &main->Owner());
    ASSERT_NE(part, nullptr);
    // A part is sorted relative to the panel that it belongs to. It isn't entered among the loaded
    // panels under its own name.
    EXPECT_EQ(part->SortOrder(), main->DefaultSortOrder() + 3);
    EXPECT_FALSE(panels->isLoadedPanel("Part"));
    EXPECT_EQ(part->Owner().Layer(), engine::LayerNumber("UI"));

    // Hiding leaves the object active. It moves the panel with its parts to another layer and
    // switches off its raycaster, so that it is neither drawn by the UI layer nor touched.
    main->Hide();
    EXPECT_EQ(part->Owner().Layer(), engine::LayerNumber("outui"));
    EXPECT_TRUE(main->Owner().ActiveSelf());
    EXPECT_FALSE(main->GetComponent<engine::Raycaster>()->Enabled());
    main->Show();
    EXPECT_EQ(part->Owner().Layer(), engine::LayerNumber("UI"));
    EXPECT_TRUE(main->GetComponent<engine::Raycaster>()->Enabled());

    auto* scaler = main->GetComponent<engine::CanvasScaler>();
    auto& device = engine::Shared<engine::Device>();
    device.screenWidth = 2340, device.screenHeight = 1080;
    scaler->SetReferenceResolution({1280, 720});
    scaler->SetMatchWidthOrHeight(1);
    // Matching the height gives a scale of 1080 / 720 = 1.5, and 2340 / 1.5 = 1560 units of width.
    // The height stays 720 for any screen.
    EXPECT_EQ(PanelManager::GetUIScreenSize(*main->Canvas()), (engine::Vec2{1560, 720}));
    device.screenHeight = 768;
    EXPECT_EQ(PanelManager::GetUIScreenSize(*main->Canvas()).y, 720);
    device.screenHeight = 1080;
    scaler->SetMatchWidthOrHeight(0);
    // Matching the width gives 2340 / 1280, about 1.83, and so a height of about 591 units.
    EXPECT_NEAR(PanelManager::GetUIScreenSize(*main->Canvas()).y, 1080 / (2340 / 1280.0f), 0.01);
}

}  // namespace
}  // namespace QEND
