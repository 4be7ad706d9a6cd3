// Binds a script to a scene object: the script runs in a table of its own, sees the globals behind it, and its
// functions "Awake", "Start", "Update" and so on are called at the points of the object's life. Base of the panels.
#pragma once

#include "engine/object/Component.h"
#include "engine/object/NotReusable.h"
#include "engine/script/ScriptTable.h"
#include "engine/type/Callback.h"

namespace QEND {

// A scene object that the script finds in a variable of this name.
struct InjectionObj {
    std::string name;
    engine::Ref<engine::SceneObject> value;
};
void Describe(engine::Type<InjectionObj>& type);

class LuaBehaviour : public engine::Component, public engine::NotReusable {
public:
    using VoidDelegate = engine::Callback<void(engine::SceneObject* go, int32_t idx)>;

    static void Describe(engine::Type<LuaBehaviour>& type);

    std::string LuaPath;
    std::vector<InjectionObj> Injections;
    VoidDelegate mCellCallBack;

    // Loads the script and returns its table, or null if there is none. Only the first call loads; a failed one isn't
    // repeated.
    engine::Ptr<engine::ScriptTable> InitLua();
    engine::Ptr<engine::ScriptTable> GetEnvTable() const { return scriptEnv; }
    int32_t Index() const { return m_Index; }
    // Calls mCellCallBack with this object and the index.
    void ScrollCellIndex(int32_t idx);
    // Returns the names of the objects from the root down to this one, joined by ".".
    std::string GetPath() const;

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    virtual void OnRegisterEvent();
    virtual void OnRemoveEvent();
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

protected:
    using Function = engine::Callback<void()>;

    Function luaAwake, luaStart, luaUpdate, luaOnEnable, luaOnDisable, luaOnDestroy, luaOnRegisterEvent,
        luaOnRemoveEvent;

private:
    engine::Ptr<engine::ScriptTable> scriptEnv;
    int32_t m_Index = -1;
    bool m_Init = false;
};

}  // namespace QEND
