/*
 * Does the single steps of the automatic fight: watching his health, getting and drinking a
 * potion, finding an enemy, going there and striking. Each step starts with a look at the present
 * state or a request to the server, and then tells by its `Update` whether the sequence waits,
 * goes on or ends. Requests are answered by events, to which a step listens only while it runs.
 * The last two steps call `OnStuck` when they get nowhere; this leads to `GiveUpTarget`, whose
 * list keeps the next searches from picking the same enemy or place again.
 */
#include "combat/AutoLeaves.h"

#include <algorithm>

#include "actor/ActorCasts.h"
#include "actor/ActorCooldowns.h"
#include "actor/ActorHits.h"
#include "actor/ActorMgr.h"
#include "actor/MorphMgr.h"
#include "combat/ArenaMgr.h"
#include "combat/AutoAIMgr.h"
#include "config/BagItemConfig.h"
#include "config/ConfigManager.h"
#include "config/GameDBMgr.h"
#include "config/MapConfig.h"
#include "config/ShopConfig.h"
#include "config/SkillConfig.h"
#include "core/Clock.h"
#include "core/CoreEntry.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "core/Log.h"
#include "core/LogMgr.h"
#include "data/BagData.h"
#include "data/PlayerData.h"
#include "data/RegisterHandler.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/base/Find.h"
#include "engine/math/Number.h"
#include "engine/object/Runtime.h"
#include "motion/IMoveAgent.h"
#include "motion/SceneDataMgr.h"
#include "motion/ServerPositionConverter.h"
#include "net/Send.h"
#include "net/msg/Activity.h"

