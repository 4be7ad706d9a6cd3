// A table of the scripts in native code: a live reference, not a copy.
//
//     auto row = environment.Globals()->Get<Ptr<ScriptTable>>("t_monster")->Get<Ptr<ScriptTable>>(1001);
//     int level = row->Get<int32_t>("level");
//     auto rewards = row->Get<std::vector<int32_t>>("rewards");
//     auto start = environment.Globals()->Get<Callback<bool()>>("InitGame");
//     auto rows = environment.Globals()->Get<std::map<int32_t, Ptr<ScriptTable>>>("t_skill");
//
// A missing value reads as 0, false, null or empty. A value of the wrong kind throws TypeMismatch; whole numbers cut
// fractions. Reading a key goes through the metatable, as it does in scripts; `Length`, `Keys` and `ForEachPair` look
// at the table alone. Main thread only; after the end of its environment a table throws ObjectDestroyed.
#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/type/Type.h"

namespace engine {

class ScriptState;

class ScriptTable : public ValueSource {
public:
    // For ScriptState, which has made the reference. ScriptEnvironment makes new tables.
    ScriptTable(Ptr<ScriptState> state, int reference);
    ~ScriptTable() override;
    ScriptTable(const ScriptTable&) = delete;

    template <class T>
    T Get(std::string_view key) const {
        if constexpr (std::same_as<T, bool>)
            return Bool(key);
        else if constexpr (std::integral<T>)
            return FromValue<T>(Int(key));
        else if constexpr (std::floating_point<T>)
            return static_cast<T>(Number(key));
        else if constexpr (std::same_as<T, std::string>)
            return Text(key);
        else
            return As<T>(At(key), key);
    }
    template <class T>
    T Get(int64_t key) const {
        return As<T>(At(key), "item " + std::to_string(key));
    }
    // Reads the value at a dotted path such as "ConfigData.ConstsConfig.NameToValue"; a missing step reads as a missing
    // value.
    template <class T>
    T GetPath(std::string_view path) const {
        return As<T>(AtPath(path), path);
    }
    template <class T>
    void Set(std::string_view key, const T& value) {
        SetValue(ToValue(std::string(key)), ToValue(value));
    }
    template <class T>
    void Set(int64_t key, const T& value) {
        SetValue(key, ToValue(value));
    }
    // Sets the value at a dotted path. All steps but the last have to be tables.
    template <class T>
    void SetPath(std::string_view path, const T& value) {
        size_t dot = path.rfind('.');
        if (dot == std::string_view::npos) return Set(path, value);
        auto owner = GetPath<Ptr<ScriptTable>>(path.substr(0, dot));
        if (!owner) throw TypeMismatch(std::string(path.substr(0, dot)) + " is no table");
        owner->Set(path.substr(dot + 1), value);
    }

    // The length of the array part, as `#table` counts.
    int64_t Length() const;
    // The keys: numbers, then texts, both sorted, so that their order follows from the content alone; then all others.
    std::vector<Value> Keys() const;
    void ForEachArrayItem(const std::function<void(const Value& item)>& each) const override;
    void ForEachPair(const std::function<void(const Value& key, const Value& item)>& each) const override;

    void SetMetatable(const Ptr<ScriptTable>& metatable);
    // Releases the table, even if others still hold this record, which then reads as null.
    void Release();

    // Pushes the table onto the stack of its scripts. Throws TypeMismatch when `scripts` is another environment.
    void Push(ScriptState& scripts) const;

private:
    template <class T>
    static T As(const Value& value, std::string_view context) {
        if (value.GetKind() == Value::Kind::None) return T{};
        try {
            return T(FromValue<T>(value));
        } catch (const TypeMismatch& mismatch) {
            ThrowMismatch(context, mismatch);
        }
    }
    [[noreturn]] static void ThrowMismatch(std::string_view context, const TypeMismatch& mismatch);

    int64_t Int(std::string_view key) const;
    double Number(std::string_view key) const;
    bool Bool(std::string_view key) const;
    std::string Text(std::string_view key) const;
    Value At(std::string_view key) const;
    Value At(int64_t key) const;
    Value AtPath(std::string_view path) const;
    void SetValue(const Value& key, const Value& value);
    template <class T, class ConvertTop>
    T ReadOfType(std::string_view key, int expected, ConvertTop&& convertTop) const;

    Ptr<ScriptState> state_;
    int reference_;
};

}  // namespace engine
