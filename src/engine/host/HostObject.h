// An object or a class of the host application. The host lets go of it when the last Ptr does, also after a failure.
#pragma once

#include <span>
#include <string_view>

#include "engine/base/Errors.h"
#include "engine/host/HostError.h"
#include "engine/type/ValueType.h"

namespace engine {

class HostObject : public Record {
public:
    // Arguments and results are texts, truth values, whole numbers and other host objects; no result is none. Both
    // throw HostError.
    virtual Value Call(std::string_view method, std::span<const Value> arguments = {}) = 0;
    virtual Value Get(std::string_view field) = 0;
};

// What it has answered, as T. Throws HostError when it is anything else.
template <class T>
T HostResult(const Value& answer) {
    try {
        return FromValue<T>(answer);
    } catch (const TypeMismatch& failure) {
        throw HostError(std::string("the host answers with something else: ") + failure.what());
    }
}

}  // namespace engine