namespace QEND::AutoAI {
namespace {

using engine::Vec3;

// Seconds.
constexpr float answerTimeout = 5;     // how long he waits for an answer of the server
constexpr double unhurtTimeout = 10;   // until he gives up a target that nothing hurts
constexpr double stuckTimeout = 1;     // until he gives up a target to which no way leads
constexpr double givenUpSeconds = 10;  // until he tries a target again that he has given up

constexpr size_t maxPositions = 50;
constexpr float samePositionDistance = 2;  // the server answers in whole units
constexpr float nearDistance = 3;          // how near he goes to a target
constexpr float maxFloorDifference = 3;    // a greater difference in height means another floor

// The settings that all AutoAIFindTarget of a game share.
struct SearchSettings {
    float gap = 1;
    bool wild = false;
    std::optional<std::vector<int32_t>> dungeonTypes;
};
SearchSettings& SharedSettings() { return engine::Shared<SearchSettings>(); }

// Asked anew at each use, so that a reload of the options takes effect at once.
const AutoAIConfig& Options() { return *CoreEntry::gAutoAIMgr()->Config(); }
BaseAttr& OwnAttributes() { return *PlayerData::Instance().BaseAttr; }
engine::Ref<PlayerObj> Player() { return CoreEntry::gActorMgr()->MainPlayer; }

bool AreOnSameFloor(const Vec3& a, const Vec3& b) { return std::abs(a.y - b.y) < maxFloorDifference; }

bool HasPathTo(const PlayerObj& player, const ActorObj& target) {
    const Vec3 from = player.GetPosition(), to = target.GetPosition();
    // The height is compared first, which spares the search for a way to another floor.
    return AreOnSameFloor(from, to) && !player.m_move->pathFinder->FindPath(from, to).empty();
}

// Returns the level from which on the player may use an item; none if there is no such item.
std::optional<int32_t> RequiredLevel(int32_t item) {
    const ConfigRow& row = ConfigManager::Instance().BagItem().GetItemConfig(item);
    if (!row) return std::nullopt;
    return row->Get<int32_t>("level");
}

}  // namespace

// --- Each step

void AutoStep::Log(const char* what) const { LogMgr::LogAI("{0}.{1}", m_name, what); }

void AutoStep::Reset() { Log("Reset"); }

void AutoStep::OnStart() {
    Log("OnStart");
    // Listens before `Begin`, so that no answer to something that `Begin` asks for can be missed.
    if (m_handledEvent) CoreEntry::gEventMgr()->AddListener(*m_handledEvent, Handler());
    Begin();
}

void AutoStep::OnStop() {
    Log("OnStop");
    // An answer that comes after the step has ended no longer reaches it.
    if (m_handledEvent) CoreEntry::gEventMgr()->RemoveListener(*m_handledEvent, Handler());
}

// --- His health

AutoAICheckLife::AutoAICheckLife() : AutoStep("AutoAICheckLife", GE_PLAYER_HP) {}

void AutoAICheckLife::Describe(engine::Type<AutoAICheckLife>& type) {
    type.Base<AutoStep>().Constructor<>().Methods<&AutoAICheckLife::CheckLife>().Method("OnLifeChange",
                                                                                        &AutoAICheckLife::OnEvent);
}

void AutoAICheckLife::Reset() {
    AutoStep::Reset();
    m_IsNeedUseItem = false;
}

void AutoAICheckLife::CheckLife() {
    // With 300 of 1000 the share is 0.3, and a limit of 0.5 asks for a potion; with exactly 500 it
    // doesn't. If both values are 0, the division gives no number, both comparisons are false and
    // nothing is drunk.
    const float healthShare = static_cast<float>(OwnAttributes().CurHP()) / static_cast<float>(OwnAttributes().MaxHP());
    m_IsNeedUseItem = healthShare > 0 && healthShare < Options().KeepLifePercent();  // the dead drink nothing
    if (m_IsNeedUseItem) LogMgr::LogAI("Life rate is {0}. Need use potion!!!", healthShare);
}

// Never fails: while he is healthy, the sequence rests on this step.
ActionState AutoAICheckLife::Update() { return m_IsNeedUseItem ? ActionState::Succeed : ActionState::Running; }

// --- A potion

AutoAICheckPotion::AutoAICheckPotion() : AutoStep("AutoAICheckPotion", GE_BAG_ITEM_ADD) {}

void AutoAICheckPotion::Describe(engine::Type<AutoAICheckPotion>& type) {
    type.Base<AutoStep>()
        .Constructor<>()
        .Constant("Potions", std::vector<int32_t>(Potions.begin(), Potions.end()))
        .Statics<&AutoAICheckPotion::GetPotion, &AutoAICheckPotion::GetBuyPotionID>()
        .Methods<&AutoAICheckPotion::CheckItem>()
        .Method("OnBagChange", &AutoAICheckPotion::OnEvent);
}

// Returns the first potion in the order of the bag that his level allows, which needn't be the
// strongest. Null if there is none or the bag isn't known.
engine::Ptr<ItemInfo> AutoAICheckPotion::GetPotion() {
    auto bag = BagData::Instance().GetBagInfo(ITEM_BAG_TYPE_COMMON);
    if (!bag) return nullptr;
    for (const auto& [pos, item] : bag->ItemInfos()) {
        if (!engine::Contains(Potions, item->ID)) continue;
        if (auto level = RequiredLevel(item->ID); level && *level <= OwnAttributes().Level()) return item;
    }
    LogMgr::LogAI("AutoAICheckPotion.GetPotion. Can not find useful potion!");
    return nullptr;
}

// Picks the potion with the highest required level that he has reached. If they require 10, 30 and
// 60 and he is at level 45, it is the one for 30. Returns 0 if none fits.
int32_t AutoAICheckPotion::GetBuyPotionID() {
    int32_t best = 0, bestLevel = 0;
    for (int32_t id : Potions) {
        auto level = RequiredLevel(id);
        if (!level || *level > OwnAttributes().Level() || *level <= bestLevel) continue;
        best = id;
        bestLevel = *level;
    }
    LogMgr::LogAI("AutoAICheckPotion.GetBuyPotionID id:{0} level:{1}", best, bestLevel);
    return best;
}

void AutoAICheckPotion::Reset() {
    AutoStep::Reset();
    m_IsHaveItem = false;
    m_purchase = {};
}

void AutoAICheckPotion::CheckItem() {
    m_IsHaveItem = GetPotion() != nullptr;
    // Without a request, `m_purchase` stays empty and the next `Update` decides at once by
    // `m_IsHaveItem`.
    if (m_IsHaveItem || !Options().BuyPotion()) return;
    constexpr int32_t number = 99;
    ShopData::SendShoppingRequest(ConfigManager::Instance().Shop().GetShopIDFromItem(GetBuyPotionID()), number);
    m_purchase = PendingRequest(answerTimeout);
    LogMgr::LogAI("AutoAICheckPotion.CheckItem. Start waiting buy potion. time:{0}s", answerTimeout);
}

void AutoAICheckPotion::OnEvent(GameEvent, EventParameter*) {
    // Something else may have come into the bag, so he looks again. The wait for the purchase goes
    // on until a potion is there that he can use.
    m_IsHaveItem = GetPotion() != nullptr;
    if (!m_IsHaveItem) return;
    m_purchase = {};
    LogMgr::LogAI("AutoAICheckPotion.OnBagChange. Get potion !!!");
}

// While a purchase is open the step waits, and even in the frame of the timeout it returns
// Running. Failed ends the sequence, and the loop around it begins again with his health after its
// pause.
ActionState AutoAICheckPotion::Update() {
    if (m_purchase.ConsumeTimeout())
        LogMgr::LogAI("AutoAICheckPotion.Update. Buy potion wait time out!");
    else if (!m_purchase)
        return m_IsHaveItem ? ActionState::Succeed : ActionState::Failed;
    return ActionState::Running;
}

// --- The drinking

AutoAIUsePotion::AutoAIUsePotion() : AutoStep("AutoAIUsePotion", GE_BAG_USE_ITEM) {}

void AutoAIUsePotion::Describe(engine::Type<AutoAIUsePotion>& type) {
    type.Base<AutoStep>().Constructor<>().Methods<&AutoAIUsePotion::TryUseItem>().Method("OnUseItem",
                                                                                         &AutoAIUsePotion::OnEvent);
}

void AutoAIUsePotion::Reset() {
    AutoStep::Reset();
    m_UseSuccee = false;
    m_use = {};
    m_CD = 0;
}

// Leaves one of three states for `Update`: no potion, so that the step fails; a cooldown in
// `m_CD`, after which `Update` calls this again; or an open request in `m_use`.
void AutoAIUsePotion::TryUseItem() {
    auto potion = AutoAICheckPotion::GetPotion();
    if (!potion) return;
    m_CD = potion->CD();
    // A request about this slot or the whole bag is open: something else may lie there by now.
    if (BagData::Instance().IsAsked(potion->Bag, potion->Pos)) m_CD = std::max(m_CD, 0.5f);
    if (m_CD > 0) return;
    // Noted before the request goes out, because `OnEvent` drops a result for which no request is
    // open or which belongs to another item.
    m_use = PendingRequest(answerTimeout);
    m_UseID = potion->ID;
    BagData::Instance().SendUseItemRequest(potion->Bag, potion->Pos, 1, 0);
    LogMgr::LogAI("AutoAIUsePotion.TryUseItem. Send use item request.");
}

ActionState AutoAIUsePotion::Update() {
    if (m_CD > 0) {
        // The new try may find another cooldown and set `m_CD` again, and then the wait simply
        // goes on.
        if (CountDown(m_CD)) TryUseItem();
        return ActionState::Running;
    }
    if (m_use.ConsumeTimeout())
        LogMgr::LogAI("AutoAIUsePotion.Update. Use item wait time out!");
    else if (!m_use)
        return m_UseSuccee ? ActionState::Succeed : ActionState::Failed;
    return ActionState::Running;
}

void AutoAIUsePotion::OnEvent(GameEvent, EventParameter* parameter) {
    if (!parameter || !m_use || parameter->intParameter1 != m_UseID) return;
    m_use = {};
    // The event gives 0 for success. `Update` turns this into the result of the step, now that no
    // request is open.
    m_UseSuccee = parameter->intParameter == 0;
    LogMgr::LogAI("AutoAIUsePotion.OnUseItem. Use item result:{0}.", m_UseSuccee ? "True" : "False");
}

// --- Whom he fights

AutoAIFindTarget::AutoAIFindTarget() : AutoStep("AutoAIFindTarget", GE_QueryMonsterByPosition) {}

void AutoAIFindTarget::Describe(engine::Type<AutoAIFindTarget>& type) {
    using Self = AutoAIFindTarget;
    type.Base<AutoStep>()
        .Constructor<>()
        .StaticProperty<&Self::FindGap, &Self::SetFindGap>()
        .StaticProperty<&Self::WildQuery, &Self::SetWildQuery>()
        .Statics<&Self::IsInDungeon, &Self::GetSortedEntList>()
        .Methods<&Self::GetTargetPosition, &Self::TryFindTarget, &Self::FindTarget, &Self::GiveUpTarget>()
        .Method("OnQueryPositoin", &Self::OnEvent);
}

float AutoAIFindTarget::FindGap() { return SharedSettings().gap; }
void AutoAIFindTarget::SetFindGap(float seconds) { SharedSettings().gap = seconds; }
bool AutoAIFindTarget::WildQuery() { return SharedSettings().wild; }
void AutoAIFindTarget::SetWildQuery(bool outsideDungeons) { SharedSettings().wild = outsideDungeons; }

bool AutoAIFindTarget::IsInDungeon() {
    auto& types = SharedSettings().dungeonTypes;
    // Read once and then kept for all searches, so a later change of this setting has no effect. A
    // map without a row counts as no dungeon.
    if (!types) types = ReadNumbers("ConfigData.MapConfig.DungeonType");
    const ConfigRow& map = ConfigManager::Instance().Map().GetMapConfig(CurrentMap::Instance().EnterMapId);
    return map && engine::Contains(*types, map->Get<int32_t>("type"));
}

// Returns where the configuration places monsters on the present map, the nearest to `pos` first;
// empty if the map has no such data.
std::vector<Vec3> AutoAIFindTarget::GetSortedEntList(const Vec3& pos) {
    std::vector<Vec3> found;
    const auto& sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(CurrentMap::Instance().EnterMapId);
    if (!sets) return found;
    for (const auto& set : *sets) {
        if (set->type != ECT_MONSTER) continue;
        for (const auto& monster : set->entityList) {
            // The limit applies in the order of the configuration, before the sort.
            if (found.size() < maxPositions) found.push_back(monster->position);
        }
    }
    std::ranges::sort(found, {}, [&](const Vec3& place) { return engine::Distance(place, pos); });
    return found;
}

// Leaves `m_givenUpTargets` alone: this runs before each new search, and without the list he would
// go straight back to the enemy he has just given up.
void AutoAIFindTarget::Reset() {
    AutoStep::Reset();
    m_IsHaveTarget = false;
    m_query = {};
    m_FindGapCount = 0;
    m_QueryList.clear();
    m_QueryIndex = 0;
}

void AutoAIFindTarget::TryFindTarget() {
    FindTarget();
    // Without a target the next search waits for the gap. If a query has been sent meanwhile,
    // `Update` looks at that first and the gap doesn't run down until it is closed.
    m_FindGapCount = m_IsHaveTarget ? 0 : FindGap();
}

// Puts the selected enemy on the list, or, if there is none, the place to which he was sent in
// vain. An enemy given up for 10 seconds gets 20 the next time and then 40, as long as its entry
// exists.
void AutoAIFindTarget::GiveUpTarget() {
    auto player = Player();
    if (!player || player->IsRooted()) return;  // he can't run now, and may get there later
    engine::Ref<ActorObj> target = player->m_SelectTargetObject;
    if (!player->IsCanAttack(target.Get())) target = nullptr;  // a friend stays selected
    const InWorldRef<ActorObj> enemy(target.Get());
    auto earlier = target ? std::ranges::find(m_givenUpTargets, enemy, &GivenUpTarget::actor) : m_givenUpTargets.end();
    // Has to be read before the erase below, which makes `earlier` invalid.
    const double durationSeconds = earlier == m_givenUpTargets.end() ? givenUpSeconds : earlier->durationSeconds * 2;
    if (earlier != m_givenUpTargets.end()) m_givenUpTargets.erase(earlier);
    m_givenUpTargets.push_back({enemy, !target, m_TargetPosition, GameTime() + durationSeconds, durationSeconds,
                                target && !HasPathTo(*player, *target), SceneDataMgr::Instance().FreeGroundVersion()});
    if (target) player->SelectTarget(nullptr);
}

// The entry of an enemy stays after its time is up, so that `GiveUpTarget` can double the
// duration. Therefore the time is tested as well.
bool AutoAIFindTarget::IsGivenUp(ActorObj* actor) const {
    return std::ranges::any_of(m_givenUpTargets, [&](const GivenUpTarget& each) {
        return each.actor.Get() == actor && each.endTime >= GameTime();
    });
}

// Needs a list without vanished actors, because it uses `actor` unchecked; `KeepOrSelectTarget`
// removes them just before.
void AutoAIFindTarget::ReadmitReachableTargets(const PlayerObj& player) {
    const SceneDataMgr& scene = SceneDataMgr::Instance();
    for (GivenUpTarget& each : m_givenUpTargets) {
        if (!each.isUnreachable) continue;
        // Looking for a way takes long if there is none, so he does it only when there may be a new one.
        const bool groundChanged =
            std::exchange(each.groundVersion, scene.FreeGroundVersion()) != scene.FreeGroundVersion();
        // A straight way is tested at each search, since he or the enemy may have moved although
        // the ground is the same. The full search for a path follows only if one of the two gives
        // hope.
        const bool mayHavePath =
            groundChanged || scene.CanWalkStraight(player.GetPosition(), each.actor->GetPosition());
        // An end time of 0 readmits the enemy at once but keeps the entry, so giving it up again
        // still doubles the duration.
        if (mayHavePath && HasPathTo(player, *each.actor.Get())) each.endTime = 0;
    }
}

ActorObj* AutoAIFindTarget::KeepOrSelectTarget(PlayerObj& player, float range) {
    // Places go when their time is up, enemies only when their actor no longer exists.
    std::erase_if(m_givenUpTargets,
                  [](const GivenUpTarget& each) { return each.isPosition ? each.endTime < GameTime() : !each.actor; });
    ReadmitReachableTargets(player);
    // A player who only strikes back attacks nobody but his attackers.
    if (CoreEntry::gAutoAIMgr()->StrikesBack()) return SelectAttackerAsTarget(player, range);
    // While the player is rooted, he fights the enemies beside him, if there are any.
    if (player.IsRooted() && player.AutoSelTarget(nearDistance)) range = nearDistance;
    // A monster that the player has selected stays his target while it is in range.
    const engine::Ref<ActorObj> selected = player.m_SelectTargetObject;
    // A copy, so that the searches further down start from the full range whatever this call does
    // to its argument.
    float reach = range;
    if (selected && selected->ListedAs() == ActorList::Monsters && !IsGivenUp(selected.Get()) &&
        player.GetNearestActor({selected}, reach))
        return selected.Get();
    // The normal choice comes first. Only if it falls on a given-up enemy is the nearest of the
    // other monsters taken instead.
    ActorObj* found = player.FindTarget(range);
    if (!found || !IsGivenUp(found)) return found;
    PlayerObj::Actors others = CoreEntry::gActorMgr()->GetAllMonsterActors();
    std::erase_if(others, [this](const auto& actor) { return !actor || IsGivenUp(actor.Get()); });
    found = player.GetNearestActor(others, range);
    // Selects null as well if nobody is left, so that no given-up enemy stays selected.
    player.SelectTarget(found);
    return found;
}

ActorObj* AutoAIFindTarget::SelectAttackerAsTarget(PlayerObj& player, float range) {
    PlayerObj::Actors monsters, players, pets;
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors()) {
        // An attacker is whoever has selected the player or has hit him last. The second test also
        // finds one who has turned to somebody else since.
        const bool attacks = actor && (actor->m_SelectTargetObject == &player || actor == player.Hits().LastAttacker);
        if (!attacks || IsGivenUp(actor.Get())) continue;
        const ActorList list = actor->ListedAs();
        (list == ActorList::Monsters ? monsters : list == ActorList::Pets ? pets : players).push_back(actor);
    }
    // Monsters come first: a player may have meant somebody else.
    for (const auto* attackers : {&monsters, &players, &pets}) {
        // The first group with somebody in range wins: a monster 12 units away comes before a
        // player who is 3 away, if the range is 15.
        float reach = range;
        ActorObj* found = player.GetNearestActor(*attackers, reach);
        if (!found) continue;
        player.SelectTarget(found);
        return found;
    }
    return nullptr;
}

