// What scripts call and the game itself does not, in the forms that scripts use.
#include "core/LuaMgr.h"
#include "res/PackedContent.h"
#include "types.h"

namespace QEND {
namespace {

class ScriptCalls : public PackedContent {
protected:
    ScriptCalls() {
        engine::Shared<engine::Folders>().persistent = folder.Path();
        AddGameTypes(runtime.Types());
        Pack({{"Lua/main.lua", ""}, {"Effect/Glow.template", "{}"}});
        CoreEntry::CoreInit();
        LuaMgr::Instance()->DoString("Q = Native.QEND Glow = Q.CoreEntry.gResLoader:LoadResource('Effect/Glow')");
    }
};

TEST_F(ScriptCalls, AnswerAsScriptsExpect) {
    constexpr std::pair<const char*, const char*> calls[] = {
        // Names that lead somewhere.
        {"Q.PanelManager.MaxSortOrder > 0", "True"},
        {"Q.DropMgr.DROP_TYPE.DROPTYPE_COMMON", "1"},
        {"Q.CurrencyType.CURRENCY_TYPE_NUMBER", "8"},
        {"Q.PKMode.PK_MODE_ALLY", "8"},
        {"Q.PlayerData.Instance.Npc == Q.NpcMgr.Instance", "True"},
        {"Q.LuaMgr.Instance:GetLuaEnv() == _G", "True"},
        {"Q.CoreEntry.gSkillMgr:getElementAdd(1, 2)", "1"},
        {"select(2, Q.Util.TryParse('<a b=\"7\"/>')):Attribute('b')", "7"},
        // Nothing is left to these.
        {"Q.CoreEntry.netMgr:Heartbeat()", ""},
        {"Q.CoreEntry.gGameMgr:DetectionLoadingEnd()", ""},
        {"Q.SDKMgr.Instance:GE_PLAYER_INFO(522, nil)", ""},
        {"Q.LogMgr.LogCallback('a line', 'its calls', 0)", ""},
        // What LoadResource gives is as good as an object.
        {"Q.GameObjectPool(Glow, nil, 1, 1, 5):ObtainPrefabInstance().name", "Glow(Clone)"},
        {"Q.Utils.BindObjToParent(Glow, Q.CoreEntry.CoreRootObj, 'x').name", "x"},
        // Numbers that stand for nothing.
        {"Q.BaseAttr.GetBasicAttrName(1000) == Q.MyLoc.Get('CS.BaseAttr.152.0') .. '1000'", "True"},
        {"Q.BaseAttr():GetBasicAttrValue(1000)", "0"},
        {"Q.MonsterExcelData.GetMonterTypeStrName(99)", ""},
        {"Q.CoreEntry.gSceneObjMgr:GetCacheNumber(99)", "0"},
    };
    for (const auto& [call, answer] : calls) {
        auto told = LuaMgr::Instance()->DoString(std::string("return ") + call);
        EXPECT_EQ(told.empty() ? "" : told[0].ToText(), answer) << call;
    }
}

}  // namespace
}  // namespace QEND
