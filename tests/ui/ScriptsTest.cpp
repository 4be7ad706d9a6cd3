// What scripts reach of panels, resources and tables, in the forms in which they call it.
#include "PanelWorld.h"
#include "fx/CameraFollow.h"
#include "fx/CameraMgr.h"
#include "res/ObjectPoolManager.h"

namespace QEND {
namespace {

class Scripts : public PanelWorld {};

TEST_F(Scripts, CallWhatTheGameHas) {
    Begin("panel 'UIMain' {} panel 'TipAutoClose' {type = 2, prefabPath = 'UI/Prefabs/Tip'} t_npc = {[1] = {look = 5}}",
          {{"UI/Prefabs/Tip.template",
            R"({"rect": {}, "active": false, "components": [{"class": "Canvas"}, {"class": "TipAutoClose"}]})"},
           {"a/wolf.template", "{}"}});
    CoreEntry::SetgObjPoolMgr(CoreEntry::CoreRootObj()->AddComponent<ObjectPoolManager>());
    panels->Init();
    const char* const calls[] = {
        "local tip = panels:ShowDialog('TipAutoClose') tip:Hide() tip:Show() assert(tip.IsShown)",
        "panels:UpdateCamera()",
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
        "assert(QEND.CoreEntry.gGameDBMgr:ParseBoolFromInt(row, 'b', false) == true)",
        "local player = QEND.PlayerData.Instance player.SkillData.Skills[3] = 31 assert(player.SkillData.Skills[3] == "
        "31) "
        "assert(player.ResLevelData.CurID == 0 and player.LevelFuBenDataMgr and player.CrownData) "
        "assert(math.type(player.ReviceHideLessTime) == 'integer')",
    };
    for (const char* call : calls) {
        EXPECT_NO_THROW(LuaMgr::Instance()->DoString(
            std::string("local QEND = Native.QEND local panels = QEND.MainPanelMgr.Instance ") + call))
            << call;
    }
}

TEST_F(Scripts, TheWorldIsDrawnAgainOnceAllDialogsAreHidden) {
    Begin("panel 'UIMain' {} panel 'Book' {type = 2, fullview = true} panel 'Gone' {prefabPath = 'UI/None'}");
    engine::SceneObject* camera = runtime.Create("Main Camera");
    camera->SetTag("MainCamera");
    auto* view = camera->AddComponent<engine::Camera>();
    camera->AddComponent<CameraFollow>();
    panels->Init();
    Step(0.1);
    panels->ShowDialog("Book", true, 0);
    EXPECT_FALSE(view->Enabled());
    panels->HideAllDialog();
    EXPECT_TRUE(view->Enabled());
    EXPECT_EQ(panels->GetTopUI(false), panels->GetLoadedPanel("UIMain"));
    panels->ShowDialog("Book", true, 0);
    EXPECT_FALSE(view->Enabled());

    // The way back passes over what can't be had.
    panels->Release(true);
    panels->ShowPanel("UIMain", true, nullptr);
    panels->PanelNameStack() = {"UIMain", "Gone", "Book"};
    panels->ShowPanel("Book", true, nullptr);
    EXPECT_TRUE(panels->ReturnPrePanel(true));
    EXPECT_TRUE(panels->IsShow("UIMain"));
}

}  // namespace
}  // namespace QEND