// Sets `m_IsHaveTarget` only for an enemy that is known here. If the server has to be asked, the
// answer sets it in `OnEvent`.
void AutoAIFindTarget::FindTarget() {
    auto player = Player();
    if (!player) return;
    // When he only strikes back, his death ends it: else he would go back to his killer once he is up again.
    if (player->IsDeath()) return CoreEntry::gAutoAIMgr()->NoteNoAttackersLeft();
    const ConfigRow& map = ConfigManager::Instance().Map().GetMapConfig(CurrentMap::Instance().EnterMapId);
    if (ActorObj* target = KeepOrSelectTarget(*player, Column<float>(map, "autoFightRange"))) {
        m_TargetPosition = target->GetPosition();
        m_IsHaveTarget = true;
        return;
    }
    // Only notes it; `OnLateFrame` of the manager ends the fight once the tree has been updated.
    if (CoreEntry::gAutoAIMgr()->StrikesBack()) return CoreEntry::gAutoAIMgr()->NoteNoAttackersLeft();
    // A rooted player couldn't walk to the place that the server would confirm.
    if (CurrentMap::Instance().IsCrossMap() || player->IsRooted()) return;
    if (WildQuery() || IsInDungeon()) return SendNextMonsterQuery(*player);
    LogMgr::LogAI("AutoAIFindTarget.FindTarget Can not find target.");
}

