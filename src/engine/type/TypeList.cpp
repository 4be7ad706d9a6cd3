#include "engine/type/TypeList.h"

#include "engine/base/Find.h"

namespace engine {

void TypeList::Add(const TypeInfo& type) {
    const TypeInfo*& known = byName_[type.Name()];
    if (known && known->Name() == type.Name()) return;
    known = &type;  // also in place of one that only has this short name
    all_.push_back(&type);
    // Two classes with the same short name can only be found by their full names.
    if (type.ShortName() != type.Name()) {
        auto [shortName, first] = byName_.emplace(type.ShortName(), &type);
        if (!first && shortName->second != &type && shortName->second && shortName->second->Name() != type.ShortName())
            shortName->second = nullptr;
    }
    // The base is listed, too, so that its static members can be reached by its own name.
    if (type.Base()) Add(*type.Base());
    // Scripts write the names of a class's enumerations: `Text.Alignment.Left`.
    auto addEnumeration = [this](const ValueType& used) {
        if (used.kind == ValueType::Kind::Enum) Add(used.type());
    };
    for (const auto& member : type.Members()) {
        if (member->type) addEnumeration(*member->type);
        for (const Member* form = member.get(); form; form = form->overload.get()) {
            for (size_t i = 0; i < form->argumentCount; ++i) addEnumeration(form->takes[i]());
        }
    }
}

const TypeInfo* TypeList::Find(std::string_view name) const { return engine::Find(byName_, name); }

}  // namespace engine
