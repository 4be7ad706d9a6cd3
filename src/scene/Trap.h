// A trap that lies in the map. The server springs it.
#pragma once

#include "actor/Entity.h"

namespace QEND {

class Trap : public Entity {
public:
    static void Describe(engine::Type<Trap>& type);

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    // Effects come from another pool than bodies.
    void RecycleObj() override;

    // Nothing shows that it has sprung but what happens to its victim.
    void OnTrigger() {}
    void PlayAction(const std::string& clip) { (void)clip; }
    void showDecal() {}
    void hideDecel() {}
};

}  // namespace QEND