// Asks about one place at a time, the nearest first. The list is made at the first query of a run,
// sorted from where he stands then, and reused until Reset.
void AutoAIFindTarget::SendNextMonsterQuery(PlayerObj& player) {
    if (m_QueryList.empty()) {
        m_QueryList = GetSortedEntList(player.GetPosition());
        // Drops places that he has given up. Height is left out because the answer, from which
        // their position was taken, has none.
        std::erase_if(m_QueryList, [this](const Vec3& position) {
            return std::ranges::any_of(m_givenUpTargets, [&](const GivenUpTarget& each) {
                return each.isPosition &&
                       std::hypot(each.position.x - position.x, each.position.z - position.z) < samePositionDistance;
            });
        });
        m_QueryIndex = 0;
    }
    if (m_QueryList.empty()) return LogMgr::LogAI("AutoAIFindTarget.FindTarget The QueryList is empty!");
    const Vec3 position = m_QueryList[m_QueryIndex];
    // Goes round: with three places the queries are about 0, 1, 2 and then 0 again.
    m_QueryIndex = (m_QueryIndex + 1) % m_QueryList.size();
    m_query = PendingRequest(answerTimeout);
    // The second coordinate of the server is the z of the scene.
    const int32_t x = ServerPositionConverter::ToServer(position.x), y = ServerPositionConverter::ToServer(position.z);
    log::Info("SendQueryMonsterByPosition x: {0} y: {1}", x, y);
    Send<MsgData_cQueryMonsterByPosition>(x, y);
    LogMgr::LogAI("AutoAIFindTarget.FindTarget RequestPositon:({0}, {1}, {2})", position.x, position.y, position.z);
}

