// An object or a class of the host application. The host frees it when the last `Ptr` to this record is gone, also
// after a failure.
#pragma once

#include <span>
#include <string_view>

#include "engine/base/Errors.h"
#include "engine/host/HostError.h"
#include "engine/type/ValueType.h"

namespace engine {

class HostObject : public Record {
public:
    // Calls a method. Arguments and results are texts, true or false, whole numbers and other host objects; without a
    // result, it returns none. Both functions throw HostError.
    virtual Value Call(std::string_view method, std::span<const Value> arguments = {}) = 0;
    virtual Value Get(std::string_view field) = 0;
};

// The result of `Call` or `Get` as a T. Throws HostError when it is of another kind.
template <class T>
T ConvertHostResult(const Value& result) {
    try {
        return FromValue<T>(result);
    } catch (const TypeMismatch& failure) {
        throw HostError(std::string("the host answers with something else: ") + failure.what());
    }
}

}  // namespace engine
