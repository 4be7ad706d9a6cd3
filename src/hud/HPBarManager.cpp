/*
 * Turns game events into bars for characters and names over plants and magic keys, and thins out
 * those names in a crowd. A create event finds the bar by the character's ActorHealth, takes an
 * idle one from the pool of its kind, or makes one from a prefab; later events find the same bar
 * through mActorHPBar and hand the change to it. A destroy event hides the bar and returns it to
 * its pool. The names go the same way, in two maps with server ids as keys. Nothing arrives before
 * RegisterGameEventListener has run. UpdateNameFading runs apart from the events, in the Present
 * phase.
 */
#include "hud/HPBarManager.h"

#include "actor/ActorHealth.h"
#include "actor/ActorMgr.h"
#include "actor/ActorOutfit.h"
#include "actor/OtherPlayer.h"
#include "actor/PetObj.h"
#include "config/ActorConfig.h"
#include "config/ConfigManager.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "data/MagicKeyDataMgr.h"
#include "data/PlayerData.h"
#include "data/RegisterHandler.h"
#include "data/TeamData.h"
#include "engine/base/Find.h"
#include "fx/CameraMgr.h"
#include "hud/FlyPool.h"
#include "motion/ActorState.h"
#include "scene/CollectionObj.h"

namespace QEND {
namespace {

constexpr const char* barRootPath = "UI/Prefabs/HPBar/FirstRes/HPBarRoot";
constexpr int32_t barSortingOrder = 10;
// HPBarBoss has an empty UpdatePosition, so its panel stays wherever CreateHPBar puts it.
constexpr engine::Vec2 bossBarPosition{40, 260};

// A kind without a row here gets no bar, because CreateHPBar then returns null. Three kinds share
// the player prefab, yet their idle bars stay apart, since m_CacheHPBar goes by kind and not by
// prefab.
constexpr std::pair<ActorType, const char*> prefabs[] = {
    {AT_LOCAL_PLAYER, HPBarManager::HPBarPlayerPrefab},
    {AT_MONSTER, HPBarManager::HPBarMonsterPrefab},
    {AT_BOSS, HPBarManager::HPBarBossPrefab},
    {AT_NPC, HPBarManager::HPBarNPCPrefab},
    {AT_PVP_PLAYER, HPBarManager::HPBarPlayerPrefab},
    {AT_REMOTE_PLAYER, HPBarManager::HPBarPlayerPrefab},
    {AT_PET, HPBarManager::HPBarPetPrefab},
};

// Returns the health that an event is about; null if the event has something else. ObjectOf does the same for a
// component.
engine::Ptr<ActorHealth> HealthOf(const EventParameter* parameter) {
    // The kind has to be tested before the record is read. Handlers can therefore pass on whatever
    // has come, even a null parameter, and test only the result.
    if (!parameter || parameter->objParameter.GetKind() != engine::Value::Kind::Record) return nullptr;
    return parameter->objParameter.RecordPtr().As<ActorHealth>();
}
template <class T>
T* ObjectOf(const EventParameter* parameter) {
    if (!parameter || parameter->objParameter.GetKind() != engine::Value::Kind::Object) return nullptr;
    // The cast gives null for an object of another class, so one test in the caller covers a wrong
    // class as well as a missing object.
    return dynamic_cast<T*>(parameter->objParameter.ObjectRef().Get());
}

}  // namespace

void HPBarManager::Describe(engine::Type<HPBarManager>& type) {
    using Self = HPBarManager;
    type.StaticProperties<&Self::Instance>()
        .Constant("HPBarPlayerPrefab", HPBarPlayerPrefab)
        .Constant("HPBarMonsterPrefab", HPBarMonsterPrefab)
        .Constant("HPBarBossPrefab", HPBarBossPrefab)
        .Constant("HPBarNPCPrefab", HPBarNPCPrefab)
        .Constant("HPBarPetPrefab", HPBarPetPrefab)
        .Constant("CollectionInfoPrefab", CollectionInfoPrefab)
        .Constant("MagickeyInfoPrefab", MagickeyInfoPrefab)
        .Properties<&Self::HPBarRoot, &Self::IsHaveBossBar>()
        .Methods<&Self::RegisterGameEventListener, &Self::CreateHPBar, &Self::GetHPBar, &Self::RemoveHPBar,
                 &Self::GetCurObjBar, &Self::GetCollectionInfo, &Self::GetMagicKeyInfo, &Self::RemoveCollectionInfo,
                 &Self::RemoveMagicKeyInfo>();
    type.ScriptOnlyFields<&Self::m_CacheHPBar, &Self::mActorHPBar, &Self::m_HPBarRoot, &Self::m_CacheCollectionInfo,
                          &Self::m_CollectionInfo, &Self::m_CacheMagicKeyInfo, &Self::m_MagicKeyInfo>();
    type.Methods<&Self::OnGameEventCreate, &Self::OnGameEventDestory, &Self::OnGameEventUpdate,
                 &Self::OnGameEventChangeNode, &Self::OnGameEventPKStatus, &Self::OnGameEventCollectInfoCreate,
                 &Self::OnGameEventCollectInfoDestory, &Self::OnGameEventMagickeyInfoCreate,
                 &Self::OnGameEventMagickeyInfoDestroy, &Self::OnBeginLoadScen, &Self::OnChangeHeroTitle,
                 &Self::OnChangeFaction, &Self::onClearUseData, &Self::OnGameEventPetUpdate>();
}

// The callback captures nothing and asks for Instance() on each run, so it holds no pointer to
// this object. The order within the phase matters: fading compares where the names are, so it has
// to come after they have been moved.
HPBarManager::HPBarManager() {
    constexpr int afterAllArePlaced = -9;
    engine::Runtime::Current().OnPhase(engine::Phase::Present, afterAllArePlaced,
                                       [] { Instance().UpdateNameFading(); });
}

HPBarManager& HPBarManager::Instance() { return engine::Shared<HPBarManager>(); }

void HPBarManager::RegisterGameEventListener() {
    RegisterHandler<&HPBarManager::OnGameEventCreate>(GE_HPBAR_CREATE);
    RegisterHandler<&HPBarManager::OnGameEventDestory>(GE_HPBAR_DESTORY);
    RegisterHandler<&HPBarManager::OnGameEventUpdate>(GE_HPBAR_UPDATE);
    RegisterHandler<&HPBarManager::OnGameEventChangeNode>(GE_HPBAR_CHANGENODE);
    RegisterHandler<&HPBarManager::OnGameEventPKStatus>(GE_HPBAR_PKSTATUS);
    RegisterHandler<&HPBarManager::OnGameEventCollectInfoCreate>(GE_COLLECT_INFO_CREATE);
    RegisterHandler<&HPBarManager::OnGameEventCollectInfoDestory>(GE_COLLECT_INFO_DESTORY);
    RegisterHandler<&HPBarManager::OnGameEventMagickeyInfoCreate>(GE_MAGICKEY_INFO_CREATE);
    RegisterHandler<&HPBarManager::OnGameEventMagickeyInfoDestroy>(GE_MAGICKEY_INFO_DESTORY);
    RegisterHandler<&HPBarManager::OnBeginLoadScen>(GE_BEGIN_LOADSCENE);
    RegisterHandler<&HPBarManager::OnChangeHeroTitle>(GE_CC_ChangeHeroTitle);
    RegisterHandler<&HPBarManager::OnChangeFaction>(GE_CC_ChangeFacion);
    RegisterHandler<&HPBarManager::OnPlayerVip>(GE_PLAYER_VIP);
    // onClearUseData calls OnBeginLoadScen, so this event and the loading of a scene both drop the
    // names of magic keys. Neither of them touches the bars or the names of plants.
    RegisterHandler<&HPBarManager::onClearUseData>(GE_CLEANUP_USER_DATA);
    RegisterHandler<&HPBarManager::OnGameEventPetUpdate>(GE_PET_LEVEL_UPDATE);
}

// --- The pools

engine::Transform* HPBarManager::HPBarRoot() {
    // A failed load leaves the member null, so the next call tries again.
    if (!m_HPBarRoot) m_HPBarRoot = MakeHudCanvas(barRootPath, "HPBarRoot", barSortingOrder);
    return m_HPBarRoot.Get();
}

// Takes the item out of the idle list, so that nobody else can get it, and switches it on. The
// result is null if the list has none to give; the caller then makes a new one.
template <class T>
T* HPBarManager::Reuse(IdleList<T>& idle) {
    engine::Ref<T> item = PopLastAlive(idle);
    if (item) item->Owner().SetActive(true);
    return item.Get();
}

// An item may be handed back twice, but it must be in the list only once. With two entries, two
// later calls of Reuse would return the same bar, and two characters would share it.
template <class T>
void HPBarManager::HideForReuse(IdleList<T>& idle, T* item) {
    if (!item) return;
    item->Owner().SetActive(false);
    if (!engine::Contains(idle, item)) idle.push_back(item);
}

HPBar* HPBarManager::CreateHPBar(ActorType kind) {
    const auto* row = engine::Find(prefabs, kind, &std::pair<ActorType, const char*>::first);
    HPBar* bar = row ? MakeChild<HPBar>(row->second, HPBarRoot()) : nullptr;
    // Null here means either that the kind has no row or that no object could be made from the
    // prefab.
    if (!bar) return nullptr;
    // RemoveHPBar chooses the pool by this field, so it must be set before the bar is given out.
    bar->BarType = kind;
    if (kind == AT_BOSS) engine::RectTransform::GetOrConvert(bar->Owner()).SetAnchoredPosition(bossBarPosition);
    return bar;
}

HPBar* HPBarManager::GetHPBar(ActorType kind) {
    // The index operator makes an empty list for a kind that is asked for the first time; Reuse
    // then finds nothing, and a bar is made.
    HPBar* bar = Reuse(m_CacheHPBar[kind]);
    return bar ? bar : CreateHPBar(kind);
}

void HPBarManager::RemoveHPBar(HPBar* bar) {
    if (bar) HideForReuse(m_CacheHPBar[bar->BarType], bar);
}

CollectionInfo* HPBarManager::ReuseOrMakeLabel(IdleList<CollectionInfo>& idle, const char* prefab) {
    CollectionInfo* label = Reuse(idle);
    return label ? label : MakeChild<CollectionInfo>(prefab, HPBarRoot());
}

// --- Bars of characters

HPBar* HPBarManager::FindBarOfEvent(const EventParameter* parameter) const {
    // An event without a health searches for a null key. OnGameEventCreate stores no such key, so
    // the answer is null and the handlers do nothing.
    return engine::Find(mActorHPBar, HealthOf(parameter)).Get();
}

bool HPBarManager::IsHaveBossBar() const {
    // Asks the health in each entry, not the bar, so a boss counts until its destroy event has
    // erased the entry.
    return std::ranges::any_of(mActorHPBar, [](const auto& bar) { return bar.first->ActorType() == AT_BOSS; });
}

HPBar* HPBarManager::GetCurObjBar(int64_t serverId) const {
    ActorObj* actor = serverId > 0 ? CoreEntry::gActorMgr()->GetActorByServerID(serverId) : nullptr;
    return actor ? engine::Find(mActorHPBar, actor->Health).Get() : nullptr;
}

// May come again for a character who has a bar already; that bar is then set up anew instead of a
// second one being taken. The health and its actor must both be there, because the bar is bound to
// the actor's object.
void HPBarManager::OnGameEventCreate(GameEvent, EventParameter* parameter) {
    engine::Ptr<ActorHealth> health = HealthOf(parameter);
    if (!health || !health->Actor) return;
    ActorObj& actor = *health->Actor;
    const auto kind = static_cast<ActorType>(health->ActorType());
    // Only a boss has several sections. With 5 in the column "hpCount" its panel gets five, while
    // the bars of all other kinds get one.
    int32_t sections = 1;
    if (kind == AT_BOSS)
        sections = Column<int32_t>(ConfigManager::Instance().Actor().GetMonsterConfig(actor.ConfigID), "hpCount");

    HPBar* bar = FindBarOfEvent(parameter);
    // Decides two things below: a fresh bar goes on top of the others, and Init gets this as
    // `animated`, so that only a bar that was already shown moves to its new value.
    const bool wasShown = bar;
    if (!wasShown) bar = GetHPBar(kind);
    if (!bar) return;
    mActorHPBar[health] = bar;
    // The bar of somebody who has just come, or whom the player has selected, is drawn over the others.
    const ActorObj* player = CoreEntry::gActorMgr()->MainPlayer.Get();
    if (!wasShown || (player && player->m_SelectTargetObject == &actor)) bar->GetTransform().MakeLast();
    // The starting value for the comparison in OnGameEventUpdate. A bar from the pool still has
    // the health of its last owner, and without this line the first update could pass for a wound.
    bar->Health = health->CurHp();
    bar->Init(&actor.Owner(), health->HPProgress(), sections, wasShown);
    // Above a mount or wings the bar hangs higher. HPBar::Init does that already for the wings of the main player.
    if (actor.Outfit().IsRiding() || (kind != AT_LOCAL_PLAYER && actor.Outfit().HasWing()))
        actor.Outfit().MoveHealthBar();
}

// The bar has to be looked up before the entry is erased, as the entry is the way to it. If there
// is no such bar, both steps do nothing.
void HPBarManager::OnGameEventDestory(GameEvent, EventParameter* parameter) {
    RemoveHPBar(FindBarOfEvent(parameter));
    mActorHPBar.erase(HealthOf(parameter));
}

// Stores the new health for each bar, even if the player has no part in it, so that the comparison
// is right when he selects that character later. From 500 to 450 is a hurt; 480 after that is not,
// but it is stored, so a following 470 is a hurt again.
void HPBarManager::OnGameEventUpdate(GameEvent, EventParameter* parameter) {
    HPBar* bar = FindBarOfEvent(parameter);
    if (!bar) return;
    const auto health = HealthOf(parameter);
    const ActorObj* player = CoreEntry::gActorMgr()->MainPlayer.Get();
    // The actor is tested first. Otherwise a health without an actor would equal an empty
    // selection and count as the player's target.
    const bool concernsPlayer =
        player && health->Actor && (health->Actor == player || health->Actor == player->m_SelectTargetObject);
    // Compares the health itself: its share also falls when the greatest health rises.
    const bool isHurt = health->CurHp() < std::exchange(bar->Health, health->CurHp());
    // Unscaled time, the same clock that UpdateNameFading reads, so slowed or paused game time
    // doesn't stretch the fight.
    if (concernsPlayer && isHurt) m_lastFightTime = UnscaledTime();
    bar->SetValue(health->HPProgress(), true);
}

void HPBarManager::OnGameEventChangeNode(GameEvent, EventParameter* parameter) {
    // A bar that was found proves that the parameter isn't null, so its fields can be read without
    // another test. The handlers below rely on this too.
    if (HPBar* bar = FindBarOfEvent(parameter))
        bar->SetBindNode(parameter->goParameter.Get(), parameter->stringParameter);
}

void HPBarManager::OnGameEventPKStatus(GameEvent, EventParameter* parameter) {
    HPBar* bar = FindBarOfEvent(parameter);
    if (!bar) return;
    ActorObj* actor = HealthOf(parameter)->Actor.Get();
    // The health can still have a bar when its actor is gone.
    if (!actor) return;
    // The player's own state comes from PlayerData, that of others from their own object. Bars of
    // all other kinds, AT_PVP_PLAYER included, stay as they are.
    if (actor->mActorType == AT_LOCAL_PLAYER) bar->InitPKStatus(PlayerData::Instance().CurPKState);
    if (actor->mActorType == AT_REMOTE_PLAYER) bar->InitPKStatus(dynamic_cast<OtherPlayer*>(actor));
}

void HPBarManager::OnChangeHeroTitle(GameEvent, EventParameter* parameter) {
    if (HPBar* bar = FindBarOfEvent(parameter)) bar->ChangeHeroTitle(parameter->stringParameter);
}

void HPBarManager::OnChangeFaction(GameEvent, EventParameter* parameter) {
    if (HPBar* bar = FindBarOfEvent(parameter)) bar->ChangeFaction(parameter->intParameter);
    // Looks at the actor and not at the bar, so the other players get their new colours even if
    // the player himself has no bar at the moment.
    const ActorObj* actor = HealthOf(parameter) ? HealthOf(parameter)->Actor.Get() : nullptr;
    if (!actor || actor->mActorType != AT_LOCAL_PLAYER) return;
    // The colours of all other players depend on the player's own camp.
    for (const auto& [health, bar] : mActorHPBar) {
        // The cast leaves out monsters, NPCs and whoever else isn't an OtherPlayer.
        auto* other = dynamic_cast<OtherPlayer*>(health->Actor.Get());
        if (bar && other) bar->InitPKStatus(other);
    }
}

void HPBarManager::OnPlayerVip(GameEvent, EventParameter*) {
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer; player && player->Health)
        player->Health->OnLordChange();
}

