// One hit: who struck whom, with which skill, how hard. Made by the skills and by the server's word, read by whoever
// shows the hit.
#pragma once

#include "engine/object/Ref.h"
#include "engine/type/Type.h"

namespace QEND {

class ActorObj;

enum DamageDisplayType : int32_t {
    DDT_NORMAL = 1,
    DDT_DOUBLE = 2,
    DDT_IMMUNE = 3,
    DDT_MISS = 4,
    DDT_SUCK = 5,
    DDT_BONCE = 6,
    DDT_BUFF = 7
};

class DamageParam : public engine::Record {
public:
    static void Describe(engine::Type<DamageParam>& type);

    int32_t skillID = 0;
    int32_t Flags = 0;  // this and the next two only from the server
    int32_t DamagaType = 0;
    int32_t Damage = 0;
    bool IsClient = true;  // found by this client
    engine::Ref<ActorObj> attackActor;
    engine::Ref<ActorObj> behitActor;
    int32_t weight = 0;              // how hard it shows; 0 = as the skill's row says
    bool isNotUseCurveMove = false;  // it throws nobody back
    float moveTime = 0, moveScale = 0, backScale = 0, flyScale = 0, skyTime = 0;
    bool isUseDamageTransfer = false;

    void clean() { attackActor = behitActor = nullptr; }
};

}  // namespace QEND
