#include "actor/PlayerObj.h"

#include "engine/physics/CharacterController.h"

namespace QEND {

void PlayerObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    ActorObj::Init(resID, configID, serverID, strEnterAction, isNpc);
    mActorType = AT_LOCAL_PLAYER;
    mBaseAttr->InitFromPlayerData();
}

float PlayerObj::GetColliderRadius() const {
    auto* body = GetComponent<engine::CharacterController>();
    return body ? body->Radius() * GetTransform().LocalScale().x : 0.5f;
}

}  // namespace QEND
