// Panels, resources and tables as scripts reach them, in the forms that scripts use.
#include "PanelWorld.h"
#include "actor/ObjectPoolManager.h"
#include "engine/ui/RectTransform.h"
#include "fx/CameraFollow.h"
#include "fx/CameraMgr.h"

namespace QEND {
namespace {

// Runs short Lua texts against the C++ objects that scripts find under Native, and expects none of
// them to throw. Begin builds a world from a Lua text that declares panels and tables, plus a list
// of resource texts, and panels->Init() follows before the panels are used. Most checks are
// asserts inside the Lua texts, so a wrong value reaches C++ as an exception from DoString. The
// texts of one test share one world, so what one leaves behind is still there for the next. The
// last test works from C++ and watches the main camera while a full-view dialog opens and closes.
class Scripts : public PanelWorld {};

TEST_F(Scripts, CallGameFunctionsWithoutErrors) {
    // The calls below depend on these entries: 'UI/Prefabs/Tip' is the prefab of the dialog,
    // 'a/wolf' is loaded as a bundle and as an effect, and t_npc is read back as a config table.
    // Resource names carry the ending '.template', which the paths in panels and calls leave out.
    Begin("panel 'UIMain' {} panel 'TipAutoClose' {type = 2, prefabPath = 'UI/Prefabs/Tip'} t_npc = {[1] = {look = 5}}",
          {{"UI/Prefabs/Tip.template",
            R"({"rect": {}, "active": false, "components": [{"class": "Canvas"}, {"class": "TipAutoClose"}]})"},
           {"a/wolf.template", "{}"}});
    CoreEntry::SetgObjPoolMgr(CoreEntry::CoreRootObj()->AddComponent<ObjectPoolManager>());
    panels->Init();
    // Each text runs as its own chunk, so its locals end with it, while changes to panels and
    // settings stay. Containers have to behave like Lua tables: setting entry 2 of {'UIMain',
    // 'Bag'} to nil must shrink the length to 1. The effect calls pass an endless and a NaN time
    // on purpose, and t_none, which isn't declared above, has to give nil instead of an error.
    const char* const calls[] = {
        "local tip = panels:ShowDialog('TipAutoClose') tip:Hide() tip:Show() assert(tip.IsShown)",
        "panels:UpdateCamera()",
        "panels.PanelNameStack = {'UIMain', 'Bag'} panels.PanelNameStack[2] = nil assert(#panels.PanelNameStack == 1) "
        "panels.CameraDepthList = {[50] = true} assert(panels.CameraDepthList[50])",
        "assert(QEND.CoreEntry.gJoystickMgr == nil or not QEND.CoreEntry.gJoystickMgr:IsPositionOverUI({x = 1, y = "
        "1}))",
        "local s = QEND.ResSetting.Instance s:SetValueByKeyAndValue('a', 5) assert(s:GetIntValue('a') == 5)",
        "QEND.ResSetting.Instance:ReloadBackParam('b=6') assert(QEND.ClientSetting.Instance:GetIntValue('b') == 6)",
        "QEND.RecordeBundles.Instance:Recorde('x')",
        "local got QEND.LoadModule.Instance:LoadAssetBundle('a/wolf', function(b) got = b.Name end, false) "
        "assert(got == 'a/wolf.content') QEND.LoadedBundleCtrl.Instance:UnReferenceLoadedBundle(got)",
        "local pool = QEND.GameObjectPool(Native.engine.SceneObject and panels.gameObject, nil, 0, 1, 2) "
        "assert(pool.AvailablePrefabCountMaximum == 2)",
        "for _ = 1, 2 do QEND.CoreEntry.gGameObjPoolMgr:InstantiateEffectAutoRelease('a/wolf', math.huge) end "
        "QEND.CoreEntry.gGameObjPoolMgr:InstantiateEffectAutoRelease('a/wolf', 0/0)",
        "QEND.CoreEntry.gGameObjPoolMgr:OnExitFuBen(0, nil)",
        "QEND.CoreEntry.gMonsterPoolMgr:InitMonterPool()",
        "assert(QEND.RawLuaConfig.Instance:LoadConfig('t_npc')[1].look == 5)",
        "assert(QEND.RawLuaConfig.Instance:LoadConfig('t_none') == nil)",
        "local data = QEND.XmlData() data:OpenString('<root><a b=\"1\"/></root>') local row = data:ReadAll()[1] "
        "assert(data:ReadNode('a').Name == 'a' and data:ReadNode('b') == nil) "
        "assert(QEND.CoreEntry.gGameDBMgr:ParseBoolFromInt(row, 'b', false) == true)",
        "local player = QEND.PlayerData.Instance player.SkillData.Skills[3] = 31 assert(player.SkillData.Skills[3] == "
        "31) "
        "assert(player.ResLevelData.CurID == 0 and player.LevelFuBenDataMgr and player.CrownData) "
        "assert(math.type(player.ReviceHideLessTime) == 'integer')",
    };
    for (const char* call : calls) {
        // The expectation isn't fatal, so the remaining texts still run after a failure, and the
        // failing one is printed.
        EXPECT_NO_THROW(LuaMgr::Instance()->DoString(
            std::string("local QEND = Native.QEND local panels = QEND.MainPanelMgr.Instance ") + call))
            << call;
    }
}

TEST_F(Scripts, UseListsAndWidgets) {
    Begin("panel 'UIMain' {}");
    panels->Init();
    // With 2 columns and 3 cells, the third cell falls into row 1, because rows count from 0 while
    // the Lua list counts from 1. Setting an event such as onCenterChange to nil must leave
    // something that can still be invoked.
    const char* const calls[] = {
        "local grid = it:AddComponent(Native.Lui.LGridView) grid.cols = 2 grid.cellsCount = 3 grid.cellsSize = {x = "
        "50, y = 50} "
        "local drawn = 0 grid:SetCellHandle(function() drawn = drawn + 1 end) grid:reloadData(true) assert(drawn == 3) "
        "assert(grid:getCells()[3].row == 1 and grid:cellAtIndex(2).node.activeSelf and grid:getCells()[4] == nil)",
        "local drag = it:AddComponent(QEND.CircleDrag) drag.onCenterChange = nil drag.onCenterChange:Invoke()",
        "it:AddComponent(Native.engine.ScrollView) local list = it:AddComponent(QEND.DragParent) "
        "local card = it.transform:Find('container').gameObject card:AddComponent(QEND.LuaDragChild) list.mGrid = it "
        "list:Init(card, 2, {'a', 'b', 'c'}, 10, 10, 1, false, false, true) "
        "assert(list:GetNextShowItemIndex(QEND.DragParent.GetItemType.Down)[1] == 2) local center = "
        "list:getCenterPosChild() "
        "local gone, distance = list:IsDisable(center, center) assert(gone == false and distance == 0)",
        "local circle = it:AddComponent(QEND.CircleList) circle:AddItem(it.transform) "
        "circle:InsertItem(0, it.transform:Find('container')) assert(#circle.ItemTransformList == 1)",
        "local toggle = it:AddComponent(Native.engine.Toggle) toggle.onChange = nil toggle.isOn = true",
    };
    for (const char* call : calls) {
        engine::SceneObject* object = runtime.Create("view");
        // Moving parent down in the loop nests the parts: view holds container, and container
        // holds cell_tpl. The lists look for this shape, so the two must not become siblings.
        engine::Transform* parent = &engine::RectTransform::GetOrConvert(*object);
        for (const char* name : {"container", "cell_tpl"}) {
            auto& child = engine::RectTransform::GetOrConvert(*runtime.Create(name));
            child.SetParent(parent, false);
            parent = &child;
        }
        // A new object replaces the global 'it' for each text, so components added by one text
        // don't meet those of the next.
        LuaMgr::Instance()->Globals()->Set("it", engine::Ref<engine::SceneObject>(object));
        EXPECT_NO_THROW(LuaMgr::Instance()->DoString(std::string("local QEND = Native.QEND ") + call)) << call;
    }
}

TEST_F(Scripts, WorldIsDrawnAgainAfterHidingDialogs) {
    // 'Gone' names a prefab for which this test gives no resource, which makes it the panel that
    // can't be loaded.
    Begin("panel 'UIMain' {} panel 'Book' {type = 2, fullview = true} panel 'Gone' {prefabPath = 'UI/None'}");
    engine::SceneObject* camera = runtime.Create("Main Camera");
    camera->SetTag("MainCamera");
    auto* view = camera->AddComponent<engine::Camera>();
    camera->AddComponent<CameraFollow>();
    panels->Init();
    Step(0.1);
    panels->ShowDialog("Book", true, 0);
    // A full-view dialog covers the world, so the camera needn't draw it meanwhile.
    EXPECT_FALSE(view->Enabled());
    panels->HideAllDialog();
    EXPECT_TRUE(view->Enabled());
    EXPECT_EQ(panels->GetTopUI(false), panels->GetLoadedPanel("UIMain"));
    // The second opening shows that HideAllDialog left nothing behind that would keep the camera
    // on.
    panels->ShowDialog("Book", true, 0);
    EXPECT_FALSE(view->Enabled());

    // The way back skips panels that can't be loaded.
    panels->Release(true);
    panels->ShowPanel("UIMain", true, nullptr);
    // The names are written by hand so that the one right below 'Book' can't be loaded. Going back
    // then has to pass over 'Gone' and end at 'UIMain'.
    panels->PanelNameStack() = {"UIMain", "Gone", "Book"};
    panels->ShowPanel("Book", true, nullptr);
    EXPECT_TRUE(panels->ReturnPrePanel(true));
    EXPECT_TRUE(panels->IsShow("UIMain"));
}

}  // namespace
}  // namespace QEND
