// References to lists, maps and larger plain values that scripts hold. Each use finds the address anew, since the item
// of a list moves when the list grows, and a getter may return another list next time.
#pragma once

#include "engine/type/Type.h"

namespace engine {

// A field of an object, a record or another place.
class FieldPart : public PartReference {
public:
    FieldPart(Value owner, const TypeInfo& declaredIn, const Member& member);
    void* Address() const override;

private:
    const TypeInfo* declaredIn_;
    const Member* member_;
};

// An item of a list, or the value of a map's key.
class ItemPart : public PartReference {
public:
    ItemPart(Ptr<PartReference> owner, Value key);
    void* Address() const override;

private:
    const PartReference* list_;
    Value key_;
};

// The result of a getter or another function that returns a reference. Each use calls the function again.
class ResultPart : public PartReference {
public:
    ResultPart(Value self, const TypeInfo& declaredIn, const Member& member, std::vector<Value> arguments);
    void* Address() const override;

private:
    const TypeInfo* declaredIn_;
    const Member* member_;
    mutable std::vector<Value> arguments_;
};

}  // namespace engine
