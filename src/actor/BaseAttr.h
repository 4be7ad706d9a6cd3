// The figures of a character: level, health, strength.
#pragma once

#include "engine/base/Record.h"

namespace QEND {

class BaseAttr : public engine::Record {
public:
    int32_t Level = 0;
    int32_t Prof = 0;  // the profession, from 1
};

}  // namespace QEND
