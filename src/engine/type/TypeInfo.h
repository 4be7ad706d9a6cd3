// The description of a class at run time: its name, its base, and members that are read, written and called by their
// names. Type.h tells how a class is described.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/base/Errors.h"
#include "engine/type/ValueType.h"

namespace engine {

// The hooks of components that the runtime calls, each only for classes that override it.
enum class Hook : uint8_t {
    FirstFrame,
    Frame,
    LateFrame,
    LevelLoaded,
    TriggerEnter,
    TriggerExit,
    Pause,
    Quit,
    Draw,
    Count
};

// The arguments of one call. Constructs only as many values as there are arguments.
class Arguments {
public:
    static constexpr size_t MaxCount = 16;

    Arguments() {}
    ~Arguments() { ShortenTo(0); }
    Arguments(const Arguments&) = delete;

    // Adds the value that `make` returns, constructed in its place. Throws TypeMismatch when there are `MaxCount`
    // already.
    template <class F>
    void AddResultOf(F&& make) {
        if (count_ == MaxCount) throw TypeMismatch("too many arguments");
        new (First() + count_) Value(make());
        ++count_;
    }
    template <class... V>
    void Add(V&&... value) {
        AddResultOf([&] { return Value(std::forward<V>(value)...); });
    }
    void ShortenTo(size_t count) {
        while (count_ > count) std::destroy_at(First() + --count_);
    }
    size_t Count() const { return count_; }
    Value* First() { return reinterpret_cast<Value*>(bytes_); }
    std::span<const Value> All() { return {First(), count_}; }

private:
    alignas(Value) std::byte bytes_[MaxCount * sizeof(Value)];
    size_t count_ = 0;
};

// How a function is called with Values. Functions with the same signature share this, whatever classes they belong to.
struct Signature {
    using Call = Value (*)(const void* target, void* self, Value* arguments);

    // `target` is the address of the function pointer; `self` is an Object*, a Record* or the address of a plain value,
    // depending on the class.
    Call call = nullptr;
    // Calls a function that returns a reference to a list, a map or a larger plain value, and gives its address. Null
    // for other functions, and for those that also take such a reference.
    void* (*callForAddress)(const void* target, void* self, Value* arguments) = nullptr;
    // The type of the function's result; null when it returns nothing.
    const ValueType& (*result)() = nullptr;
    const ValueType& (*const* takes)() = nullptr;  // the type of each argument
    uint8_t argumentCount = 0;
    bool isResultReadOnly = false;  // the result of `callForAddress` may only be read
    uint32_t outputMask = 0;        // bit n: argument n is written by the call and comes back as a further result
};

struct Member : Signature {
    enum class Kind : uint8_t { Field, Property, Method, StaticProperty, StaticMethod, Constructor };

    std::string_view name;
    Kind kind;
    bool isSettableInContent = false;  // content files may set it and copies take it over
    const ValueType* type = nullptr;   // of a field or property, and of the result of `callForAddress`
    ptrdiff_t offset = 0;              // of a field
    Signature::Call set = nullptr;     // of a property
    std::vector<Value> defaults;       // for the last arguments; the value of a constant

    // The function pointer, and that of the function that sets a property.
    alignas(16) std::array<std::byte, 16> target{}, setter{};
    std::shared_ptr<Member> overload;  // next one with the same name: first the class's own, then those of its base

    void* Address(void* self) const { return static_cast<std::byte*>(self) + offset; }
    Value Call(void* self, Value* arguments) const { return call(target.data(), self, arguments); }
    void* CallForAddress(void* self, Value* arguments) const { return callForAddress(target.data(), self, arguments); }
    Value Read(void* self) const {
        if (kind == Kind::Field) return type->read(Address(self));
        return call ? Call(self, nullptr) : defaults.front();
    }
    void Write(void* self, const Value& value) const;
    bool IsWritable() const { return kind == Kind::Field || set; }
};

// Facts about a class that come from its C++ code and not from its description: its hooks, and how its objects or
// records are made and copied.
struct ClassTraits {
    uint32_t hooks = 0;
    // `makeObject` and `makeRecord` create an object or a record of this class. Null when it is abstract or needs
    // arguments.
    Object* (*makeObject)() = nullptr;
    // Returns the object that is used in place of one that is gone. Null for most classes: there, using a reference to
    // a destroyed object throws.
    Object* (*standIn)() = nullptr;
    Ptr<Record> (*makeRecord)() = nullptr;
    // Copies a record that belongs to the object that holds it, when that object is copied. Null for records that the
    // copies go on sharing.
    Ptr<Record> (*copyRecord)(const Record& record) = nullptr;
};

class TypeInfo : public ClassTraits {
public:
    // "QEND.EventMgr", "QEND.EventMgr.EventNode": namespace, dot, class.
    const std::string& Name() const { return name_; }
    std::string_view ShortName() const { return std::string_view(name_).substr(name_.rfind('.') + 1); }
    const TypeInfo* Base() const { return base_; }
    uint32_t Id() const { return id_; }
    bool Is(const TypeInfo& other) const {
        for (const TypeInfo* type = this; type; type = type->base_) {
            if (type == &other) return true;
        }
        return false;
    }

    // Returns the member with this name, of the class itself or else of a base; null when there is none.
    const Member* Find(std::string_view name) const;
    // The own members in the order of their description, overloads behind their first.
    const std::vector<std::unique_ptr<Member>>& Members() const { return members_; }
    const Member* Constructor() const { return constructor_.get(); }

    bool OverridesHook(Hook hook) const { return hooks >> static_cast<int>(hook) & 1; }

    // The names of an enumeration's values. Empty for all other types.
    const std::vector<std::pair<std::string, int64_t>>& EnumNames() const { return enumNames_; }
    std::optional<int64_t> NumberOf(std::string_view name) const;
    std::string_view NameOf(int64_t number) const;
    bool AcceptsUnnamedNumbers() const { return acceptsUnnamedNumbers_; }

    // Whether some form of a method can be called with so many arguments.
    static bool AcceptsArguments(const Member& member, size_t count);
    // Whether some form takes these arguments.
    static bool AcceptsArguments(const Member& member, Arguments& arguments);
    // Returns the overload that fits these arguments best, and adds the arguments that the call leaves out at the end.
    // Throws TypeMismatch when none fits.
    static const Member& ChooseOverload(const Member& member, Arguments& arguments);
    // Calls the overload of `member` that fits the arguments best, and returns its result. `writtenArguments` gets the
    // arguments that the function has written.
    static Value Call(const Member& member, void* self, std::span<const Value> arguments,
                      std::vector<Value>* writtenArguments = nullptr);
    // Returns the address that members of `type` need for the object, record or plain value in `value`. Throws when it
    // is gone or of another class.
    static void* SelfAddress(const Value& value, const TypeInfo& type);

private:
    friend class Description;
    friend class TypeSlot;

    TypeInfo();
    // Adds the methods of the base as overloads to those of the same name in this class, unless they take the same
    // arguments.
    void AddOverloadsOfBase();

    std::string name_;
    const TypeInfo* base_ = nullptr;
    uint32_t id_;
    std::vector<std::unique_ptr<Member>> members_;
    std::unordered_map<std::string_view, Member*> byName_;
    std::shared_ptr<Member> constructor_;
    std::vector<std::pair<std::string, int64_t>> enumNames_;
    bool acceptsUnnamedNumbers_ = false;
};

}  // namespace engine
