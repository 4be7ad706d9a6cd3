// The script host: where modules come from, scripted components and their own tables, and the end of the scripts.
#include "core/LuaBehaviour.h"
#include "core/LuaMgr.h"
#include "res/PackedContent.h"

namespace QEND {
namespace {

using testing::ElementsAre;

// Runs packed scripts through the script host and checks how modules are found, what a scripted
// component calls and when the scripts end. Each test packs its files before it first asks for
// gLuaMgr, since Lua/main.lua has to be there when the host starts. Make builds a panel with a
// LuaBehaviour, whose script can note its calls in the global list that Calls reads back.
class LuaHost : public PackedContent {
protected:
    LuaHost() { runtime.Types().Add<LuaBehaviour>(); }

    static engine::Ptr<engine::ScriptTable> Scripts() { return CoreEntry::gLuaMgr()->Globals(); }
    static std::vector<std::string> Calls() { return Scripts()->Get<std::vector<std::string>>("calls"); }

    engine::Ref<LuaBehaviour> Make(const std::string& path) {
        // Created detached, so that the path and the injections are set before AddToGame lets the
        // script awake; Awake in Shop.lua already uses Title.
        engine::SceneObject* object = runtime.CreateDetached("Panel", engine::TypeOf<engine::Transform>());
        auto* behaviour = object->AddComponent<LuaBehaviour>();
        behaviour->LuaPath = path;
        behaviour->Injections = {{"Title", runtime.Create("Title")}, {" ", runtime.Create()}};
        runtime.AddToGame(*object);
        return behaviour;
    }
};

const char* const main = "calls = {} function Note(text) table.insert(calls, text) end ";

TEST_F(LuaHost, RequireFindsPackedModules) {
    Pack({{"Lua/main.lua", "bag = require 'Lua/UI/Bag'"}, {"Lua/UI/Bag.lua", "return {size = 20}"}});
    EXPECT_EQ(Scripts()->GetPath<int32_t>("bag.size"), 20);
    log.Take();
    EXPECT_TRUE(CoreEntry::gLuaMgr()->lua_exist("Lua/UI/Bag"));
    EXPECT_FALSE(CoreEntry::gLuaMgr()->lua_exist("Lua/UI/Shop"));
    // Module names are case-sensitive: the file is packed below Lua, not lua.
    EXPECT_FALSE(CoreEntry::gLuaMgr()->lua_exist("lua/UI/Bag"));
    EXPECT_THAT(Problems(), ElementsAre()) << "a question is no failure";
    // Unlike the question above, a require of a missing module reaches the C++ caller as an
    // exception.
    EXPECT_THROW(CoreEntry::gLuaMgr()->DoString("require 'Lua/UI/Shop'"), std::exception);
    EXPECT_EQ(CoreEntry::gLuaMgr()->DoString("return 1, 'two'").size(), 2u);
}

TEST_F(LuaHost, ScriptsHaveOwnTablesAndSeeGlobals) {
    Pack({{"Lua/main.lua", main},
          {"Lua/UI/Shop.lua", R"(
              price = 5
              function Awake() Note('Awake ' .. price .. Title.name .. self.gameObject.name) end
              for _, name in ipairs {'Start', 'Update', 'OnEnable', 'OnDisable', 'OnDestroy', 'OnRegisterEvent',
                                     'OnRemoveEvent'} do
                  _ENV[name] = function() Note(name) end
              end)"},
          {"Lua/UI/Half.lua", "function OnRegisterEvent() Note('wrong') end function OnDisable() Note('off') end"}});
    // The backslashes are deliberate: the path must still find the file packed as Lua/UI/Shop.lua.
    auto shop = Make("Lua\\UI\\Shop.lua");
    runtime.Step(0.1);
    shop->Owner().SetActive(false);
    // The first text is price 5, the injected Title's name and the panel's name. Events are
    // registered before OnEnable and removed before OnDisable.
    EXPECT_THAT(Calls(), ElementsAre("Awake 5TitlePanel", "OnRegisterEvent", "OnEnable", "Start", "Update",
                                     "OnRemoveEvent", "OnDisable"));
    // The script assigned price without local, yet it landed in the component's own table; the
    // missing global reads as 0.
    EXPECT_EQ(Scripts()->Get<int32_t>("price"), 0);
    EXPECT_EQ(shop->GetEnvTable()->Get<int32_t>("price"), 5);

    CoreEntry::gLuaMgr()->DoString("calls = {}");
    auto half = Make("Lua/UI/Half.lua");
    EXPECT_EQ(half->Index(), shop->Index() + 1);
    half->Owner().SetActive(false);
    // Half.lua has OnRegisterEvent but no OnRemoveEvent, and so its OnRegisterEvent must not be
    // called.
    EXPECT_THAT(Calls(), ElementsAre("off"));
}

TEST_F(LuaHost, MissingScriptIsLoggedOnce) {
    Pack({{"Lua/main.lua", main}});
    CoreEntry::gLuaMgr();
    log.Take();
    auto lost = Make("Lua/UI/Lost.lua");
    runtime.Step(0.1);
    // Tries the missing script once more; the warning must still appear just once.
    EXPECT_FALSE(lost->InitLua());
    EXPECT_THAT(log.Take(), testing::Contains("W luaScript is null. Path:Lua/UI/Lost.lua").Times(1));
    Make(" ");
    EXPECT_THAT(log.Take(), ElementsAre());
}

TEST_F(LuaHost, ScriptsEndWithLastScriptedComponent) {
    Pack({{"Lua/main.lua", main},
          {"Lua/Dispose.lua", "print('disposed')"},
          {"Lua/UI/A.lua", "function OnDestroy() print('destroyed') end"}});
    auto first = Make("Lua/UI/A.lua"), second = Make("Lua/UI/A.lua");
    auto function = Scripts()->Get<engine::Callback<void(std::string)>>("Note");
    // The scripts outlive the root as long as a scripted component is left.
    runtime.DestroyNow(CoreEntry::CoreRootObj());
    log.Take();
    runtime.DestroyNow(first);
    EXPECT_THAT(log.Take(), ElementsAre("L destroyed"));
    function("still there");
    runtime.DestroyNow(second);
    EXPECT_THAT(log.Take(), testing::Contains("L disposed"));
    // A function kept in C++ throws once the scripts have ended, instead of calling into them.
    EXPECT_THROW(function("gone"), engine::ObjectDestroyed);
}

}  // namespace
}  // namespace QEND
