#include "engine/type/TypeList.h"

namespace engine {

void TypeList::Add(const TypeInfo& type) {
    auto [known, added] = byName_.emplace(type.Name(), &type);
    if (!added) return;
    all_.push_back(&type);
    // Two classes of one short name can only be told by their full names.
    if (type.ShortName() != type.Name()) {
        auto [shortName, first] = byName_.emplace(type.ShortName(), &type);
        if (!first && shortName->second != &type && shortName->second && shortName->second->Name() != type.ShortName())
            shortName->second = nullptr;
    }
    // Scripts write the names of a class's enumerations: `Text.Alignment.Left`.
    for (const auto& member : type.Members()) {
        if (member->type && member->type->kind == ValueType::Kind::Enum) Add(member->type->type());
    }
}

const TypeInfo* TypeList::Find(std::string_view name) const {
    auto found = byName_.find(name);
    return found == byName_.end() ? nullptr : found->second;
}

}  // namespace engine
