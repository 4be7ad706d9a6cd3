/*
 * Finds the current address of a list, map or struct inside another value. A part keeps its owner
 * and the way from there to the value, not the address; an ItemPart asks its list for its address
 * first, so a chain of parts resolves from the outermost owner inwards.
 */
#include "engine/script/Parts.h"

namespace engine {
namespace {

// A part is read-only when the part that owns it is, so this passes down through nested parts.
bool IsConstant(const Value& owner) {
    if (owner.GetKind() != Value::Kind::Record) return false;
    auto* reference = dynamic_cast<const PartReference*>(owner.RecordPtr().Get());
    return reference && reference->IsReadOnly();
}

const ValueType& TypeIn(const Member& member) {
    return member.type->innerType ? member.type->innerType() : *member.type;
}

}  // namespace

FieldPart::FieldPart(Value owner, const TypeInfo& declaredIn, const Member& member)
    : PartReference(std::move(owner), nullptr, TypeIn(member)), declaredIn_(&declaredIn), member_(&member) {
    isReadOnly_ = IsConstant(owner_);
}

void* FieldPart::Address() const {
    void* address = member_->Address(TypeInfo::SelfAddress(owner_, *declaredIn_));
    if (member_->type->innerAddress) address = member_->type->innerAddress(address);
    if (!address) throw ObjectDestroyed();
    return address;
}

ItemPart::ItemPart(Ptr<PartReference> owner, Value key)
    : PartReference(Ptr<Record>(owner), nullptr, owner->Type().element()), list_(owner.Get()), key_(std::move(key)) {
    // The owner in the base class keeps the list that the plain pointer `list_` names.
    isReadOnly_ = list_->IsReadOnly();
}

void* ItemPart::Address() const {
    void* address = list_->Type().at(list_->Address(), key_);
    // The item or key may have been removed since the script got this part.
    if (!address) throw ObjectDestroyed();
    return address;
}

ResultPart::ResultPart(Value self, const TypeInfo& declaredIn, const Member& member, std::vector<Value> arguments)
    : PartReference(std::move(self), nullptr, *member.type),
      declaredIn_(&declaredIn),
      member_(&member),
      arguments_(std::move(arguments)) {
    isReadOnly_ = member.isResultReadOnly;
}

void* ResultPart::Address() const {
    // Static members have no owner to take an address from.
    bool needsSelf = member_->kind == Member::Kind::Method || member_->kind == Member::Kind::Property;
    return member_->CallForAddress(needsSelf ? TypeInfo::SelfAddress(owner_, *declaredIn_) : nullptr,
                                   arguments_.data());
}

}  // namespace engine
