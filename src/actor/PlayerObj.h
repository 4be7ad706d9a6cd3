// The main player: the one character that the player steers.
#pragma once

#include "actor/ActorObj.h"

namespace QEND {

class PlayerObj : public ActorObj {
public:
    static void Describe(engine::Type<PlayerObj>& type) { type.Base<ActorObj>(); }

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    float GetColliderRadius() const override;
};

}  // namespace QEND