void AutoAIFindTarget::OnEvent(GameEvent, EventParameter* parameter) {
    auto answer = MessageOf<MsgData_sQueryMonsterByPosition>(parameter);
    // An answer that comes after the timeout is ignored, for by then another place may have been
    // chosen.
    if (!answer || !m_query) return;
    // Closed before the search below, which may open the next query.
    m_query = {};
    m_IsHaveTarget = answer->num > 0;
    // The division drops the fraction: 12900 becomes 12. The height keeps its former value, which
    // does no harm to the test of arrival in `MoveAction`, as that ignores it.
    m_TargetPosition.x = static_cast<float>(answer->x / 1000);
    m_TargetPosition.z = static_cast<float>(answer->y / 1000);
    LogMgr::LogAI("AutoAIFindTarget.Update. Query monster number:{0}", answer->num);
    // Tries the next place at once, without waiting for the gap.
    if (!m_IsHaveTarget) TryFindTarget();
}

// Waits for an open query first, then for the gap between two searches. It never fails, so the
// sequence stays here until there is a target.
ActionState AutoAIFindTarget::Update() {
    if (m_query.ConsumeTimeout()) {
        LogMgr::LogAI("AutoAIFindTarget.Update. Query wait time out!");
        TryFindTarget();
        return ActionState::Running;
    }
    if (m_query) return ActionState::Running;
    if (m_FindGapCount > 0 && CountDown(m_FindGapCount)) TryFindTarget();
    return m_IsHaveTarget ? ActionState::Succeed : ActionState::Running;
}

