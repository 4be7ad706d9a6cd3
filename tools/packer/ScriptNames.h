// Finds names in scripts that lead nowhere: members that a class of the game or a table doesn't have, objects that no
// template has, and variables that nobody sets. It follows what comes out of the game's classes, and tables whose names
// all stand in scripts, through variables and calls. Of what only the running game knows it tells just names that
// nobody gives to anything and that are like one that is known there.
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

class ScriptNames {
public:
    using Tell = std::function<void(const std::string& path, size_t line, const std::string& problem)>;

    explicit ScriptNames(const engine::TypeList& types) : types_(types) {}

    // It has to be free of syntax errors.
    void AddScript(const std::string& path, std::vector<LuaWord> words) { scripts_[path].words = std::move(words); }
    // A component of this class runs the script, which finds these objects in it.
    void AddOwner(const std::string& path, const std::string& type, const std::set<std::string>& objects);
    // One in a template or a scene.
    void AddObject(const std::string& name) { objects_.insert(name); }
    // Rows of the game's tables may have it, even if none does.
    void AddColumn(const std::string& name) { given_.insert(name); }
    // A table of the game that no script writes, which is told already.
    void AddTable(const std::string& name) { globals_.members.emplace(name, ScriptValue{ScriptValue::Kind::Nil}); }
    // Once all are there. Each name is told once in a script.
    void Check(const Tell& tell);

private:
    friend class ScriptReader;

    struct Script {
        std::vector<LuaWord> words;
        std::set<std::string> types;                // of the components that run it, if any do
        std::set<std::string> objects;              // that it finds in them
        bool hasOwnGlobals = false;                 // as only components run it
        std::map<std::string, int> globals;         // these, with their lines
        ScriptValue given{ScriptValue::Kind::Nil};  // to whoever requires it
    };

    void AddKnownNames();
    void CheckCalledNames(const Tell& tell) const;

    const engine::TypeList& types_;
    std::map<std::string, Script> scripts_;
    std::set<std::string> objects_;                // of all templates and scenes
    std::set<std::string> known_;                  // names that the game, Lua or some script gives to anything
    std::set<std::string> usual_;                  // words that these have, or that stand in scripts more than once
    std::set<std::string> read_;                   // globals and members that some script uses
    std::set<std::string> asked_;                  // names of which scripts ask whether they are there
    std::set<std::string> given_;                  // to tables of which only the running game knows all
    NamedTable globals_;                           // that all scripts see
    std::map<std::string, NamedTable> libraries_;  // of Lua
    std::map<const LuaWord*, NamedTable> tables_;  // by their brackets
    // Variables that are set again, by the words that declare them, in all that they are set to.
    std::map<const LuaWord*, ScriptValue> changed_;
    // The functions of scripts by name, ".Part" for the member of a table, each with the arguments that it takes for
    // the path of an object.
    std::map<std::string, std::map<const LuaWord*, std::set<size_t>>> functions_;
};

}  // namespace packer
