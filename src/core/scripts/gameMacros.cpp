/*
 * Publishes the compile-time limits of the struct under their own names; each text is written
 * apart from its value, so both must change together.
 */
#include "core/scripts/gameMacros.h"

namespace QEND {

void gameMacros::Describe(engine::Type<gameMacros>& type) {
    type.Constant("RES_SKILL_NAME_LEN", RES_SKILL_NAME_LEN)
        .Constant("RES_SKILL_INTRODUCE_LEN", RES_SKILL_INTRODUCE_LEN)
        .Constant("RES_PATH_LEN", RES_PATH_LEN)
        .Constant("MAX_SPECIAL_SKILL_NUM", MAX_SPECIAL_SKILL_NUM)
        .Constant("RES_CREATE_NAME_LEN", RES_CREATE_NAME_LEN)
        .Constant("MAX_SKILL_COMBO_KEY_NUM", MAX_SKILL_COMBO_KEY_NUM);
}

}  // namespace QEND
