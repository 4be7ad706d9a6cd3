// What is known of a class while the program runs: its name, its base, and members that are read, written and called by
// their names. Type.h tells how a class is described.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/base/Errors.h"
#include "engine/type/ValueType.h"

namespace engine {

// Which of the frame's hooks a component class has; only those are called.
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

// The arguments of one call; makes no more values than there are.
class Arguments {
public:
    static constexpr size_t Most = 16;

    Arguments() {}
    ~Arguments() { Cut(0); }
    Arguments(const Arguments&) = delete;

    // Makes the next one in its place from what `make` gives.
    template <class F>
    void Make(F&& make) {
        if (count_ == Most) throw TypeMismatch("too many arguments");
        new (First() + count_) Value(make());
        ++count_;
    }
    template <class... V>
    void Add(V&&... value) {
        Make([&] { return Value(std::forward<V>(value)...); });
    }
    void Cut(size_t count) {
        while (count_ > count) std::destroy_at(First() + --count_);
    }
    size_t Count() const { return count_; }
    Value* First() { return reinterpret_cast<Value*>(bytes_); }
    std::span<const Value> All() { return {First(), count_}; }

private:
    alignas(Value) std::byte bytes_[Most * sizeof(Value)];
    size_t count_ = 0;
};

// How a function is called with values. All of one signature share this, whatever classes they belong to.
struct Signature {
    using Call = Value (*)(const void* target, void* self, Value* arguments);

    // `target` leads to the pointer to the function; `self` is an Object*, a Record* or the plain value's address, as
    // the class is.
    Call call = nullptr;
    // Of what gives a reference to a list, map or larger plain value: its present place. Never called for others.
    void* (*locate)(const void* target, void* self, Value* arguments) = nullptr;
    // The type of what a call gives besides the outgoing arguments; none when that is nothing.
    const ValueType& (*result)() = nullptr;
    const ValueType& (*const* takes)() = nullptr;  // the type of each argument
    uint8_t arguments = 0;
    bool constant = false;  // the place that `locate` gives may only be read
    uint32_t outgoing = 0;  // bit n: argument n is written by the call and comes back as a further result
};

struct Member : Signature {
    enum class Kind : uint8_t { Field, Property, Method, StaticProperty, StaticMethod, Constructor };

    std::string_view name;
    Kind kind;
    bool stored = false;              // content files may set it and copies take it over
    const ValueType* type = nullptr;  // of a field or property, and of what `locate` gives
    ptrdiff_t offset = 0;             // of a field
    Signature::Call set = nullptr;    // of a property
    std::vector<Value> defaults;      // for the last arguments; the value of a constant

    // The pointers to the function, and to the one that sets a property.
    alignas(16) std::array<std::byte, 16> target{}, setter{};
    std::shared_ptr<Member> overload;  // of the same name; behind its own a class has those of its base

    void* Address(void* self) const { return static_cast<std::byte*>(self) + offset; }
    Value Call(void* self, Value* arguments) const { return call(target.data(), self, arguments); }
    void* Locate(void* self, Value* arguments) const { return locate(target.data(), self, arguments); }
    Value Read(void* self) const {
        if (kind == Kind::Field) return type->read(Address(self));
        return call ? Call(self, nullptr) : defaults.front();
    }
    void Write(void* self, const Value& value) const;
    bool Writable() const { return kind == Kind::Field || set; }
};

// What only the compiler knows of a class, besides its members.
struct Nature {
    uint32_t hooks = 0;
    // Make an object or a record of this class, or none when it is abstract or needs arguments.
    Object* (*makeObject)() = nullptr;
    // What a reference to one that is gone leads to; none for most classes, whose use fails then.
    Object* (*standIn)() = nullptr;
    Ptr<Record> (*makeRecord)() = nullptr;
    // Of records that belong to the object that holds them, so that a copy of that gets its own; else none.
    Ptr<Record> (*copyRecord)(const Record& record) = nullptr;
};

class TypeInfo : public Nature {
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

    // Own members first, then those of the bases; none when missing.
    const Member* Find(std::string_view name) const;
    // The own members in the order of their description, overloads behind their first.
    const std::vector<std::unique_ptr<Member>>& Members() const { return members_; }
    const Member* Constructor() const { return constructor_.get(); }

    bool Has(Hook hook) const { return hooks >> static_cast<int>(hook) & 1; }

    // Enumerations.
    const std::vector<std::pair<std::string, int64_t>>& Names() const { return names_; }
    std::optional<int64_t> NumberOf(std::string_view name) const;
    std::string_view NameOf(int64_t number) const;
    bool TakesAnyNumber() const { return anyNumber_; }

    // Whether some form of a method can be called with so many arguments.
    static bool Takes(const Member& member, size_t count);
    // Whether some form takes these arguments.
    static bool Takes(const Member& member, Arguments& arguments);
    // The overload that takes these arguments best; what they leave out at the end is filled in.
    static const Member& Choose(const Member& member, Arguments& arguments);
    // Calls the best overload of `member` with the given arguments; results beyond the first are the outgoing ones.
    static Value Call(const Member& member, void* self, std::span<const Value> arguments,
                      std::vector<Value>* further = nullptr);
    // The address that members of `type` take for the thing in `value`: throws when it is gone or of another class.
    static void* Self(const Value& value, const TypeInfo& type);

private:
    friend class Description;
    friend class TypeSlot;

    TypeInfo();
    // A method with other arguments than the base's of that name stands beside it and does not hide it.
    void AddFormsOfBase();

    std::string name_;
    const TypeInfo* base_ = nullptr;
    uint32_t id_;
    std::vector<std::unique_ptr<Member>> members_;
    std::unordered_map<std::string_view, Member*> byName_;
    std::shared_ptr<Member> constructor_;
    std::vector<std::pair<std::string, int64_t>> names_;
    bool anyNumber_ = false;
};

}  // namespace engine
