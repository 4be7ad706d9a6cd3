// The classes that can be named from outside the code: by scripts, scenes, templates and host messages. Each folder
// adds its own in its types.cpp.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/type/Type.h"

namespace engine {

class TypeList {
public:
    template <class T>
    TypeList& Add() {
        Add(TypeOf<T>());
        return *this;
    }
    void Add(const TypeInfo& type);

    // Returns a class by its full name ("QEND.InitGame") or, where that is unique, by its short name; null when it
    // isn't listed.
    const TypeInfo* Find(std::string_view name) const;
    const std::vector<const TypeInfo*>& All() const { return all_; }

private:
    std::vector<const TypeInfo*> all_;
    std::unordered_map<std::string_view, const TypeInfo*> byName_;
};

}  // namespace engine