void HPBarManager::OnGameEventPetUpdate(GameEvent, EventParameter* parameter) {
    if (HPBar* bar = FindBarOfEvent(parameter)) bar->SetPetLevel(HealthOf(parameter)->Actor.Get());
}

// --- Names in a crowd

void HPBarManager::UpdateNameFading() {
    // A lower rank is read first, and the steps are far wider than usual depths, so depth decides
    // only within a group. A mate at depth 30 gets -1999970, the player -1000000, a stranger at
    // depth 12 just 12, and a plant at that depth 1000012. Much wider steps would cost precision,
    // since a float near two million resolves only about an eighth.
    constexpr float targetRank = -3e6f, mateRank = -2e6f, ownRank = -1e6f, labelRank = 1e6f;
    const ActorObj* player = CoreEntry::gActorMgr()->MainPlayer.Get();
    const ActorObj* selectedTarget = player ? player->m_SelectTargetObject.Get() : nullptr;
    // During a fight the player's own name is hidden, and those of his pet and his magic key.
    constexpr double fightSeconds = 4;
    // A hurt at second 20 hides the names until second 24. This is worked out before the loop, so
    // a boss strike noticed there takes effect in the next run. The starting value of -100 keeps a
    // new game from beginning with a fight.
    const bool isFighting = player && UnscaledTime() - m_lastFightTime < fightSeconds;
    // Without a player, a missing actor would count as his. That has no effect, because isFighting
    // is false then.
    const auto belongsToPlayer = [&](const ActorObj* actor) {
        const auto* pet = dynamic_cast<const PetObj*>(actor);
        return actor == player || (pet && pet->m_MasterActor == player);
    };
    // A name that is being hidden isn't entered in the list, so it doesn't push aside the names
    // that it covers.
    const auto addOrHide = [&](const engine::Component& item, const engine::Text& name, bool isOwnName, float rank) {
        if (isFighting && isOwnName)
            OverlappingNames::FadeOutStep(name.Owner());
        else
            names.Add(item.GetTransform(), &name, name.Owner(), rank);
    };
    for (const auto& [health, bar] : mActorHPBar) {
        if (!bar || !bar->NameText) continue;
        const ActorObj* actor = health->Actor.Get();
        if (bar->BarType == AT_BOSS) {
            // When a boss strikes, the fight has begun before anybody is hurt.
            if (actor && actor->curActorState() == AS_ATTACK) m_lastFightTime = UnscaledTime();
            // The panel of a boss stands at a fixed place, so its name takes no part in the crowd.
            continue;
        }
        if (actor && WorldOverlay::IsBehindCamera(&actor->Owner())) continue;
        const float depth = bar->GetTransform().LocalPosition().z;
        // The order of the tests matters: a mate whom the player has selected ranks as the target.
        // A bar whose actor is gone ranks with the labels, behind all living characters.
        addOrHide(*bar, *bar->NameText, belongsToPlayer(actor),
                  !actor                                           ? labelRank
                  : actor == selectedTarget                        ? targetRank
                  : actor == player                                ? ownRank
                  : TeamData::Instance().IsInTeam(actor->ServerID) ? mateRank + depth
                                                                   : depth);
    }
    for (const Labels* labels : {&m_CollectionInfo, &m_MagicKeyInfo}) {
        for (const auto& [id, label] : *labels) {
            if (!label || !label->NameText || WorldOverlay::IsBehindCamera(label->m_Owner.Get())) continue;
            // The map is compared as well as the id, because only in m_MagicKeyInfo is the id that
            // of a master.
            const bool isOwnKey = labels == &m_MagicKeyInfo && player && id == player->ServerID;
            addOrHide(*label, *label->NameText, isOwnKey, labelRank + label->GetTransform().LocalPosition().z);
        }
    }
    // Has to come last, when all names of this frame are in the list. It also empties the list for
    // the next run.
    names.FadeStepAndClear();
}