// --- The way there

void MoveAction::Describe(engine::Type<MoveAction>& type) {
    type.Base<Action>()
        .Constructor<const Vec3&, int32_t, GetMoveTargetDelegate>()
        .Property<&MoveAction::Target, &MoveAction::SetTarget>()
        .ScriptOnlyFields<&MoveAction::OnStuck>()
        .Methods<&MoveAction::IsMoveToEnd>();
}

MoveAction::MoveAction(const Vec3& target, int32_t actid, GetMoveTargetDelegate call)
    : m_Target(target), m_GetTargetCall(std::move(call)), m_ActorID(actid) {}

void MoveAction::OnStart() {
    // Asked at each start, because the enemy or place differs from run to run.
    if (m_GetTargetCall) m_Target = m_GetTargetCall();
    m_Actor = CoreEntry::gActorMgr()->GetActorByConfigID(m_ActorID);
    if (!m_Actor || m_Actor->IsNonControl()) return;
    if (IsMoveToEnd()) return m_Actor->StopMove(false);
    if (m_Actor->MoveToPos(m_Target, true)) return;
    m_Actor->StopMove(false);
    // He is only stuck if he stands: in the middle of a blow he can't walk, but may do so later.
    if (OnStuck && m_Actor->IsStanding()) OnStuck();
}

// Ends the walk when the step ends, be it that he has arrived or that the whole fight is
// interrupted.
void MoveAction::OnStop() {
    if (m_Actor && !m_Actor->IsNonControl()) m_Actor->StopMove(false);
}

