/*
 * Runs a script file as a component. InitLua loads the file, runs it in a table of its own and
 * picks the functions with known names out of that table; the component's life cycle then calls
 * them through CallScript, which passes over those the script lacks. OnDestroyed gives everything
 * back and leaves the list of LuaMgr.
 */
#include "core/LuaBehaviour.h"

#include "core/LoadScript.h"
#include "core/Log.h"
#include "core/LuaMgr.h"
#include "engine/assets/TextAsset.h"
#include "engine/object/Runtime.h"
#include "engine/text/Text.h"

namespace QEND {
namespace {

void CallScript(const engine::Callback<void()>& function) {
    if (function) function();
}

}  // namespace

void Describe(engine::Type<InjectionObj>& type) { type.Fields<&InjectionObj::name, &InjectionObj::value>(); }

void LuaBehaviour::Describe(engine::Type<LuaBehaviour>& type) {
    using Self = LuaBehaviour;
    type.Base<engine::Component>()
        .Fields<&Self::LuaPath, &Self::Injections>()
        .ScriptOnlyFields<&Self::mCellCallBack>()
        .Properties<&Self::Index>()
        .Methods<&Self::InitLua, &Self::GetEnvTable, &Self::ScrollCellIndex, &Self::GetPath, &Self::OnRegisterEvent,
                 &Self::OnRemoveEvent>();
}

engine::Ptr<engine::ScriptTable> LuaBehaviour::InitLua() {
    if (m_Init) return scriptEnv;
    // A blank path doesn't count as an attempt, so InitLua can be called again once LuaPath is
    // set.
    if (engine::Trim(LuaPath).empty()) return nullptr;
    // Set before loading, so a script that fails to load isn't tried again: later calls return the
    // null scriptEnv.
    m_Init = true;
    std::string path = engine::ReplaceAll(LuaPath, "\\", "/");
    auto script = LoadScript(path, false);
    if (!script) {
        log::Warning("luaScript is null. Path:" + LuaPath);
        return nullptr;
    }
    engine::ScriptEnvironment* environment = LuaMgr::Instance()->GetLuaEnv();
    if (!environment) return nullptr;

    // The script's own variables stay in this table. Names that it hasn't set are looked up in the globals.
    scriptEnv = environment->NewTable();
    auto metatable = environment->NewTable();
    metatable->Set("__index", environment->Globals());
    scriptEnv->SetMetatable(metatable);
    // Gives up only this handle; the script's table keeps its metatable alive.
    metatable->Release();
    // "self" and the injections are set before the script runs, so that its top level can use them
    // already. An injection named "self" would replace the component.
    scriptEnv->Set("self", engine::Ref<engine::Component>(this));
    for (const InjectionObj& injection : Injections) {
        if (!engine::Trim(injection.name).empty() && injection.value) scriptEnv->Set(injection.name, injection.value);
    }

    environment->Run(script->Bytes(), "@" + path, scriptEnv);

    const std::pair<const char*, Function*> functions[] = {
        {"Awake", &luaAwake},
        {"Start", &luaStart},
        {"Update", &luaUpdate},
        {"OnEnable", &luaOnEnable},
        {"OnDisable", &luaOnDisable},
        {"OnDestroy", &luaOnDestroy},
        {"OnRegisterEvent", &luaOnRegisterEvent},
        {"OnRemoveEvent", &luaOnRemoveEvent},
    };
    // Works only after Run, as the script defines its functions while it runs.
    for (auto [name, function] : functions) *function = scriptEnv->Get<Function>(name);
    // An index from 0 up marks a registered script; OnDestroyed relies on this.
    m_Index = LuaMgr::SharedState().CurIndex++;
    LuaMgr::AddLua(*this);
    return scriptEnv;
}

void LuaBehaviour::ScrollCellIndex(int32_t idx) {
    if (mCellCallBack) mCellCallBack(&Owner(), idx);
}

std::string LuaBehaviour::GetPath() const {
    // Puts each ancestor in front: a "Button" in "Panel" in "Canvas" gives "Canvas.Panel.Button".
    std::string path = Owner().Name();
    for (engine::SceneObject* ancestor = Owner().Parent(); ancestor; ancestor = ancestor->Parent())
        path = ancestor->Name() + "." + path;
    return path;
}

void LuaBehaviour::OnCreated() {
    InitLua();
    CallScript(luaAwake);
}

void LuaBehaviour::OnFirstFrame() { CallScript(luaStart); }

void LuaBehaviour::OnFrame() { CallScript(luaUpdate); }

void LuaBehaviour::OnRegisterEvent() { CallScript(luaOnRegisterEvent); }

void LuaBehaviour::OnRemoveEvent() { CallScript(luaOnRemoveEvent); }

// A script without "OnEnable" registers no events here, and one without "OnDisable" removes none.
void LuaBehaviour::OnEnabled() {
    if (!luaOnEnable) return;
    OnRegisterEvent();
    if (Running()) CallScript(luaOnEnable);  // an event that it heard may have ended it
}

void LuaBehaviour::OnDisabled() {
    if (!luaOnDisable) return;
    // Events go first, so the script's OnDisable runs with them already removed.
    OnRemoveEvent();
    CallScript(luaOnDisable);
}

void LuaBehaviour::OnDestroyed() {
    // A failing OnDestroy is logged, and the cleanup below still takes place.
    engine::RunAndLogFailure(LuaPath, [&] { CallScript(luaOnDestroy); });
    // From here on, a late call such as OnRemoveEvent finds an empty function and does nothing.
    luaAwake = luaStart = luaUpdate = luaOnEnable = luaOnDisable = luaOnDestroy = luaOnRegisterEvent =
        luaOnRemoveEvent = nullptr;
    if (scriptEnv) scriptEnv->Release();
    scriptEnv = nullptr;
    mCellCallBack = nullptr;
    Injections.clear();
    if (m_Index >= 0) LuaMgr::RemoveLua(*this);
}

}  // namespace QEND
