/*
 * Gives each listed NPC a mark and shows its sign when the quest state for that NPC is Done.
 * OnFirstFrame registers for quest updates and makes marks for the NPCs who are there already;
 * OnModelEventUpdate and OnModelRemoveUpdate serve those who come and go later. A mark isn't
 * destroyed when its NPC leaves but switched off, and the same server id gets it back through
 * serverByScripts.
 */
#include "hud/HeadTypeLogo.h"

#include "actor/ActorMgr.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "data/RegisterHandler.h"
#include "data/TaskMgr.h"
#include "engine/base/Find.h"
#include "engine/object/Runtime.h"

namespace QEND {
namespace {

// A newer HeadTypeLogo overwrites the reference in OnCreated, so the latest one wins.
struct LatestLogo {
    engine::Ref<HeadTypeLogo> owner;
};

}  // namespace

void HeadLogoItem::Describe(engine::Type<HeadLogoItem>& type) {
    using Self = HeadLogoItem;
    type.Base<WorldOverlay>()
        .Fields<&Self::wenhao, &Self::wenhao_gray>()
        .ScriptOnlyFields<&Self::obj, &Self::configId, &Self::serverId, &Self::pointNode>()
        .Methods<&Self::Set, &Self::RefreshShowState, &Self::Remove>();
}

void HeadTypeLogo::Describe(engine::Type<HeadTypeLogo>& type) {
    using Self = HeadTypeLogo;
    type.Base<engine::Component>()
        .StaticProperties<&Self::Instance>()
        .Fields<&Self::logoPrefab, &Self::grid>()
        .ScriptOnlyFields<&Self::serverByScripts>()
        .Methods<&Self::CreatLogo, &Self::OnTaskEventUpdate, &Self::OnModelEventUpdate, &Self::OnModelRemoveUpdate>();
}

// --- One mark

engine::Transform& HeadLogoItem::FindMarkAnchor(const ActorObj& actor) {
    engine::Transform* node = actor.GetTransform().FindChild("E_top");
    return node ? *node : actor.GetTransform();
}

void HeadLogoItem::Set(ActorObj* actor, int32_t npcId, int64_t _sId) {
    if (!actor) return;
    obj = actor;
    configId = npcId;
    serverId = _sId;
    // Kept, so that UpdatePosition needn't search the body each time. The mark is moved at once,
    // or it would show at its former place until the next update.
    pointNode = &FindMarkAnchor(*actor);
    Owner().SetName(std::to_string(npcId));
    GetTransform().SetPosition(pointNode->Position());
    RefreshShowState();
}

void HeadLogoItem::RefreshShowState() {
    // Asks by the config id, so two NPCs with the same config show the same state.
    if (wenhao) wenhao->SetActive(TaskMgr::Instance().CheckNpcWithTaskState(configId) == TaskMgr::Done);
}

void HeadLogoItem::UpdatePosition() {
    // If the node is gone, the mark stays where it was last.
    if (pointNode) GetTransform().SetPosition(pointNode->Position());
}

void HeadLogoItem::Remove() { engine::Runtime::Current().Destroy(this); }

// --- All of them

HeadTypeLogo* HeadTypeLogo::Instance() { return engine::Shared<LatestLogo>().owner.Get(); }

void HeadTypeLogo::OnCreated() { engine::Shared<LatestLogo>().owner = this; }

void HeadTypeLogo::OnFirstFrame() {
    RegisterHandler<&HeadTypeLogo::OnTaskEventUpdate>(GE_CC_TaskUpdate, *this);
    CreatLogo();
}

void HeadTypeLogo::CreatLogo() {
    // NPCs who have a mark already keep it.
    for (const auto& npc : CoreEntry::gActorMgr()->GetAllNPCActors()) OnModelEventUpdate(npc.Get());
}

void HeadTypeLogo::MakeMark(ActorObj& actor) {
    if (!logoPrefab) return;
    engine::SceneObject* mark = engine::Runtime::Current().Copy(logoPrefab->Root());
    // The mark is scaled like its NPC.
    mark->GetTransform().SetParent(&HeadLogoItem::FindMarkAnchor(actor));
    // Scale 1 below the anchor means the anchor's own size, which the mark keeps when it moves to
    // `grid`. With an anchor scaled to 2 and a `grid` of scale 1, its local scale ends up as 2.
    mark->GetTransform().SetLocalScale({1, 1, 1});
    mark->GetTransform().SetParent(grid ? &grid->GetTransform() : nullptr);
    mark->SetActive(true);
    auto* item = mark->GetComponent<HeadLogoItem>();
    // A copy without a HeadLogoItem couldn't be steered, so it is destroyed. Nothing is stored
    // then, and the next event for this NPC tries again.
    if (!item) return engine::Runtime::Current().Destroy(mark);
    item->Set(&actor, actor.ConfigID, actor.ServerID);
    serverByScripts[actor.ServerID] = item;
}

void HeadTypeLogo::OnTaskEventUpdate(GameEvent, EventParameter*) {
    for (const auto& [id, item] : serverByScripts) {
        if (item) item->RefreshShowState();
    }
}

void HeadTypeLogo::OnModelEventUpdate(ActorObj* actor) {
    if (!actor || actor->ListedAs() != ActorList::NPCs) return;
    engine::Ref<HeadLogoItem> item = engine::Find(serverByScripts, actor->ServerID);
    if (!item) return MakeMark(*actor);
    item->Owner().SetActive(true);
    // Binds the mark to the new body, as the server id may have come back with another actor.
    item->Set(actor, actor->ConfigID, actor->ServerID);
}

void HeadTypeLogo::OnModelRemoveUpdate(ActorObj* actor) {
    engine::Ref<HeadLogoItem> item = actor ? engine::Find(serverByScripts, actor->ServerID) : nullptr;
    // The character's next body may have the mark already when the last one goes.
    if (item && (!item->obj || item->obj == actor)) item->Owner().SetActive(false);
}

}  // namespace QEND