bool MoveAction::IsMoveToEnd() {
    if (!m_Actor) return false;
    // In the arena the opponent comes towards him.
    if (const ActorObj* opponent = ArenaMgr::Instance().GetVirtualPlayer()) m_Target = opponent->GetPosition();
    // Measures on the ground only: an offset of (1, 10, 2) has the length 2.24 without its height,
    // and he has arrived.
    Vec3 offset = m_Actor->GetPosition() - m_Target;
    offset.y = 0;
    return engine::Length(offset) <= nearDistance;
}

ActionState MoveAction::Update() {
    m_Actor = CoreEntry::gActorMgr()->GetActorByConfigID(m_ActorID);
    if (m_Ok || !m_Actor) return ActionState::Stop;
    if (m_Actor->IsNonControl()) return ActionState::Running;  // the way begins anew when he is free
    const auto& target = m_Actor->m_SelectTargetObject;
    if (target && target->IsDeath()) return ActionState::Failed;  // a mate was faster
    m_Ok = IsMoveToEnd() || m_Actor->IsRooted();                  // a player who is rooted strikes from where he is
    if (m_Ok) return ActionState::Succeed;
    // If he has stopped short of the target, the step fails, and the fight begins again with a new
    // search.
    return m_Actor->AutoPathFind() ? ActionState::Running : ActionState::Failed;
}

// --- The blows

void AutoAIAttackTarget::Describe(engine::Type<AutoAIAttackTarget>& type) {
    type.Base<AutoStep>()
        .Constructor<>()
        .Constant("MorphShowType", MorphShowType)
        .Constant("SpecialSkillType", SpecialSkillType)
        .Statics<&AutoAIAttackTarget::CanAttack, &AutoAIAttackTarget::IsCastSkillOver, &AutoAIAttackTarget::CastSkill>()
        .ScriptOnlyFields<&AutoAIAttackTarget::OnStuck>()
        .Methods<&AutoAIAttackTarget::ChooseSkill, &AutoAIAttackTarget::TryAttack>();
}

// Leaves `preSkill` alone, so that the change between skills goes on with the next enemy.
void AutoAIAttackTarget::Reset() {
    AutoStep::Reset();
    m_Target = nullptr;
    m_Actor = nullptr;
    m_CurSkillID = 0;
    m_StiffCount = 0;
}

void AutoAIAttackTarget::Begin() {
    m_Actor = Player();
    if (m_Actor) m_Target = m_Actor->CheckSkillTarget();
    // The selected target may be a friend.
    if (m_Actor && !m_Actor->IsCanAttack(m_Target.Get())) m_Target = m_Actor->FindTarget(m_Actor->m_SkillSelectDis);
    m_targetHealth = m_Target ? m_Target->curHp() : 0;
    // Both time limits begin anew with each target.
    m_lastHurtTime = m_lastNotStuckTime = GameTime();
}

// Needs an actor and a target, which `Update` has checked. A target that somebody else hurts also
// counts as progress.
void AutoAIAttackTarget::NoteProgress() {
    // Compares with the last frame, not with the beginning: the target may heal itself in between.
    if (m_Target->curHp() < std::exchange(m_targetHealth, m_Target->curHp())) m_lastHurtTime = GameTime();
    // If he wants to strike and yet stands still, no way leads to the target.
    if (!m_Actor->Casts().RunsToAttack || !m_Actor->IsStanding()) m_lastNotStuckTime = GameTime();
}

bool AutoAIAttackTarget::ShouldGiveUp() const {
    return GameTime() - m_lastHurtTime > unhurtTimeout || GameTime() - m_lastNotStuckTime > stuckTimeout;
}

ActionState AutoAIAttackTarget::Update() {
    // While he is stiff from a blow, nothing else is checked, not even whether the target is dead.
    if (m_StiffCount > 0 && !CountDown(m_StiffCount)) return ActionState::Running;
    m_Actor = Player();
    if (!m_Actor) return ActionState::Stop;
    if (m_Actor->IsDeath()) return ActionState::Failed;
    if (!m_Target) {
        // He has come to a place without finding an enemy. Nobody is selected, so `GiveUpTarget`
        // notes the place, and the next list of queries leaves it out.
        if (OnStuck) OnStuck();
        return ActionState::Stop;
    }
    if (m_Target->IsDeath()) return ActionState::Succeed;
    // The player may pick somebody else, who may be out of reach, and the rules may change while they fight.
    if (m_Actor->m_SelectTargetObject != m_Target || !m_Actor->IsCanAttack(m_Target.Get())) return ActionState::Failed;
    NoteProgress();
    if (ShouldGiveUp()) {
        // Called while the target is still selected, as `GiveUpTarget` learns from the selection
        // whom to give up.
        if (OnStuck) OnStuck();
        return ActionState::Failed;
    }
    TryAttack();
    return ActionState::Running;
}

