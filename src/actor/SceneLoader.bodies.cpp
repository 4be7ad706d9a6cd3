// Another body for a player who is here: he has put on other clothes, or is transformed.
#include "actor/SceneLoader.h"
#include "actor/ActorBuffs.h"
#include "actor/ActorForcedMotion.h"
#include "actor/ActorHits.h"
#include "actor/ActorMgr.h"
#include "actor/ObjectPoolManager.h"
#include "actor/OtherPlayer.h"
#include "combat/Buff.h"
#include "combat/BuffMgr.h"
#include "core/CoreEntry.h"
#include "core/IsInWorld.h"
#include "core/Log.h"
#include "fx/SceneEfxPool.h"
#include "motion/ServerMoveAgent.h"
#include "scene/SceneObjMgr.h"

namespace QEND {
namespace {

// Everything that a character keeps when it gets another body.
struct ActorSnapshot {
    explicit ActorSnapshot(ActorObj& old)
        : position(old.GetPosition()),
          angles(old.GetTransform().Angles()),
          attr(old.mBaseAttr),
          isDead(old.IsDeath()),
          lastAttacker(old.Hits().LastAttacker),
          target(old.m_SelectTargetObject),
          path(old.GetRestPathPos()),
          summons(old.m_skillSummonList),
          isHidden(old.m_bStealthState) {
        for (const auto& other : CoreEntry::gActorMgr()->GetAllActors()) {
            if (other && other != &old && other->m_SelectTargetObject == &old) targetedBy.push_back(other);
        }
        for (const auto& buff : old.Buffs().List) {
            if (!buff->bFinished) buffs.push_back(buff->MakeRemainingData());
        }
    }

    void RestoreTo(ActorObj& actor) const {
        actor.GetTransform().SetPosition(position);
        actor.GetTransform().SetAngles(angles);
        actor.ForcedMotion().PutOnGround();  // what held him up there has let him go
        if (attr) actor.mBaseAttr = attr;
        actor.Hits().LastAttacker = lastAttacker;
        actor.m_SelectTargetObject = target;
        for (const auto& buff : buffs) {
            if (actor.Buffs().Find(buff->BufferInstanceID)) continue;  // the server has sent it again
            engine::RunAndLogFailure("a buff", [&] { CoreEntry::gBuffMgr()->AddBuffToNewBody(buff, &actor); });
        }
        actor.m_skillSummonList = summons;
        if (isHidden) actor.OnStealthState(true, false);
        if (isDead && !actor.IsDeath()) actor.ForceDeathState();
        if (!isDead && !path.empty()) {
            if (auto walker = actor.m_move.As<ServerMoveAgent>())
                walker->OnMonsterMoveTo({path.back().x, path.back().z});
            else
                actor.MoveToPos(path.back(), true);
        }
        for (const auto& other : targetedBy) {
            if (!other) continue;
            if (other->IsMainPlayer())
                other->SelectTarget(&actor);
            else
                other->m_SelectTargetObject = &actor;
        }
    }

    engine::Vec3 position, angles;
    engine::Ptr<BaseAttr> attr;
    bool isDead;
    engine::Ref<ActorObj> lastAttacker, target;
    std::vector<engine::Vec3> path;
    std::vector<ActorObj::SummonData> summons;
    bool isHidden;
    std::vector<engine::Ref<ActorObj>> targetedBy;  // those who have the character as their target
    std::vector<engine::Ptr<BuffData>> buffs;
};

}  // namespace

bool SceneLoader::ChangeBody(PlayerObj& oldMainPlayer, int32_t modelID) {
    engine::Ref<PlayerObj> old = &oldMainPlayer;
    const ActorSnapshot snapshot(oldMainPlayer);
    SceneObject* body = CreateGameObject(modelID);
    if (!body) return false;
    auto actors = CoreEntry::gActorMgr();
    actors->Unlist(oldMainPlayer);
    MakeMainPlayer(*body, modelID);
    snapshot.RestoreTo(*actors->MainPlayer);
    // Effects that still play on the old body, such as the glow when he puts something on, move to the new one.
    for (engine::SceneObject* child : old->Owner().Children()) {
        if (child->GetComponent<SceneEfxPool>()) child->GetTransform().SetParent(&body->GetTransform(), false);
    }
    old->RecycleObj();
    actors->MainPlayer->RebindSkillButton();
    return true;
}

void SceneLoader::RefreshBodyAsync(OtherPlayer& oldPlayer) {
    const auto sceneObj = CoreEntry::gSceneObjMgr()->FindRecord(oldPlayer.ServerID);
    if (!sceneObj || sceneObj->attr != oldPlayer.mBaseAttr) return;  // in the next map he appears in his new clothes
    const int32_t model = ModelIDOf(*sceneObj);
    if (model == 0 || model == oldPlayer.resid) return;
    auto loaded = [this, player = InWorldRef(&oldPlayer), sceneObj, model](const engine::Value& data) {
        auto body = engine::FromValue<engine::Ref<SceneObject>>(data);
        if (!body) return log::Warning("加载衣服id:{0}失败", model);
        if (!player || player->mBaseAttr != sceneObj->attr || ModelIDOf(*sceneObj) != model)
            return CoreEntry::gObjPoolMgr()->RecycleObject(model, body);
        const ActorSnapshot snapshot(*player.Get());
        const bool shown = player->Visiable;
        player->RecycleObj();
        auto* next = SpawnWithBody(*sceneObj, *body)->GetComponent<OtherPlayer>();
        snapshot.RestoreTo(*next);
        // ActorDisplayMgr decides anew about real players only.
        if (sceneObj->ObjType != EnEntType_Player && !shown) next->HideModel();
    };
    CreateGameObjectAsync(model, loaded);
}

}  // namespace QEND
