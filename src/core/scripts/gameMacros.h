// Lengths of the text fields in resource records, and limits of skills.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

struct gameMacros {
    static void Describe(engine::Type<gameMacros>& type);

    static constexpr int32_t RES_SKILL_NAME_LEN = 32;
    static constexpr int32_t RES_SKILL_INTRODUCE_LEN = 128;
    static constexpr int32_t RES_PATH_LEN = 256;
    static constexpr int32_t MAX_SPECIAL_SKILL_NUM = 5;
    static constexpr int32_t RES_CREATE_NAME_LEN = 64;
    static constexpr int32_t MAX_SKILL_COMBO_KEY_NUM = 5;
};

}  // namespace QEND
