// Plain objects that code and scripts share: messages, items, settings rows. `New<T>(...)` makes one, and all `Ptr<T>`
// to it own it together. References to scene objects and components are `Ref<T>` (Ref.h) instead.
#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <utility>

namespace engine {

class Object;
class TypeInfo;
template <class T>
const TypeInfo& TypeOf();

namespace detail {
[[noreturn]] void ThrowEmptyPtr();
}

class Record {
public:
    Record() = default;
    Record(const Record&) {}
    Record& operator=(const Record&) { return *this; }
    virtual ~Record() = default;

    // The class that New made, or none for a record that is a member or a local variable.
    const TypeInfo* RuntimeType() const { return type_; }

    // Whether the record was released, as an asset is whose bundle was closed with all its assets. Conditions,
    // comparisons with null and scripts take it for none then; `->` still reaches it.
    bool IsReleased() const { return released_; }
    // Returns how many `Ptr` refer to this record; for caches that drop what nobody else uses.
    int32_t OwnerCount() const { return owners_.load(std::memory_order_relaxed); }
    // Returns the object that stands for this record where an object is needed: the root of a template; none for other
    // records.
    virtual Object* RootObject() const { return nullptr; }

    // Makes a method out of a free function that takes the record first, for callers that need a method:
    // `&Record::Call<function, Argument>`.
    template <auto function, class... A>
    void Call(A... arguments) {
        function(*this, std::move(arguments)...);
    }

protected:
    void MarkReleased() { released_ = true; }

private:
    template <class T>
    friend class Ptr;
    template <class T, class... Arguments>
    friend auto New(Arguments&&... arguments);

    void AddOwner() const { owners_.fetch_add(1, std::memory_order_relaxed); }
    bool TryAddOwner() const {
        int32_t owners = owners_.load(std::memory_order_relaxed);
        while (owners > 0 && !owners_.compare_exchange_weak(owners, owners + 1, std::memory_order_relaxed)) {
        }
        return owners > 0;
    }
    void RemoveOwner() const {
        if (owners_.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
    }

    mutable std::atomic<int32_t> owners_{0};
    bool released_ = false;
    const TypeInfo* type_ = nullptr;
};

// A reference to a record, which belongs to all its `Ptr` together. Any thread may copy and drop one. As a condition,
// it is false for none and for a released record; Stored() is false only for none. Using none throws, since a script
// may have emptied a field.
template <class T>
class Ptr {
public:
    using Element = T;

    Ptr() = default;
    Ptr(std::nullptr_t) {}
    // `record` must have been made by New (or be null): taking `this` inside a record's own method is fine then.
    explicit Ptr(T* record) : record_(record) { AddOwner(); }
    Ptr(const Ptr& other) : record_(other.record_) { AddOwner(); }
    Ptr(Ptr&& other) noexcept : record_(std::exchange(other.record_, nullptr)) {}
    template <std::derived_from<T> U>
    Ptr(const Ptr<U>& other) : record_(other.Get()) {
        AddOwner();
    }
    template <std::derived_from<T> U>
    Ptr(Ptr<U>&& other) : record_(other.Release()) {}
    ~Ptr() { RemoveOwner(); }

    Ptr& operator=(Ptr other) noexcept {
        std::swap(record_, other.record_);
        return *this;
    }

    // For lists that know records without owning them: returns none if the last `Ptr` to the record is just going. The
    // lock of the list has to hold back the record's destructor.
    static Ptr ShareIfOwned(T* record) {
        Ptr owned;
        if (record && static_cast<const Record*>(record)->TryAddOwner()) owned.record_ = record;
        return owned;
    }

    T* Get() const { return record_; }
    T& operator*() const { return *operator->(); }
    T* operator->() const {
        if (!record_) [[unlikely]]
            detail::ThrowEmptyPtr();
        return record_;
    }
    explicit operator bool() const { return record_ && !static_cast<const Record*>(record_)->IsReleased(); }
    bool Stored() const { return record_ != nullptr; }

    // The same record as a derived class, or none if it is not of that class.
    template <class U>
    Ptr<U> As() const {
        return Ptr<U>(dynamic_cast<U*>(record_));
    }

    // Returns the record and forgets it, without counting one owner less: for moving into a `Ptr` of another class.
    T* Release() { return std::exchange(record_, nullptr); }

    template <class U>
    bool operator==(const Ptr<U>& other) const {
        return record_ == other.Get();
    }
    bool operator==(std::nullptr_t) const { return !*this; }

private:
    void AddOwner() const {
        if (record_) static_cast<const Record*>(record_)->AddOwner();
    }
    void RemoveOwner() const {
        if (record_) static_cast<const Record*>(record_)->RemoveOwner();
    }

    T* record_ = nullptr;
};

template <class T, class... Arguments>
auto New(Arguments&&... arguments) {
    static_assert(std::derived_from<T, Record>);
    T* record = new T(std::forward<Arguments>(arguments)...);
    static_cast<Record*>(record)->type_ = &TypeOf<T>();
    return Ptr<T>(record);
}

}  // namespace engine

template <class T>
struct std::hash<engine::Ptr<T>> {
    size_t operator()(const engine::Ptr<T>& record) const { return std::hash<const void*>()(record.Get()); }
};
