// A character in the world: a player, a monster, somebody to talk to, a pet.
#pragma once

#include "actor/BaseAttr.h"
#include "actor/Entity.h"

namespace QEND {

class ActorObj : public Entity {
public:
    static void Describe(engine::Type<ActorObj>& type);

    engine::Ptr<BaseAttr> mBaseAttr;  // from the first Init on
    bool AutoPathFind = false;        // it is being led along a path

    // Where it stands; other systems are told unless `bSendEvent` is false.
    void StopMove(bool) { AutoPathFind = false; }

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
};

}  // namespace QEND
