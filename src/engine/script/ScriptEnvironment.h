// The scripts of one game: a Lua 5.4 environment that sees every described class. One per game, on its main thread.
//
//     ScriptEnvironment scripts;
//     scripts.AddLoader([](const std::string& module) { return ReadScript(module); });
//     scripts.Run("require 'Lua/main'");
//     auto start = scripts.Globals()->Get<Callback<bool()>>("InitGame");
//
// Besides Lua's own library, scripts have `Native`, `IsAlive`, and the modules "rapidjson", "lpeg" and "protobuf.c"
// (Modules.h). docs/scripts.md tells how they use the classes of the game. `print` and warnings go to the log. They
// have no byte code, no C modules and only a part of `debug`, as these could corrupt the program's memory.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/script/ScriptTable.h"

namespace engine {

class ScriptEnvironment {
public:
    ScriptEnvironment();
    ~ScriptEnvironment();
    ScriptEnvironment(const ScriptEnvironment&) = delete;

    // Returns the source text of a module that `require` does not know yet; none = the next loader is asked.
    using Loader = std::function<std::optional<std::string>(const std::string& module)>;
    void AddLoader(Loader loader);

    // Runs source text and returns its results. Its globals are those of all scripts, or `environment`. `chunkName`
    // names the text in errors: "@Lua.UI.Bag" shows as Lua.UI.Bag. Throws ScriptError with the traceback, or
    // ObjectDestroyed when a script used a dead object.
    std::vector<Value> Run(std::string_view source, const std::string& chunkName = "chunk",
                           const Ptr<ScriptTable>& environment = nullptr);

    Ptr<ScriptTable> Globals();
    Ptr<ScriptTable> NewTable();

    // Frees the tables and functions of the scripts that native code has let go of. Call it from time to time.
    void FreeReleasedReferences();
    // Runs one small step of the garbage collector, however much memory the scripts hold. The collector also runs by
    // itself while scripts use memory.
    void StepGarbageCollector();
    double MemoryKilobytes();

    // Ends the scripts; inside a script call, as soon as it has returned. From now on every callback made from their
    // functions throws ObjectDestroyed, and so does this environment.
    void Dispose();

private:
    Ptr<ScriptState> State() const;

    Ptr<ScriptState> state_;
};

}  // namespace engine
