// A trap that lies in the map. The server springs it.
#pragma once

#include "actor/Entity.h"

namespace QEND {

class Trap : public Entity {
public:
    static void Describe(engine::Type<Trap>& type);

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    // Returns the object to the pool of effects, not to that of bodies.
    void RecycleObj() override;

    // Does nothing. Only what happens to the victim shows that the trap has sprung.
    void OnTrigger() {}
    void PlayAction(const std::string& clip) { (void)clip; }
    void showDecal() {}
    void hideDecel() {}
};

}  // namespace QEND
