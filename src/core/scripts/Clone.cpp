/*
 * Copies records through the engine's type descriptions, without knowing their classes. A new
 * record comes from the constructor without arguments, and then its described members are read
 * from the source and written to the copy. The deep copy calls itself for members that are records
 * and shares one map of finished copies throughout a call, while the shallow copy writes the same
 * references.
 */
#include "core/scripts/Clone.h"

#include "core/Log.h"

#include <unordered_map>

namespace QEND {
namespace {

using engine::Member;
using engine::Ptr;
using engine::Record;
using engine::TypeInfo;
using engine::Value;

// Creates a record of a class. Returns null when the class has no constructor without arguments.
Ptr<Record> CreateRecord(const TypeInfo& type) {
    // Overloads form a linked list, which is searched for the one without arguments.
    for (const Member* constructor = type.Constructor(); constructor; constructor = constructor->overload.get()) {
        if (constructor->argumentCount == 0) return TypeInfo::Call(*constructor, nullptr, {}).RecordPtr();
    }
    return nullptr;
}

// Visits the class and then its bases. Properties without a setter are left out, as a copy
// couldn't write them.
template <class F>
void ForEachMember(const TypeInfo* type, F&& call) {
    for (; type; type = type->Base()) {
        for (const auto& member : type->Members()) {
            if (member->kind == Member::Kind::Field || (member->kind == Member::Kind::Property && member->set))
                call(*member);
        }
    }
}

// Known copies by their originals: a record that is referred to twice, or that leads back to itself, has one copy.
using Copies = std::unordered_map<Ptr<Record>, Ptr<Record>>;

Ptr<Record> CopyDeep(const Ptr<Record>& source, Copies& copies) {
    if (auto existing = copies.find(source); existing != copies.end()) return existing->second;
    const TypeInfo* type = source ? source->RuntimeType() : nullptr;
    Ptr<Record> copy = type ? CreateRecord(*type) : nullptr;
    // A null source ends here too, with "none" as the name.
    if (!copy) throw engine::TypeMismatch((type ? type->Name() : "none") + " cannot be copied");
    // Must come before the members are copied: if A refers to B and B back to A, the inner call
    // finds A's copy here instead of recursing without end.
    copies.emplace(source, copy);
    void* from = TypeInfo::SelfAddress(source, *type);
    void* to = TypeInfo::SelfAddress(copy, *type);
    ForEachMember(type, [&](const Member& member) {
        try {
            if (member.type->kind != engine::ValueType::Kind::Record) return member.Write(to, member.Read(from));
            Value inner = member.Read(from);
            // A null reference isn't written, so the copy keeps what its constructor put there.
            if (!inner.IsNone()) member.Write(to, CopyDeep(inner.RecordPtr(), copies));
        } catch (const std::exception& failure) {
            // A field that fails is logged and skipped, and the others are still copied. A failing
            // property ends the copy of this record.
            if (member.kind != Member::Kind::Field) throw;
            log::Error(type->Name() + "." + std::string(member.name) + ": " + failure.what());
        }
    });
    return copy;
}

}  // namespace

void Clone::Describe(engine::Type<Clone>& type) {
    type.Constructor<>().Static(
        "Copy", +[](const Value& obj) { return CopyValue(obj, Copy); });
}

Ptr<Record> Clone::Copy(const Ptr<Record>& obj) {
    Copies copies;
    return CopyDeep(obj, copies);
}

Ptr<Record> Clone::CopyShallow(const Ptr<Record>& src) {
    const TypeInfo* type = src ? src->RuntimeType() : nullptr;
    Ptr<Record> copy = type ? CreateRecord(*type) : nullptr;
    if (!copy) return nullptr;
    void* from = TypeInfo::SelfAddress(src, *type);
    void* to = TypeInfo::SelfAddress(copy, *type);
    ForEachMember(type, [&](const Member& member) {
        // Properties are passed over here, so no setter runs.
        if (member.kind == Member::Kind::Field) member.Write(to, member.Read(from));
    });
    return copy;
}

Value Clone::CopyValue(const Value& value, decltype(Copy)& copyRecord) {
    if (value.GetKind() == Value::Kind::Struct) return value;
    const auto record = engine::FromValue<Ptr<Record>>(value);
    const auto* part = dynamic_cast<const engine::PartReference*>(record.Get());
    // A reference to a part is resolved by reading the value at its address; other records go
    // through `copyRecord`.
    return part ? part->Type().read(part->Address()) : engine::ToValue(copyRecord(record));
}

}  // namespace QEND
