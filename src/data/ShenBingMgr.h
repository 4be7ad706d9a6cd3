// The divine weapons.
#pragma once

#include "config/BagItemConfig.h"
#include "config/ConfigManager.h"

namespace QEND {

class ShenBingMgr {
public:
    static void Describe(engine::Type<ShenBingMgr>& type) {
        type.Static("GetShenBingModelId", &ShenBingMgr::GetShenBingModelId);
    }

    // By its level and 100 for each number of a profession; 0 without a row.
    static int32_t GetShenBingModelId(int32_t magicWeaponId) {
        return Column<int32_t>(ConfigManager::Instance().BagItem().GetShenBingConfig(magicWeaponId), "model");
    }
};

}  // namespace QEND
