// A small table of values by key for scripts, kept as one JSON object in a file of the game's persistent folder. For
// any thread.
#pragma once

#include <mutex>
#include <string>

#include "core/CheckedGamePath.h"
#include "engine/text/OrderedMap.h"
#include "engine/type/Type.h"

namespace QEND {

class ConfigBase : public engine::Record {
public:
    static void Describe(engine::Type<ConfigBase>& type);
    // `fileName` begins with "/". Nothing is read yet.
    explicit ConfigBase(const std::string& fileName);

    void init() { load(); }
    // Adds the values of the file: whole numbers of 32 bits, fractions, texts and truth values. Throws for a file that
    // is no JSON object.
    void load();
    void save();
    void saveToFile(const std::string& path);
    std::string makeJsonString();

    // Returns an empty value for a missing key.
    engine::Value GetData(const std::string& key);
    template <class T>
    T GetData(const std::string& key, T defaultValue) {
        engine::Value value = GetData(key);
        return value.IsNone() ? defaultValue : engine::FromValue<T>(value);
    }
    // An empty value removes the key.
    void setData(const std::string& key, const engine::Value& value);
    void Flush() { save(); }
    // Empties the table and the file.
    void resetGame();

private:
    void SaveToCheckedPath(GameFile path);

    const std::string m_file;
    std::recursive_mutex m_lock;
    engine::OrderedMap<std::string, engine::Value> m_config;
};

// The game's own table, "/config.json".
class ConfigMgr : public ConfigBase {
public:
    static void Describe(engine::Type<ConfigMgr>& type);
    static ConfigMgr& Instance();
    ConfigMgr() : ConfigBase("/config.json") {}
};

class ConfigDownLoads : public ConfigBase {
public:
    static void Describe(engine::Type<ConfigDownLoads>& type);
    using ConfigBase::ConfigBase;
};

}  // namespace QEND
