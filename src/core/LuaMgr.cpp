#include "core/LuaMgr.h"

#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/LoadScript.h"
#include "core/LuaBehaviour.h"
#include "core/ProfilerData.h"
#include "engine/assets/Assets.h"
#include "engine/object/Runtime.h"

namespace QEND {

void LuaMgr::Describe(engine::Type<LuaMgr>& type) {
    type.Base<engine::Component>()
        .StaticProperties<&LuaMgr::Instance>()
        .Method("GetLuaEnv", &LuaMgr::Globals)
        .Methods<&LuaMgr::DoString, &LuaMgr::lua_exist>()
        .Statics<&LuaMgr::CustomLoader>();
}

LuaMgr::State& LuaMgr::Scripts() { return engine::Shared<State>(); }

engine::Ref<LuaMgr> LuaMgr::Instance() { return CoreEntry::gLuaMgr(); }

engine::ScriptEnvironment* LuaMgr::GetLuaEnv() const { return Scripts().luaEnv.get(); }

engine::Ptr<engine::ScriptTable> LuaMgr::Globals() const {
    if (!Scripts().luaEnv) throw engine::ObjectDestroyed("the scripts have ended");
    return Scripts().luaEnv->Globals();
}

void LuaMgr::OnCreated() {
    auto& environment = Scripts().luaEnv;
    if (!environment) environment = std::make_unique<engine::ScriptEnvironment>();
    environment->AddLoader(&LuaMgr::CustomLoader);
    DoString("require 'Lua/main'");
}

std::vector<engine::Value> LuaMgr::DoString(const std::string& source) {
    if (!Scripts().luaEnv) throw engine::ObjectDestroyed("the scripts have ended");
    return Scripts().luaEnv->Run(source, "chunk");
}

engine::Ptr<engine::TextAsset> LuaMgr::FindModule(const std::string& filename, bool quietly) {
    // The game's own scripts come with its content, plain libraries with the program.
    if (filename.substr(0, filename.find('/')) == "Lua") return LoadScript(filename + ".lua", quietly);
    return engine::Shared<engine::Assets>().Resource<engine::TextAsset>(filename + ".lua");
}

bool LuaMgr::lua_exist(const std::string& filename) const { return FindModule(filename, true).Stored(); }

std::optional<std::string> LuaMgr::CustomLoader(const std::string& filename) {
    auto asset = FindModule(filename, false);
    if (!asset) return std::nullopt;
    std::string source(asset->Bytes());
    ProfilerData::AddLuaFile(filename, asset);
    asset->Release();  // the environment keeps what it needs
    return source;
}

void LuaMgr::OnFrame() {
    State& scripts = Scripts();
    double now = GameTime();
    if (!scripts.luaEnv || now - scripts.lastGCTime <= GCInterval) return;
    scripts.luaEnv->Tick();
    scripts.luaEnv->Collect();
    scripts.lastGCTime = now;
}

void LuaMgr::OnDestroyed() {
    // Reads the last script now: once the last scripted component ends, content can't be loaded any more.
    Scripts().lastScript = CustomLoader("Lua/Dispose");
    if (Scripts().luaObjects.empty())
        DisposeLua();
    else
        Scripts().canDispose = true;
}

void LuaMgr::AddLua(LuaBehaviour& lua) { Scripts().luaObjects[lua.Index()] = &lua; }

void LuaMgr::RemoveLua(LuaBehaviour& lua) {
    State& scripts = Scripts();
    scripts.luaObjects.erase(lua.Index());
    if (scripts.canDispose && scripts.luaObjects.empty()) {
        scripts.canDispose = false;
        DisposeLua();
    }
}

void LuaMgr::DisposeLua() {
    auto& environment = Scripts().luaEnv;
    if (!environment) return;
    auto last = std::exchange(Scripts().lastScript, std::nullopt);
    if (last) engine::Guard("Lua/Dispose", [&] { environment->Run(*last, "@Lua.Dispose"); });
    environment->Dispose();
    environment.reset();
}

}  // namespace QEND
