// Stores what features keep for a role, for a map or for the world: one value of each type.
#pragma once

#include <any>
#include <typeindex>
#include <unordered_map>

#include "engine/base/Find.h"

namespace sample {

class FeatureData {
public:
    template <class T>
    T& GetOrAdd() {
        std::any& value = values_[typeid(T)];
        if (!value.has_value()) value = T();
        return *std::any_cast<T>(&value);
    }
    // Returns null as long as nothing has called `GetOrAdd<T>`.
    template <class T>
    const T* Find() const {
        return std::any_cast<T>(engine::Find(values_, std::type_index(typeid(T))));
    }

private:
    std::unordered_map<std::type_index, std::any> values_;
};

}  // namespace sample
