// Whom the main player knows, and how he stands to them.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

class FriendData : public engine::Record {
public:
    static void Describe(engine::Type<FriendData>&) {}
    static FriendData& Instance() { return engine::Shared<FriendData>(); }

    bool IsEnemy(int64_t id) const { return (void)id, false; }
    bool IsFriend(int64_t id) const { return (void)id, false; }
};

}  // namespace QEND
