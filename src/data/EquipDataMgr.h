// The main player's equipment.
#pragma once

#include "engine/base/Record.h"

namespace QEND {

class EquipDataMgr : public engine::Record {
public:
    static EquipDataMgr& Instance();

    // How much a level of the equipment's stars makes fashions shine; 0 for an unknown one.
    int32_t GetFashionStar(int32_t equipstarid) const;
};

}  // namespace QEND
