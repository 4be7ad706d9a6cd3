#include "actor/ActorObj.h"

#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "engine/animation/ClipPlayer.h"

namespace QEND {

void ActorObj::Describe(engine::Type<ActorObj>& type) {
    type.Base<Entity>().State("mBaseAttr", &ActorObj::mBaseAttr).State("AutoPathFind", &ActorObj::AutoPathFind);
}

void ActorObj::Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc) {
    if (const ConfigRow& model = ConfigManager::Instance().Common().GetModelConfig(resID)) {
        enterAction = model->Get<std::string>("san_born");
        mActorType = static_cast<ActorType>(model->Get<int32_t>("type"));
        float size = model->Get<float>("size") / 10000;
        GetTransform().SetLocalScale({size, size, size});
    }
    // Its shadow is as wide as it is now.
    Entity::Init(resID, configID, serverID, strEnterAction, isNpc);
    if (!mBaseAttr) mBaseAttr = engine::New<BaseAttr>();
    if (auto* clips = Owner().FindBelow<engine::ClipPlayer>()) clips->Play("stand");
}

}  // namespace QEND
