// The main player's data.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class PlayerData : public engine::Record {
public:
    static void Describe(engine::Type<PlayerData>& type);

    static PlayerData& Instance();

    int64_t RoleID = 0;  // 0 until the server has told who plays
};

}  // namespace QEND
