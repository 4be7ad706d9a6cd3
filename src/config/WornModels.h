// Returns the models of the things that a character wears, from the tables; 0 for no model. A fashion, if its id isn't
// 0, hides the equipment under it. Without clothes or a weapon (0) the profession's first ones are shown.
#pragma once

#include <cstdint>

namespace QEND {

struct WornModels {
    static int32_t GetClothesModelID(int32_t fashion, int32_t equip, int32_t job, int32_t equipStarMin);
    static int32_t GetWingModelID(int32_t fashion, int32_t equip, int32_t job);
    // Returns the model of the companion on the character's back.
    static int32_t GetZhanNuModelID(int32_t lev, int32_t prof);
    // `honourWeapon` is the id of a model, not of an item.
    static int32_t GetWeaponModelID(int32_t fashion, int32_t honourWeapon, int32_t magicweapon, int32_t equip,
                                    int32_t job);

    // Returns the model of shining clothes, when all equipment has so many stars; 0 when they don't shine.
    static int32_t GetEquipStarModelID(int32_t job, int32_t equipStarMin);
    // Returns how strongly a fashion shines then; 0 when it doesn't.
    static int32_t GetFashionStar(int32_t equipStarMin);
};

}  // namespace QEND
