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

LuaMgr::State& LuaMgr::SharedState() { return engine::Shared<State>(); }

engine::Ref<LuaMgr> LuaMgr::Instance() { return CoreEntry::gLuaMgr(); }

engine::ScriptEnvironment* LuaMgr::GetLuaEnv() const { return SharedState().luaEnv.get(); }

engine::Ptr<engine::ScriptTable> LuaMgr::Globals() const {
    if (!SharedState().luaEnv) throw engine::ObjectDestroyed("the scripts have ended");
    return SharedState().luaEnv->Globals();
}

void LuaMgr::OnCreated() {
    auto& environment = SharedState().luaEnv;
    if (!environment) environment = std::make_unique<engine::ScriptEnvironment>();
    environment->AddLoader(&LuaMgr::CustomLoader);
    DoString("require 'Lua/main'");
}

std::vector<engine::Value> LuaMgr::DoString(const std::string& source) {
    if (!SharedState().luaEnv) throw engine::ObjectDestroyed("the scripts have ended");
    return SharedState().luaEnv->Run(source, "chunk");
}

engine::Ptr<engine::TextAsset> LuaMgr::LoadModuleScript(const std::string& pathWithoutExtension, bool quietly) {
    // The game's own scripts come with its content, plain libraries with the program.
    if (pathWithoutExtension.substr(0, pathWithoutExtension.find('/')) == "Lua")
        return LoadScript(pathWithoutExtension + ".lua", quietly);
    return engine::Shared<engine::Assets>().LoadResource<engine::TextAsset>(pathWithoutExtension + ".lua");
}

bool LuaMgr::lua_exist(const std::string& filename) const { return LoadModuleScript(filename, true).Stored(); }

std::optional<std::string> LuaMgr::CustomLoader(const std::string& filename) {
    auto asset = LoadModuleScript(filename, false);
    if (!asset) return std::nullopt;
    std::string source(asset->Bytes());
    ProfilerData::AddLuaFile(filename, asset);
    asset->Release();  // the environment keeps what it needs
    return source;
}

void LuaMgr::OnFrame() {
    State& scripts = SharedState();
    double now = GameTime();
    if (!scripts.luaEnv || now - scripts.lastGCTime <= GCInterval) return;
    scripts.luaEnv->FreeReleasedReferences();
    scripts.luaEnv->StepGarbageCollector();
    scripts.lastGCTime = now;
}

void LuaMgr::OnDestroyed() {
    // Reads the last script now: once the last scripted component ends, content can't be loaded any more.
    SharedState().disposeScript = CustomLoader("Lua/Dispose");
    if (SharedState().luaObjects.empty())
        DisposeLua();
    else
        SharedState().canDispose = true;
}

void LuaMgr::AddLua(LuaBehaviour& lua) { SharedState().luaObjects[lua.Index()] = &lua; }

void LuaMgr::RemoveLua(LuaBehaviour& lua) {
    State& scripts = SharedState();
    scripts.luaObjects.erase(lua.Index());
    if (scripts.canDispose && scripts.luaObjects.empty()) {
        scripts.canDispose = false;
        DisposeLua();
    }
}

void LuaMgr::DisposeLua() {
    auto& environment = SharedState().luaEnv;
    if (!environment) return;
    auto last = std::exchange(SharedState().disposeScript, std::nullopt);
    if (last) engine::RunAndLogFailure("Lua/Dispose", [&] { environment->Run(*last, "@Lua.Dispose"); });
    environment->Dispose();
    environment.reset();
}

}  // namespace QEND
