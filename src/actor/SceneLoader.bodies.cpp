// Another body for a player who is here: he has put on other clothes, or is transformed.
#include "actor/SceneLoader.h"
#include "actor/ActorBuffs.h"
#include "actor/ActorHits.h"
#include "actor/ActorMgr.h"
#include "actor/ActorThrows.h"
#include "actor/ObjectPoolManager.h"
#include "actor/OtherPlayer.h"
#include "combat/Buff.h"
#include "combat/BuffMgr.h"
#include "core/CoreEntry.h"
#include "core/IsHere.h"
#include "core/Log.h"
#include "fx/SceneEfxPool.h"
#include "motion/ServerMoveAgent.h"
#include "scene/SceneObjMgr.h"

namespace QEND {
namespace {

// Everything that a character keeps when it gets another body.
struct Kept {
    explicit Kept(ActorObj& old)
        : position(old.GetPosition()),
          angles(old.GetTransform().Angles()),
          attr(old.mBaseAttr),
          dead(old.IsDeath()),
          hitBy(old.Hits().By),
          target(old.m_SelectTargetObject),
          way(old.GetRestPathPos()),
          summons(old.m_skillSummonList),
          hides(old.m_bStealthState) {
        for (const auto& other : CoreEntry::gActorMgr()->GetAllActors()) {
            if (other && other != &old && other->m_SelectTargetObject == &old) aiming.push_back(other);
        }
        for (const auto& buff : old.Buffs().List) {
            if (!buff->bFinished) buffs.push_back(buff->WithTimeLeft());
        }
    }

    void GiveTo(ActorObj& actor) const {
        actor.GetTransform().SetPosition(position);
        actor.GetTransform().SetAngles(angles);
        actor.Throws().Land();  // what held him up there has let him go
        if (attr) actor.mBaseAttr = attr;
        actor.Hits().By = hitBy;
        actor.m_SelectTargetObject = target;
        for (const auto& buff : buffs) {
            if (actor.Buffs().Find(buff->BufferInstanceID)) continue;  // the server has sent it again
            engine::Guard("a buff", [&] { CoreEntry::gBuffMgr()->HandOver(buff, &actor); });
        }
        actor.m_skillSummonList = summons;
        if (hides) actor.OnStealthState(true, false);
        if (dead && !actor.IsDeath()) actor.LieDead();
        if (!dead && !way.empty()) {
            if (auto walker = actor.m_move.As<ServerMoveAgent>())
                walker->OnMonsterMoveTo({way.back().x, way.back().z});
            else
                actor.MoveToPos(way.back(), true);
        }
        for (const auto& other : aiming) {
            if (!other) continue;
            if (other->IsMainPlayer())
                other->SelectTarget(&actor);
            else
                other->m_SelectTargetObject = &actor;
        }
    }

    engine::Vec3 position, angles;
    engine::Ptr<BaseAttr> attr;
    bool dead;
    engine::Ref<ActorObj> hitBy, target;
    std::vector<engine::Vec3> way;
    std::vector<ActorObj::SummonData> summons;
    bool hides;
    std::vector<engine::Ref<ActorObj>> aiming;  // those who have the character as their target
    std::vector<engine::Ptr<BuffData>> buffs;
};

}  // namespace

bool SceneLoader::ChangeBody(PlayerObj& player, int32_t modelID) {
    engine::Ref<PlayerObj> old = &player;
    const Kept kept(player);
    SceneObject* body = CreateGameObject(modelID);
    if (!body) return false;
    auto actors = CoreEntry::gActorMgr();
    actors->Forget(player);
    BecomePlayer(*body, modelID);
    kept.GiveTo(*actors->MainPlayer);
    // Effects that still play on the old body, such as the glow when he puts something on, move to the new one.
    for (engine::SceneObject* child : old->Owner().Children()) {
        if (child->GetComponent<SceneEfxPool>()) child->GetTransform().SetParent(&body->GetTransform(), false);
    }
    old->RecycleObj();
    actors->MainPlayer->RebindSkillButton();
    return true;
}

void SceneLoader::ChangeBody(OtherPlayer& player) {
    const auto being = CoreEntry::gSceneObjMgr()->Find(player.ServerID);
    if (!being || being->attr != player.mBaseAttr) return;  // in the next map he appears in his new clothes
    const int32_t model = BodyOf(*being);
    if (model == 0 || model == player.resid) return;
    auto loaded = [this, player = WhileHere(&player), being, model](const engine::Value& data) {
        auto body = engine::FromValue<engine::Ref<SceneObject>>(data);
        if (!body) return log::Warning("加载衣服id:{0}失败", model);
        if (!player || player->mBaseAttr != being->attr || BodyOf(*being) != model)
            return CoreEntry::gObjPoolMgr()->RecycleObject(model, body);
        const Kept kept(*player.Get());
        const bool shown = player->Visiable;
        player->RecycleObj();
        auto* next = Enter(*being, *body)->GetComponent<OtherPlayer>();
        kept.GiveTo(*next);
        // ActorDisplayMgr decides anew about real players only.
        if (being->ObjType != EnEntType_Player && !shown) next->HideModel();
    };
    CreateGameObjectAsync(model, loaded);
}

}  // namespace QEND