// --- Names of plants and magic keys

void HPBarManager::OnGameEventCollectInfoCreate(GameEvent, EventParameter* parameter) {
    auto* plant = ObjectOf<CollectionObj>(parameter);
    // The server id is the key of the map, so a plant with the id 0 can't be told from others and
    // gets no name.
    if (!plant || plant->ServerID == 0 || plant->Name().empty()) return;
    CollectionInfo* label = engine::Find(m_CollectionInfo, plant->ServerID).Get();
    if (!label) label = GetCollectionInfo();
    if (!label) return;
    m_CollectionInfo[plant->ServerID] = label;
    label->Init(&plant->Owner());
}

void HPBarManager::OnGameEventCollectInfoDestory(GameEvent, EventParameter* parameter) {
    auto* plant = ObjectOf<CollectionObj>(parameter);
    CollectionInfo* label = plant ? engine::Find(m_CollectionInfo, plant->ServerID).Get() : nullptr;
    // If the plant is there again, it keeps its name when its former body goes late.
    if (!label || (label->m_Owner && label->m_Owner != &plant->Owner())) return;
    // The entry must go together with the label. If it stayed, the next create event of this plant
    // would take a label that may hang over another plant by then.
    RemoveCollectionInfo(label);
    m_CollectionInfo.erase(plant->ServerID);
}

