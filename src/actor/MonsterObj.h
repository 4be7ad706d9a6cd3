// Monsters and bosses.
#pragma once

#include "actor/ActorObj.h"

namespace QEND {

class MonsterObj : public ActorObj {
public:
    static void Describe(engine::Type<MonsterObj>& type) { type.Base<ActorObj>(); }

    bool IsVip = false;  // whom the player has to protect
    void VipIsUnderAttack() {}

    ActorList ListedAs() const override { return ActorList::Monsters; }
};

}  // namespace QEND
