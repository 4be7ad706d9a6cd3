#include "actor/ActorObj.h"

namespace QEND {

void ActorObj::Describe(engine::Type<ActorObj>& type) {
    type.Base<Entity>().State("mBaseAttr", &ActorObj::mBaseAttr).State("AutoPathFind", &ActorObj::AutoPathFind);
}

void ActorObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    Entity::Init(resID, configID, serverID, strEnterAction, isNpc);
    if (!mBaseAttr) mBaseAttr = engine::New<BaseAttr>();
}

}  // namespace QEND