void AutoAIAttackTarget::TryAttack() {
    // A player who runs to his target casts the skill by himself when he gets there.
    if (!CanAttack(m_Actor.Get()) || m_Actor->IsRunningToAttack()) return;
    // Waits until the last skill has ended or may be followed by another. 0 means that there was
    // none against this target yet.
    if (m_CurSkillID != 0 && !IsCastSkillOver(m_Actor.Get(), m_CurSkillID)) return;
    m_CurSkillID = ChooseSkill();
    if (m_CurSkillID == 0 || !CastSkill(m_Actor.Get(), m_CurSkillID)) return;
    const ConfigRow& skill = SkillRow(m_CurSkillID);
    // The column is in milliseconds: 500 gives half a second without a further blow.
    m_StiffCount = Column<float>(skill, "stiff_time") / 1000;
}

bool AutoAIAttackTarget::CanAttack(ActorObj* actor) {
    return actor && actor->CanChangeAttack() && !actor->IsRunning() && !actor->IsNonControl();
}

// An attack also counts as over if no clip plays any more, except for a tower. While one plays,
// only an entry that combines the two skills allows an earlier end, after `changeTime` of the
// clip.
bool AutoAIAttackTarget::IsCastSkillOver(ActorObj* actor, int32_t skillid) {
    if (!actor || !actor->IsAttacking()) return true;
    auto* clips = actor->Owner().FindBelow<engine::ClipPlayer>();
    if (clips && !clips->IsPlaying() && !actor->m_bIsTower) return true;
    auto next = CoreEntry::gGameDBMgr()->GetComposeSkillDesc(actor->Casts().CurrentSkillID, skillid);
    return next && actor->Casts().HasAttackClipPlayedFor(next->changeTime);
}

// Returns true once the event is raised; it doesn't tell whether the blow lands. He stops first,
// so that he doesn't cast while walking.
bool AutoAIAttackTarget::CastSkill(ActorObj* actor, int32_t skillid) {
    if (!actor || !actor->Casts().IsSkillReady(skillid)) return false;
    actor->StopMove(true);
    auto parameter = EventParameter::Get(skillid);
    parameter->goParameter = &actor->Owner();
    CoreEntry::gEventMgr()->TriggerEvent(GE_NOTIFY_CAST_SKILL, parameter);
    return true;
}

// Takes a ready skill of high priority, but avoids the last one if an earlier candidate in the
// loop can replace it. With A at 5, then B at 8, and B cast last, A sets `choice` and B only
// `fallback`, so A is next; after that it is B's turn again.
int32_t AutoAIAttackTarget::ChooseSkill() {
    auto player = Player();
    if (!player) return 0;
    constexpr int32_t morphButton = 6;  // the button for it
    const bool morphing = CoreEntry::gMorphMgr()->IsMorphing(),
               onlyStrikesBack = CoreEntry::gAutoAIMgr()->StrikesBack();
    int32_t highestPriority = 0, choice = 0, fallback = 0;
    for (const auto& [button, skill] : player->SkillBindsDict()) {
        // A player who only strikes back doesn't transform.
        if (onlyStrikesBack && button == morphButton) continue;
        const ConfigRow& row = SkillRow(skill);
        if (!row || player->Cooldowns().IsCooling(skill) || row->Get<int32_t>("needLvl") > OwnAttributes().Level())
            continue;
        const auto type = row->Get<int32_t>("showtype"), priority = row->Get<int32_t>("priority");
        // While he is transformed, only skills of that show type count, otherwise only the rest. A
        // priority of -1 keeps a skill out of the automatic fight.
        if ((type == MorphShowType) != morphing || priority == -1) continue;
        if (type == SpecialSkillType && !Options().UseSpecialSkill()) continue;
        // Of two skills with the same priority the first one in the loop wins.
        if (highestPriority != 0 && priority <= highestPriority) continue;
        highestPriority = priority;
        fallback = skill;
        if (preSkill <= 0 || skill != preSkill) choice = skill;
    }
    // Stays 0 if nothing is ready; then `TryAttack` casts nothing and asks again in a later frame.
    preSkill = choice != 0 ? choice : fallback;
    return preSkill;
}

}  // namespace QEND::AutoAI
