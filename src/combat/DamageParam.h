// One hit: who struck whom, with which skill, how hard. Created when a blow lands here, and when the server reports a
// hit.
#pragma once

#include "engine/object/Ref.h"
#include "engine/type/Type.h"
#include "net/msg/Skill.h"

namespace QEND {

class ActorObj;

class DamageParam : public engine::Record {
public:
    static void Describe(engine::Type<DamageParam>& type);

    int32_t skillID = 0;
    int32_t Damage = 0;    // only from the server
    bool IsClient = true;  // found by this client
    engine::Ref<ActorObj> attackActor;
    engine::Ref<ActorObj> behitActor;
    int32_t weight = 0;              // how hard; 0 = by the skill's row, 1 in the air
    bool isNotUseCurveMove = false;  // throws nobody back in the air

    // The rest is for scripts. The server sends `Flags` and `DamagaType`; nothing here sets the others.
    int32_t Flags = 0, DamagaType = 0;
    float moveTime = 0, moveScale = 0, backScale = 0, flyScale = 0, skyTime = 0;
    bool isUseDamageTransfer = false;

    void clean() { attackActor = behitActor = nullptr; }
};

}  // namespace QEND
