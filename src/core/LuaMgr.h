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

    // None after the end of the scripts.
    engine::ScriptEnvironment* GetLuaEnv() const;
    // The global table; throws ObjectDestroyed after the end of the scripts.
    engine::Ptr<engine::ScriptTable> Globals() const;

    // Gives what the script returns.
    std::vector<engine::Value> DoString(const std::string& source);
    // Whether there is such a module.
    bool lua_exist(const std::string& filename) const;
    static std::optional<std::string> CustomLoader(const std::string& filename);

    // The living scripted components. The environment outlives this manager until the last of them is gone.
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
        int32_t CurIndex = 0;  // the next scripted component's
        bool canDispose = false;
        std::optional<std::string> lastScript;  // runs before the environment goes
    };
    static State& Scripts();
    static engine::Ptr<engine::TextAsset> FindModule(const std::string& filename, bool quietly);
};

}  // namespace QEND