void HPBarManager::OnGameEventMagickeyInfoCreate(GameEvent, EventParameter* parameter) {
    auto* master = ObjectOf<ActorObj>(parameter);
    const auto* key = master ? master->Outfit().MagicKey.model.Get() : nullptr;
    // The name hangs over the model of the key, so it is made only when that model is there and
    // visible.
    if (!key || !key->ActiveInHierarchy() || master->ServerID == 0) return;
    CollectionInfo* label = engine::Find(m_MagicKeyInfo, master->ServerID).Get();
    if (!label) label = GetMagicKeyInfo();
    if (!label) return;
    m_MagicKeyInfo[master->ServerID] = label;
    // Runs for a label that was found as well, so a repeated event renews the name after the key
    // or its stars have changed.
    label->Init(master->Outfit().MagicKey.model.Get(), MagicKeyDataMgr::Instance().GetMagickeyName(
                                                           master->Outfit().MagicKey.wantedID, master->Outfit().Stars));
}

void HPBarManager::OnGameEventMagickeyInfoDestroy(GameEvent, EventParameter* parameter) {
    auto* master = ObjectOf<ActorObj>(parameter);
    CollectionInfo* label = master ? engine::Find(m_MagicKeyInfo, master->ServerID).Get() : nullptr;
    // The name may hang over the key of his next body by now.
    const bool hangsOverOtherKey = label && label->m_Owner && label->m_Owner->ActiveInHierarchy() &&
                                   label->m_Owner != master->Outfit().MagicKey.model;
    // A label stays only if its owner still exists, is visible and isn't the key of the master who
    // is leaving. If its owner is gone or hidden, it is removed in any case.
    if (!label || hangsOverOtherKey) return;
    RemoveMagicKeyInfo(label);
    m_MagicKeyInfo.erase(master->ServerID);
}

void HPBarManager::OnBeginLoadScen(GameEvent, EventParameter*) {
    // The map is emptied before the first label is destroyed, so nobody can find a dying label in
    // it. These labels don't go back to the pool; those already idle there are left alone.
    for (const auto& [master, label] : std::exchange(m_MagicKeyInfo, {})) {
        if (label) engine::Runtime::Current().Destroy(&label->Owner());
    }
}

}  // namespace QEND
