// Finds names in scripts that lead nowhere: members that a class of the game or a table doesn't have, objects that no
// template has, and variables that nobody sets. It follows what comes out of the game's classes, and tables whose names
// all stand in scripts, through variables and calls. Where only the running game knows the names, it reports just those
// that nobody gives to anything and that are like a known one.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/type/TypeList.h"
#include "packer/LuaText.h"
#include "packer/ScriptValue.h"

namespace packer {

class ScriptNameChecks {
public:
    using ReportFunction = std::function<void(const std::string& path, size_t line, const std::string& problem)>;

    explicit ScriptNameChecks(const engine::TypeList& types) : types_(types) {}

    // Adds a script, which has to be free of syntax errors.
    void AddScript(const std::string& path, std::vector<LuaToken> tokens) { scripts_[path].tokens = std::move(tokens); }
    // Notes that a component of this class runs the script, which finds these objects in it.
    void AddOwner(const std::string& scriptPath, const std::string& type, const std::set<std::string>& injectedObjects);
    // Adds the name of an object in a template or a scene.
    void AddSceneObject(const std::string& name) { objects_.insert(name); }
    // Adds a column that rows of the game's tables may have, even if none does.
    void AddColumn(const std::string& name) { givenNames_.insert(name); }
    // Notes a table of the game that no script writes, which has been reported already.
    void IgnoreMissingTable(const std::string& name) {
        globals_.members.emplace(name, ScriptValue{ScriptValue::Kind::Nil});
    }
    // Reports the names that lead nowhere, each once in a script. Everything has to be added before.
    void Check(const ReportFunction& report);

private:
    friend class ScriptReader;

    struct Script {
        std::vector<LuaToken> tokens;
        std::set<std::string> types;                      // classes of the components that run it, if any do
        std::set<std::string> objects;                    // names of the objects that it finds in them
        bool hasOwnGlobals = false;                       // only components run it, so its globals are its own
        std::map<std::string, int> globals;               // its own globals, with their lines
        ScriptValue returnValue{ScriptValue::Kind::Nil};  // the value that `require` returns for it
    };

    void PrepareCheck();
    void ReportMistypedCallbacks(const ReportFunction& report) const;

    const engine::TypeList& types_;
    std::map<std::string, Script> scripts_;
    std::set<std::string> objects_;      // of all templates and scenes
    std::set<std::string> knownNames_;   // names that the game, Lua or some script gives to anything
    std::set<std::string> usualNames_;   // the known names, and words that stand in scripts more than once
    std::set<std::string> readNames_;    // globals and members that some script uses
    std::set<std::string> testedNames_;  // names for which scripts test whether they are there
    std::set<std::string> givenNames_;   // names that scripts and columns give to tables whose members aren't all known
    NamedTable globals_;                 // the globals that all scripts see
    std::map<std::string, NamedTable> libraries_;   // the libraries of Lua
    std::map<const LuaToken*, NamedTable> tables_;  // tables in scripts, by their opening brackets
    // Variables that are set again, by the words that declare them, with what is sure of all their values.
    std::map<const LuaToken*, ScriptValue> reassignedVariables_;
    // The functions of scripts by name, ".Part" for the member of a table, each with the indexes of the arguments that
    // it takes for the path of an object.
    std::map<std::string, std::map<const LuaToken*, std::set<size_t>>> functions_;
};

}  // namespace packer
