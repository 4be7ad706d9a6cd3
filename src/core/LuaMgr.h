// The one script environment of the game: runs "Lua/main" when it is made, finds modules in the content, and is ticked
// once a second of game time. Reached through CoreEntry::gLuaMgr.
#pragma once

#include <map>

#include "engine/assets/TextAsset.h"
#include "engine/object/Component.h"
#include "engine/script/ScriptEnvironment.h"

namespace QEND {

class LuaBehaviour;

class LuaMgr : public engine::Component {
public:
    static constexpr float GCInterval = 1.0f;

    static void Describe(engine::Type<LuaMgr>& type);

    static engine::Ref<LuaMgr> Instance();

    // Null once the scripts have ended.
    engine::ScriptEnvironment* GetLuaEnv() const;
    // The global table; throws ObjectDestroyed after the end of the scripts.
    engine::Ptr<engine::ScriptTable> Globals() const;

    // Runs Lua source and returns its results.
    std::vector<engine::Value> DoString(const std::string& source);
    // Returns whether there is a module with this name, such as "Lua/main".
    bool lua_exist(const std::string& filename) const;
    // Returns the source of a module, or nothing when it is missing.
    static std::optional<std::string> CustomLoader(const std::string& filename);

    // Register the living scripted components. The scripts end with this manager, but not before the last of these
    // components.
    static void AddLua(LuaBehaviour& lua);
    static void RemoveLua(LuaBehaviour& lua);
    static void DisposeLua();

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    friend class LuaBehaviour;

    struct State {
        std::unique_ptr<engine::ScriptEnvironment> luaEnv;
        std::map<int32_t, engine::Ref<LuaBehaviour>> luaObjects;
        double lastGCTime = 0;
        int32_t CurIndex = 0;  // the index of the next scripted component
        bool canDispose = false;
        // The source of "Lua/Dispose", which runs before the environment ends.
        std::optional<std::string> disposeScript;
    };
    static State& SharedState();
    static engine::Ptr<engine::TextAsset> LoadModuleScript(const std::string& pathWithoutExtension, bool quietly);
};

}  // namespace QEND
