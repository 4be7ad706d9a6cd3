// The player's settings, which are kept when the program ends: whole numbers, fractions and texts by key, in one
// readable file. Only for the main thread. Callers store true and false as 1 and 0.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <variant>

#include "engine/type/Type.h"

namespace engine {

class Preferences {
public:
    // Scripts use the Preferences of the running game.
    static void Describe(Type<Preferences>& type);

    // The Preferences of the running game, as `Shared<Preferences>()` makes them. Their file lies in the persistent
    // folder; without such a folder, they are kept in memory only.
    Preferences();
    // A file that cannot be read is logged, and gets a name that ends in ".broken". Values that could be read are kept.
    explicit Preferences(std::string path);
    Preferences(const Preferences&) = delete;
    Preferences& operator=(const Preferences&) = delete;
    ~Preferences() { Save(); }

    // The Get functions return `fallback` if the key has no value, or one of another kind. They store nothing.
    int32_t GetInt(std::string_view key, int32_t fallback = 0) const { return Get(key, fallback); }
    float GetFloat(std::string_view key, float fallback = 0) const { return Get(key, fallback); }
    std::string GetText(std::string_view key, std::string fallback = {}) const { return Get(key, std::move(fallback)); }

    void SetInt(std::string_view key, int32_t value) { Set(key, value); }
    // Only finite numbers can be kept. Any other is logged and changes nothing.
    void SetFloat(std::string_view key, float value);
    void SetText(std::string_view key, std::string value) { Set(key, std::move(value)); }

    bool Has(std::string_view key) const { return values_.find(key) != values_.end(); }
    void Delete(std::string_view key);

    // Writes the file if something has changed. Returns false after a failure, which is logged; the old file is still
    // whole then, and the next call tries again.
    bool Save();

private:
    using Value = std::variant<int32_t, float, std::string>;

    template <class T>
    T Get(std::string_view key, T fallback) const {
        auto found = values_.find(key);
        const T* value = found == values_.end() ? nullptr : std::get_if<T>(&found->second);
        return value ? *value : std::move(fallback);
    }
    void Set(std::string_view key, Value value);
    void Load();

    const std::string path_;
    std::map<std::string, Value, std::less<>> values_;
    bool hasUnsavedChanges_ = false;
};

}  // namespace engine
