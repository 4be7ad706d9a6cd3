// Functions and values that only scripts use, in the forms in which they use them.
#include "core/LuaMgr.h"
#include "motion/WalkGrid.h"
#include "res/PackedContent.h"
#include "types.h"

namespace QEND {
namespace {

// Prepares a small packed game with its hub, a grid and the Lua globals that the calls in both
// tests use.
class ScriptCalls : public PackedContent {
protected:
    ScriptCalls() {
        // The game's own folder is the temporary one of the fixture. The path test depends on
        // this, because it treats a second temporary folder as forbidden ground.
        engine::Shared<engine::Folders>().persistent = folder.Path();
        AddGameTypes(runtime.Types());
        // The main script can be empty, since the tests bring their own Lua code. Glow is an empty
        // template, needed for the rows that pass a template where an object is expected.
        Pack({{"Lua/main.lua", ""}, {"Effect/Glow.template", "{}"}});
        CoreEntry::CoreInit();
        // The 16 zero bytes fill 4 x 4 cells. The rows that call GetNodeByPosition need this grid.
        SceneDataMgr::Instance().SetGrid(Grid(GridFile(4, 4, 1, std::string(16, '\0'))));
        // Q and Glow are globals on purpose: each call below runs as a chunk of its own, and a
        // local would be gone by then.
        LuaMgr::Instance()->DoString("Q = Native.QEND Glow = Q.CoreEntry.gResLoader:LoadResource('Effect/Glow')");
    }
};

TEST_F(ScriptCalls, ReturnExpectedValues) {
    // Rows share one Lua state and run from top to bottom, so what one writes to a static member
    // can be seen by the next. QualitEftDict[7] is therefore read before a later row overwrites
    // it. In the copying row, "033" means that the old level stays 0 while the copy and its deep
    // copy have 3. A position without z uses y as the second ground coordinate, and one with z
    // uses z, so both grid rows give 2.
    constexpr std::pair<const char*, const char*> calls[] = {
        // Constants, singletons and functions are found under these names.
        {"Q.PanelManager.MaxSortOrder > 0", "True"},
        {"Q.DropMgr.DROP_TYPE.DROPTYPE_COMMON", "1"},
        {"Q.CurrencyType.CURRENCY_TYPE_NUMBER", "8"},
        {"Q.PKMode.PK_MODE_ALLY", "8"},
        {"Q.PlayerData.Instance.Npc == Q.NpcMgr.Instance", "True"},
        {"Q.LuaMgr.Instance:GetLuaEnv() == _G", "True"},
        {"Q.CoreEntry.gSkillMgr:getElementAdd(1, 2)", "1"},
        {"select(2, Q.Util.TryParse('<a b=\"7\"/>')):Attribute('b')", "7"},
        {"Q.MapMgr.MapType.Map_None", "-2"},
        {"Q.ESceneType.SCENE_TYPE_CRWON", "43"},
        {"Q.CurrencyType.StatTypeToCurrencyType[13]", "2"},
        {"Q.PomSDK.LOGIN_FIRST_STEP_RETURN_SUCCESS", "2"},
        {"Q.LoadingWindowImpl.strNextLevel", ""},
        {"Q.AtlasSpriteManager._instance == Q.AtlasSpriteManager.Instance", "True"},
        {"Q.DropMgr.QualitEftDict[7]", "Effect/common/fx_baoxiangpinzhi_cai"},
        {"#Q.DropMgr.m_ItemEftFalls", "12"},
        {"Q.FixedFlyManager.m_FlyTextPath[1]", "UI/Prefabs/FixedFlyText/Item_Mochong"},
        {"Q.DBC().ColumnNum", "0"},
        {"Q.Clone():Copy(Q.TreasurebossInfo()).id", "0"},
        {"(function() local old = Q.ActionLevel() local new = Q.Clone.Copy(old) new.level = 3"
         " return old.level .. new.level .. Q.BaseTool.DeepCopy(new).level end)()",
         "033"},
        {"#Q.WayPoint().neighbours + Q.CoreEntry.CoreRootObj:AddComponent(Native.WayPoint).Index", "-1"},
        // Scripts can write these.
        {"(function() for _, name in ipairs {'CurHeight', 'CurRotationAngle', 'CheckObstacleGap'} do"
         " Q.CameraFollow[name] = 3 end return Q.CameraFollow.CurHeight end)()",
         "3"},
        {"(function() Q.DropUIMgr.fMaxHoldTime = 7 Q.DropUIMgr.mDropFlyItemPath = 'x'"
         " return Q.DropUIMgr.mDropFlyItemPath .. Q.DropUIMgr.fMaxHoldTime end)()",
         "x7.0"},
        {"(function() Q.AtlasSpriteManager.PATH_UI_GREY = 'x' Q.AutoAIMgr.SuspendDelay = 2 Q.PlayerAgent.m_resid = 5"
         " Q.ChatData.MessageCacheSize = 9 return Q.ChatData.MessageCacheSize + Q.PlayerAgent.m_resid end)()",
         "14"},
        {"(function() Q.DropMgr.QualitEftDict[7] = 'x' return Q.DropMgr.QualitEftDict[7] end)()", "x"},
        {"(function() local voice = Q.OneVoiceInfo() voice.assetPath = 'howl' return voice.assetPath end)()", "howl"},
        {"(function() local wolf = Q.CreatureDesc() wolf.hp = 7 return wolf.hp end)()", "7"},
        // These accept nil, or a table in place of an object.
        {"Q.Util.GetText(nil) .. Q.Util.GetCureText(nil) .. Q.Util.GetValue(nil, 'a')", ""},
        {"Q.Util.GetInt(nil, 'a') + Q.Util.GetFloat(nil, 'a')", "0"},
        {"Q.Util.GetBool(nil, 'a', true)", "False"},
        {"#Q.Helper.Xor({1, 2, 3}, {1})", "3"},
        {"(function() local sum = 0 Q.CommonTools.ApplyAllItem({1, 2}, function(item) sum = sum + item end)"
         " return sum end)()",
         "3"},
        {"Q.SceneDataMgr.Instance.SceneGrid:GetNodeByPosition({x = 1, y = 2}).y", "2"},
        {"Q.SceneDataMgr.Instance.SceneGrid:GetNodeByPosition({x = 1, y = 3, z = 2}).y", "2"},
        {"Q.MoveDispatcher.Instance:RemoveHandler(7)", ""},
        {"Q.LogMgr.WriteLog('a line', Q.LogMgr.LOG_TYPE.DEGUG_LOG, true)", ""},
        {"Q.LogMgr.WriteLog(Q.LogLevel.ERROR, 'bag', 'a line')", ""},
        {"Q.LogMgr.Log(Q.LOG_TYPE.LOG_ERROR, 'bag', 'a line')", ""},  // does nothing in this form, but can be called
        // These do nothing any more, but can still be called.
        {"Q.CoreEntry.netMgr:Heartbeat()", ""},
        {"Q.CoreEntry.gGameMgr:DetectionLoadingEnd()", ""},
        {"Q.SDKMgr.Instance:GE_PLAYER_INFO(522, nil)", ""},
        {"Q.LogMgr.LogCallback('a line', 'its calls', 0)", ""},
        // These accept the template that LoadResource returns in place of an object.
        {"Q.GameObjectPool(Glow, nil, 1, 1, 5):ObtainPrefabInstance().name", "Glow(Clone)"},
        {"Q.Utils.BindObjToParent(Glow, Q.CoreEntry.CoreRootObj, 'x').name", "x"},
        // Numbers that have no meaning don't raise an error.
        {"Q.BaseAttr.GetBasicAttrName(1000) == Q.MyLoc.Get('CS.BaseAttr.152.0') .. '1000'", "True"},
        {"Q.BaseAttr():GetBasicAttrValue(1000)", "0"},
        {"Q.MonsterExcelData.GetMonterTypeStrName(99)", ""},
        {"Q.CoreEntry.gSceneObjMgr:GetCacheNumber(99)", "0"},
    };
    for (const auto& [call, expected] : calls) {
        // The added "return" makes the chunk yield the value, so a row has to be a single
        // expression. Rows that need statements wrap them in a function and call it at once.
        auto results = LuaMgr::Instance()->DoString(std::string("return ") + call);
        // A call without results counts as an empty text, which also keeps results[0] from being
        // read when there is none.
        EXPECT_EQ(results.empty() ? "" : results[0].ToText(), expected) << call;
    }
}

// A function that takes a path belongs into this table.
TEST_F(ScriptCalls, RefusePathsOutsideGameFolders) {
    // A second temporary folder, apart from the game's. It exists and can be read and written, so
    // nothing but the path check stands in the way of these calls.
    engine::TempFolder outside;
    engine::files::Write(outside / "file", "a diary");
    // The inner file exists as well, so a call with one path of each kind can't fail merely
    // because its source is missing.
    engine::files::Write(folder / "file", "ours");
    auto scripts = LuaMgr::Instance()->Globals();
    scripts->Set("outside", engine::Value(outside / "file"));
    scripts->Set("inside", engine::Value(folder / "file"));
    // B and row stay global for the calls below. The empty row serves as the configuration entry
    // that several of them require.
    LuaMgr::Instance()->DoString("B = Native.Bundle row = B.AssetBundleConfig()");
    // Functions with a source and a target are listed twice, with the outer path once in either
    // place, because checking one side says nothing about the other. Downloads have to refuse the
    // path right in the call: an error that came later from the network wouldn't be caught here.
    // The last two rows climb out of the folder with a relative path instead of naming the outer
    // file.
    for (const char* call : {
             "Q.Utils.CheckTargetPath(outside)",
             "Q.Utils.DeleteFolder(outside)",
             "Q.Utils.CopyPathFile(outside, inside)",
             "Q.Utils.CopyPathFile(inside, outside)",
             "Q.Utils.GetMD5Hash(outside)",
             "Q.Util.md5file(outside)",
             "Q.Md5Util.GetFileHash(outside)",
             "Q.FileHelper.SearchFilePath('..', outside)",
             "Q.FileHelper.CheckFileExist(outside, true)",
             "Q.FileHelper.LoadFile(outside)",
             "Q.FileHelper.LoadFileBytes(outside)",
             "Q.FileReaderProxy.Exists(outside)",
             "Q.ZipMgr.CompressFileBzip(outside, inside)",
             "Q.ZipMgr.CompressFileBzip(inside, outside)",
             "Q.ZipMgr.DecompressFileBzip(outside, inside)",
             "Q.ZipMgr.DecompressFileBzip(inside, outside)",
             "Q.ZipMgr.CompressFileGz(outside, inside)",
             "Q.ZipMgr.CompressFileGz(inside, outside)",
             "Q.ZipMgr.DecompressFileGz(outside, inside)",
             "Q.ZipMgr.DecompressFileGz(inside, outside)",
             "Q.ZipMgr.DecompressFileGz({1, 2}, outside)",
             "B.LZMATool.CompressFileLZMA(outside, inside)",
             "B.LZMATool.CompressFileLZMA(inside, outside)",
             "B.LZMATool.DecompressFileLZMA(outside, inside)",
             "B.LZMATool.DecompressFileLZMA(inside, outside)",
             "B.XMLTool.CreateXMLRoot(outside)",
             "B.XMLTool.LoadAllABConfig(outside, false)",
             "B.XMLTool.SaveABConfig(outside, {row})",
             "B.ABProcessor.Add(outside, row)",
             "B.HttpDownload.StartDownloadFile('http://127.0.0.1:9/', outside, row, nil)",
             "Q.CoreEntry.gHttpDownloadMgr.mDownloader:StartTask('http://127.0.0.1:9/', outside, row, nil)",
             "Q.CoreEntry.gHttpDownloadMgr:PushDownloadFile('http://127.0.0.1:9/', outside, row, nil)",
             "B.BundleDownLoadTask('file://' .. outside, nil, nil)",
             "B.TextDownLoadTask('file://' .. outside, nil, nil)",
             "B.WWWDownloadTask(outside, nil)",
             "B.BundleCommon.StreamPath = outside",
             "Q.DownloadHelper.StartDownload('http://127.0.0.1:9/', outside, nil)",
             "Q.DownloadHelper.StartDownload({'http://127.0.0.1:9/'}, {outside}, nil)",
             "Q.DownloadThread('http://127.0.0.1:9/', outside, '')",
             "Q.UpdateHelper.ReadVersionFileToDic(outside, {})",
             "Q.UpdateHelper.LocalPathRoot = outside",
             "Q.ConfigMgr.Instance:saveToFile(outside)",
             "Q.ConfigDownLoads('/../x')",
             "Q.CommonTools.Append2File('/../x', 'a line')",
         }) {
        // This text stays if a call doesn't throw, so the check below then fails and names the
        // call.
        std::string failure = "none";
        try {
            LuaMgr::Instance()->DoString(call);
        } catch (const std::exception& error) {
            failure = error.what();
        }
        // The word shows that the path was refused. Another error, such as a misspelt function
        // name, should not pass for a refusal. The search respects case, so "DeleteFolder" within
        // a message doesn't count.
        EXPECT_THAT(failure, testing::HasSubstr("folder")) << call;
    }
    // Throwing isn't enough: this also fails if a call deleted or overwrote the file before it
    // threw.
    EXPECT_EQ(engine::files::ReadText(outside / "file"), "a diary");
}

}  // namespace
}  // namespace QEND
