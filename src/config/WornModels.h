// The models of what a character wears, by the tables; 0 for none. Ids of fashion come first, 0 stands for nothing
// worn.
#pragma once

#include <cstdint>

namespace QEND {

struct WornModels {
    static int32_t GetClothesModelID(int32_t fashion, int32_t equip, int32_t job, int32_t equipStarMin);
    static int32_t GetWingModelID(int32_t fashion, int32_t equip, int32_t job);
    // The companion on the back.
    static int32_t GetZhanNuModelID(int32_t lev, int32_t prof);
    // `honourWeapon` is a model already.
    static int32_t GetWeaponModelID(int32_t fashion, int32_t honourWeapon, int32_t magicweapon, int32_t equip,
                                    int32_t job);

    // Clothes and fashion shine with the stars of the equipment.
    static int32_t GetEquipStarModelID(int32_t job, int32_t equipStarMin);
    static int32_t GetFashionStar(int32_t equipStarMin);
};

}  // namespace QEND
