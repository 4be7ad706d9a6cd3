// An object or a class of the host application. The host lets go of it when the last Ptr does, also after a failure.
#pragma once

#include <span>
#include <string_view>

#include "engine/type/Value.h"

namespace engine {

class HostObject : public Record {
public:
    // Arguments and results are texts, truth values, whole numbers and other host objects; no result is none. Both
    // throw HostError.
    virtual Value Call(std::string_view method, std::span<const Value> arguments = {}) = 0;
    virtual Value Get(std::string_view field) = 0;
};

}  // namespace engine
