/*
 * Runs the client's side of the arena: it asks the server for rankings and fights, and plays out a
 * fight whose winner the server names. SendReqChallenge marks a request in m_arenaRequest,
 * OnEnterArena or OnEnterScene grants it, and OnAfterLoadScene has LoadFigters build the opponent.
 * Then ChooseSkillID picks skills, OnSkillDamage computes blows from the fighters' data, and
 * DoCalHP takes them from fighterHP. Deadly blows are withheld until OnChallengeArena has brought
 * the result; DoFightOver then ends the fight in line with it. The fighters have index 0 and 1, so
 * 1 minus one index gives the other.
 */
#include "combat/ArenaMgr.h"

#include <algorithm>

#include "actor/ActorHealth.h"
#include "actor/ActorHits.h"
#include "actor/ActorMgr.h"
#include "actor/OtherPlayer.h"
#include "actor/SceneLoader.h"
#include "combat/ActorAgent.h"
#include "combat/BehitParam.h"
#include "combat/DamageParam.h"
#include "config/ActorConfig.h"
#include "config/ConfigManager.h"
#include "config/ConstsConfig.h"
#include "config/MapConfig.h"
#include "config/SkillConfig.h"
#include "config/WornModels.h"
#include "core/Clock.h"
#include "core/CommonTools.h"
#include "core/CurrentMap.h"
#include "core/EventNames.h"
#include "engine/base/Find.h"
#include "engine/math/Random.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "motion/MoveController.h"
#include "net/NetMsgDef.h"
#include "net/msg/Player.h"
#include "ui/MainPanelMgr.h"

namespace QEND {
namespace {

constexpr const char* fightPanel = "UIArenaFight";

// Returns the numbers of one section of a row's "param"; `fallback` if there aren't exactly `count` of them.
template <size_t count>
std::array<double, count> ReadSection(const std::string& param, size_t section, std::array<double, count> fallback) {
    // In "7#0.8,0.1", section 1 gives 0.8 and 0.1 for a count of 2. A missing section or a wrong
    // count gives the whole fallback, while a single number that can't be read is replaced by its
    // own fallback alone.
    const auto sections = engine::Split(param, '#');
    if (section >= sections.size()) return fallback;
    const auto parts = engine::Split(sections[section], ',');
    if (parts.size() != count) return fallback;
    for (size_t i = 0; i < count; ++i) fallback[i] = engine::ParseOr(parts[i], fallback[i]);
    return fallback;
}

bool IsArenaMap(int32_t map) { return ConfigManager::Instance().Map().GetSceneType(map) == SCENE_TYPE_ARENA; }

constexpr int32_t rollsRow = 3;  // the row of t_consts for an attack's range, and for what the loser takes

std::string ConstantParam(int32_t row) {
    return ConfigManager::Instance().Consts().GetValue<std::string>(row, "param");
}

struct Hit {
    double damage;
    bool critical;
};

Hit ComputeHit(const MsgData_sResArenaMemVo& attacker, const MsgData_sResArenaMemVo& defender) {
    constexpr int32_t rules = 61;
    const std::string param = ConstantParam(rules);
    // Shares of the blow that are held off.
    const auto [defenceFactor, baseReduction] = ReadSection<2>(param, 1, {0.8f, 0});
    const auto [ratingFactor, baseChance, resistanceFactor] = ReadSection<3>(param, 2, {0.6f, 0, 3});
    const auto [bonus, minBonus] = ReadSection<2>(param, 3, {0.5f, 0.2f});
    const auto [minRoll, maxRoll] = ReadSection<2>(ConstantParam(rollsRow), 0, {0, 0});
    auto& random = engine::Random::OfThread();

    // Kept at 1 or more: a SubDef greater than Def would otherwise make the share held off
    // negative and raise the damage.
    const double defence = std::max(1.0, defender.Def - attacker.SubDef);
    const auto level =
        Column<float>(ConfigManager::Instance().Actor().GetLevelUpConfig(defender.Level), "lv_pvesubdamage");
    const double roll = random.Range(static_cast<float>(minRoll), static_cast<float>(maxRoll));
    // With defence 100, level 10, a column value of 10 and the fallback factors, the share held
    // off is 0.8 times 100 / (100 + 100), or 0.4. An attack of 1000 at a roll of 1 then does 600,
    // and an AbsAtk of 50, which no defence reduces, makes it 650.
    double damage =
        (1 - (baseReduction + defenceFactor * defence / (defender.Level * level + defence))) * (attacker.Atk * roll) +
        attacker.AbsAtk;
    // With the fallback factors, Cri 300 against DefCri 100 gives 0.6 times 300 / (300 + 300), a
    // chance of 0.3. If both are 0, the quotient isn't a number, the comparison is false and the
    // blow isn't critical.
    const bool critical =
        random.Range(0.0f, 1.0f) <
        baseChance + ratingFactor * attacker.Cri / (attacker.Cri + defender.DefCri * resistanceFactor);
    // With the fallback values, a CriValue of 0.3 against a SubCri of 0.1 gives a factor of 1 +
    // 0.2 + 0.5, or 1.7; a high SubCri can't push it under 1.2.
    if (critical) damage *= 1 + std::max(attacker.CriValue - defender.SubCri + bonus, minBonus);
    // Half the attacker's level is the least damage before the percentages: at level 50 that is
    // 25, and with DmgAdd 10 and DmgSub 20 it becomes 25 times 1.1 times 0.8, or 22.
    const double finalDamage =
        std::max(attacker.Level * 0.5, damage) * (1 + attacker.DmgAdd * 0.01f) * (1 - defender.DmgSub * 0.01f);
    return {finalDamage > 1 ? finalDamage : 100, critical};
}

}  // namespace

void ArenaRecord::Describe(engine::Type<ArenaRecord>& type) {
    type.Constructor<>().Fields<&ArenaRecord::ID, &ArenaRecord::Time, &ArenaRecord::Name>();
}

void ArenaMgr::Describe(engine::Type<ArenaMgr>& type) {
    using Self = ArenaMgr;
    type.StaticProperties<&Self::Instance>()
        .StaticProperty("instance", &Self::Instance)
        .ScriptOnlyField("MeArenaInfo", &Self::mMeArenaInfo)
        .ScriptOnlyField("MeInfoTime", &Self::mMeInfoTime)
        .ScriptOnlyField("ChallengeList", &Self::mChallengeList)
        .ScriptOnlyField("Records", &Self::mRecords)
        .ScriptOnlyField("IsRankChange", &Self::isRankChange)
        .ScriptOnlyField("IsRankClick", &Self::isRankClick)
        .Methods<&Self::SendReqArenaInfo, &Self::SendReqArenaList, &Self::SendReqChallenge, &Self::SendReqReward,
                 &Self::SendReqRecord, &Self::SendReqBuyTimes, &Self::SendReqBuyCD, &Self::SendReqExitArena>();
    type.ScriptOnlyField("ChallengeResult", &Self::mChallengeResult)
        .ScriptOnlyField("FightResult", &Self::mFightResult)
        .Properties<&Self::IsArenaScene>()
        .ScriptOnlyField("IsArena", &Self::isArena)
        .ScriptOnlyFields<&Self::ArenaEnemyIds>()
        .Methods<&Self::GetVirtualPlayer>()
        .Property<&Self::IsArenaFight, &Self::SetIsArenaFight>()
        .ScriptOnlyFields<&Self::ArenaFighters>()
        .ScriptOnlyField("CurHP", &Self::fighterHP)
        .Methods<&Self::DoFight, &Self::DoSkipFight>()
        .ScriptOnlyFields<&Self::isFightOver>()
        .Method("GetAttackID", &Self::FindOpponentID)
        .Methods<&Self::ChooseSkillID, &Self::IsInCDTime, &Self::SetSkillCastTime, &Self::OnSkillDamage,
                 &Self::LoadFigters, &Self::LoadWeapon>();
    type.Methods<&Self::ResigtNetMsg, &Self::OnEnterArena, &Self::OnArenaInfo, &Self::OnArenaList,
                 &Self::OnChallengeArena, &Self::OnArenaReward, &Self::OnArenaRecord, &Self::OnBuyTimes, &Self::OnBuyCD,
                 &Self::OnRankChange, &Self::OnAfterLoadScene, &Self::OnFightUILoaded>();
}

void ArenaMgr::ResigtNetMsg() {
    RegisterHandler<&ArenaMgr::OnEnterArena>(NetMsgDef::S_ARENAENTER);
    RegisterHandler<&ArenaMgr::OnArenaInfo>(NetMsgDef::S_ARENAINFO);
    RegisterHandler<&ArenaMgr::OnArenaList>(NetMsgDef::S_ARENALIST);
    RegisterHandler<&ArenaMgr::OnChallengeArena>(NetMsgDef::S_ARENACHALLENGE);
    RegisterHandler<&ArenaMgr::OnArenaReward>(NetMsgDef::S_ARENAREWARD);
    RegisterHandler<&ArenaMgr::OnArenaRecord>(NetMsgDef::S_ARENARECORD);
    RegisterHandler<&ArenaMgr::OnBuyTimes>(NetMsgDef::S_ARENABUYTIMES);
    RegisterHandler<&ArenaMgr::OnBuyCD>(NetMsgDef::S_ARENABUYCD);
    RegisterHandler<&ArenaMgr::OnRankChange>(NetMsgDef::S_ARENARANKCHANGE);
    RegisterHandler<&ArenaMgr::OnEnterScene>(GE_SC_ENTER_SCENE);
    RegisterHandler<&ArenaMgr::ClearRequestWhenArenaLoadBegins>(GE_BEGIN_LOADSCENE);
    RegisterHandler<&ArenaMgr::OnAfterLoadScene>(GE_AFTER_LOADSCENE);
    RegisterHandler<&ArenaMgr::OnFightUILoaded>(GE_FRIST_UI_LOADED);
    RegisterHandler<&ArenaMgr::OnCleanupUserData>(GE_CLEANUP_USER_DATA);
}

// --- The ranking

void ArenaMgr::OnArenaInfo(MsgData_sResMeArenaInfo& msg) {
    mMeArenaInfo = engine::Ptr(&msg);
    mMeInfoTime = engine::DateTime::LocalNow();
    RaiseEvent(GE_SC_ARENA_INFO);
}

void ArenaMgr::OnArenaList(MsgData_sResArenaList& msg) {
    auto entries = WithoutGaps(msg.List);
    mChallengeList.assign(entries.begin(), entries.end());
    std::ranges::stable_sort(mChallengeList, {}, [](const auto& entry) { return entry->Rank; });
    RaiseEvent(GE_SC_ARENA_LIST, msg.Type);
}

void ArenaMgr::OnArenaReward(MsgData_sResArenaReward& msg) { RaiseEvent(GE_SC_ARENA_REWARD_RESULT, msg.Result); }

void ArenaMgr::OnArenaRecord(MsgData_sResArenaRecord& msg) {
    mRecords.clear();
    for (const auto& item : WithoutGaps(msg.List)) {
        auto& fight = mRecords.emplace_back(engine::New<ArenaRecord>());
        fight->ID = item->ID;
        fight->Time = item->Time;
        fight->Name = item->Param.Str();
    }
    // Greatest Time first, so the latest fight leads the list.
    std::ranges::stable_sort(mRecords, std::greater(), [](const auto& record) { return record->Time; });
    RaiseEvent(GE_SC_ARENA_RECORD);
}

void ArenaMgr::OnBuyTimes(MsgData_sResBuyArenaTimes& msg) {
    // A Result other than 0 changes nothing, and the record may not have arrived yet. The event
    // goes out in either case, so listeners learn of a failure, too.
    if (msg.Result == 0 && mMeArenaInfo) mMeArenaInfo->MaxChallengeTimes = msg.Times;
    RaiseEvent(GE_SC_ARENA_BUY_TIMES, msg.Result, msg.Times);
}

void ArenaMgr::OnBuyCD(MsgData_sResBuyArenaCD& msg) {
    if (msg.Result == 0 && mMeArenaInfo) mMeArenaInfo->CD = msg.CD;
    RaiseEvent(GE_SC_ARENA_BUY_CD, msg.Result, msg.CD);
}

void ArenaMgr::OnRankChange(MsgData_sResArenaRankChange& msg) {
    isRankChange = msg.Flag == 0;
    if (!isRankChange) return;
    isRankClick = false;
    RaiseEvent(GE_SC_ARENA_RANK_CHANGE);
}

void ArenaMgr::SendReqChallenge(int32_t rank) {
    Send<MsgData_cReqArenaChallenge>(rank);
    MainPanelMgr::gotoPanel(fightPanel);
    // Holds until the server lets the player in; meanwhile ForgetCurrentFight leaves isArenaFight
    // and the request alone.
    m_arenaRequest = ArenaRequest::Asked;
    // The last fight's result must not count for this one: with m_isWinnerKnown still true,
    // DoCalHP would allow deadly blows before the new winner is known.
    m_isWinnerKnown = m_skipWhenWinnerKnown = false;
}

// --- In and out

bool ArenaMgr::IsArenaScene() const { return IsArenaMap(CurrentMap::Instance().EnterMapId); }

void ArenaMgr::OnEnterArena(MsgData_sResEnterArena& msg) {
    // Just an open request becomes Granted. One that loading has already cleared stays None, else
    // OnAfterLoadScene would keep the fight when the player is next outside of the arena.
    if (m_arenaRequest == ArenaRequest::Asked) m_arenaRequest = ArenaRequest::Granted;
    ArenaEnemyIds = engine::Ptr(&msg);
    RaiseEvent(GE_ARENA_HP_REFRESH, nullptr);
    isArenaFight = false;
    isArena = true;
}

void ArenaMgr::SendReqExitArena() {
    Send<MsgData_cReqExitArena>();
    isArena = isArenaFight = m_skipWhenWinnerKnown = false;
}

void ArenaMgr::ForgetCurrentFight() {
    isArena = m_skipWhenWinnerKnown = false;
    isFightOver = true;
    ArenaEnemyIds = nullptr;
    // A challenge that is waiting for its answer belongs to the next fight, not to the one being
    // dropped, so its state stays.
    if (m_arenaRequest == ArenaRequest::Asked) return;
    isArenaFight = false;
    m_arenaRequest = ArenaRequest::None;
}

// If the server names another map before it has let the player into the arena, that message was sent before his
// request: he still gets there. A map that is named afterwards takes him elsewhere.
void ArenaMgr::OnEnterScene(MsgData_sEnterScene& msg) {
    if (IsArenaMap(msg.MapID)) {
        // An arena map counts as the permission even if it is named before OnEnterArena is called.
        if (m_arenaRequest == ArenaRequest::Asked) m_arenaRequest = ArenaRequest::Granted;
    } else if (m_arenaRequest == ArenaRequest::Granted) {
        ForgetCurrentFight();
    }
}

void ArenaMgr::ClearRequestWhenArenaLoadBegins(GameEvent, EventParameter*) {
    // The request is done with once the arena starts to load. From then on, OnAfterLoadScene finds
    // no Granted request when the player turns up outside, and drops the fight.
    if (IsArenaScene()) m_arenaRequest = ArenaRequest::None;
}

void ArenaMgr::OnAfterLoadScene(GameEvent, EventParameter*) {
    // The panel goes by the present map, not by what the player has asked for: the server may have sent him elsewhere,
    // and brings him back here after a lost connection.
    const bool isInArena = IsArenaScene();
    // Outside of the arena the panel is changed just if the fight panel would come up next;
    // another choice is kept.
    if (isInArena || MainPanelMgr::FirstPanelOfNextScene() == fightPanel)
        MainPanelMgr::gotoPanel(isInArena ? fightPanel : "");
    // The player is outside of the arena: his fight is over, unless the server has just let him in.
    if (!isInArena && m_arenaRequest != ArenaRequest::Granted) return ForgetCurrentFight();
    if (IsArenaFight()) LoadFigters();
}

void ArenaMgr::OnFightUILoaded(GameEvent, EventParameter*) {
    if (IsArenaFight()) RaiseEvent(GE_AREAN_SHOW_FIGHT, nullptr);
}

void ArenaMgr::OnChallengeArena(MsgData_sResArenaChallenge& msg) {
    mChallengeResult = engine::Ptr(&msg);
    mFightResult = msg.Result;
    RaiseEvent(GE_SC_ARENA_CHALLENGE_RESULT, msg);
    if (!isArenaFight) ShowResult();  // else DoFightOver shows it
    ArenaEnemyIds = nullptr;
    m_isWinnerKnown = true;
    // DoSkipFight leaves this wish when it is called before the winner is known. The result and
    // m_isWinnerKnown have to be set by now, else the wish would just be stored again.
    if (std::exchange(m_skipWhenWinnerKnown, false)) DoSkipFight();
}

void ArenaMgr::ShowResult() const {
    // A dialog, not a panel: a question may be open, as after a lost connection, and has to stay.
    CoreEntry::gMainPanelMgr()->ShowDialog(mFightResult == 0 ? "UIArenaSuccess" : "UIArenaFail", true, 0);
}

ActorObj* ArenaMgr::GetVirtualPlayer() const {
    return ArenaEnemyIds ? CoreEntry::gActorMgr()->GetPlayerActorByServerID(ArenaEnemyIds->guidVirtualPlayer) : nullptr;
}

// --- The opponent's likeness

void ArenaMgr::LoadFigters() {
    const size_t index = 1 - mLocalIndex;
    const Fighter fighter = ArenaFighters[index];
    if (!fighter) return;
    const int32_t model = WornModels::GetClothesModelID(fighter->FashionDress, fighter->Dress, fighter->Job, 0);
    engine::SceneObject* body = CoreEntry::gSceneLoader()->LoadOtherPlayer(model);
    if (!body) return;
    if (auto* agent = body->GetComponent<PlayerAgent>()) agent->SetEnabled(false);
    // Scripts say where he begins.
    body->GetTransform().SetPosition({0, CommonTools::GetTerrainHeight(engine::Vec2()), 0});
    body->GetTransform().SetRotation({});
    body->GetTransform().SetLocalScale({1, 1, 1});
    auto* player = body->AddComponent<OtherPlayer>();
    player->Init(model, model, fighter->RoleID, {}, true);
    // The server knows nothing of him, so this client walks him, like the main player.
    player->m_move = body->GetOrAddComponent<MoveController>();
    player->m_move->DoInit(player);
    player->mBaseAttr->Name = fighter->Name.Str();
    player->mBaseAttr->SetLevel(fighter->Level);
    // fighterHP has to hold his full health by now, since it serves as both the greatest and the
    // current health.
    player->mBaseAttr->SetMaxHP(fighterHP[index]);
    SetHealthUnlessMainPlayer(*player, fighterHP[index]);
    if (player->Health) player->Health->OnCreateHPBar();  // with his name and level
    CoreEntry::gActorMgr()->AddActorObj(player);
    LoadWeapon(&body->GetTransform(),
               WornModels::GetWeaponModelID(fighter->FashionWeapon, fighter->HonourWeapon, fighter->ShenBing,
                                            fighter->Weapon, fighter->Job),
               fighter->Job == dualBladeProfession);
}

// Sets a fighter's health, and shows it above his head. Does nothing for the main player, whose health is shown
// elsewhere.
void ArenaMgr::SetHealthUnlessMainPlayer(ActorObj& fighter, int32_t hp) {
    if (fighter.IsMainPlayer()) return;
    fighter.mBaseAttr->SetCurHP(hp);
    if (fighter.Health) fighter.Health->OnResetHP();
}

void ArenaMgr::LoadWeapon(engine::Transform* mainBody, int32_t id, bool bDoubleWeapon) {
    CoreEntry::gSceneLoader()->LoadWeapon(mainBody, id, bDoubleWeapon);
}

// --- Blows

int64_t ArenaMgr::FindOpponentID(int64_t roleID) const {
    const Fighter& opponent = ArenaFighters[1 - FighterIndexOrSecond(roleID)];
    return opponent ? opponent->RoleID : 0;
}

// Gives -1 if no skill is ready, and ActorAgent then takes a normal attack. The chosen skill
// starts to cool down here and not when it is cast, so a second call at once picks another or
// none.
int32_t ArenaMgr::ChooseSkillID(ActorObj* actor) {
    const Fighter fighter = actor ? ArenaFighters[FighterIndexOrSecond(actor->ServerID)] : nullptr;
    if (!fighter) return -1;
    int32_t highestPriority = 0, choice = -1;
    for (int32_t skill : fighter->SkillIDs) {
        const ConfigRow& row = SkillRow(skill);
        // A priority has to exceed the highest so far, so the first of equals wins and 0 is never
        // chosen.
        if (!row || IsInCDTime(actor->ServerID, skill) || row->Get<int32_t>("priority") <= highestPriority) continue;
        highestPriority = row->Get<int32_t>("priority");
        choice = skill;
    }
    if (choice != -1) SetSkillCastTime(actor->ServerID, choice, GameTime());
    return choice;
}

bool ArenaMgr::IsInCDTime(int64_t casterID, int32_t skillID) const {
    const double* cast = engine::Find(mSkillTimeDict, std::pair(casterID, skillID));
    const ConfigRow& row = SkillRow(skillID);
    // GameTime counts seconds and cd milliseconds: with a cast at 10 and a cd of 3000, the skill
    // still cools at 12.5, when 2500 have passed. A skill that hasn't been cast, or has no row,
    // counts as ready.
    return cast && row && (GameTime() - *cast) * 1000 <= row->Get<float>("cd");
}

void ArenaMgr::OnSkillDamage(const engine::Ptr<DamageParam>& damageParam) {
    if (!damageParam || !damageParam->attackActor || !damageParam->behitActor) return;
    const size_t attacker = FighterIndexOrSecond(damageParam->attackActor->ServerID), defender = 1 - attacker;
    if (!ArenaFighters[0] || !ArenaFighters[1]) return;
    const Hit blow = ComputeHit(*ArenaFighters[attacker], *ArenaFighters[defender]);
    auto hit = engine::New<BehitParam>();
    // BehitParam gets the damage as a whole number; DoCalHP gets it unrounded, because the loser's
    // factor is still to be applied.
    hit->hp = engine::ToInt(blow.damage);
    hit->displayType = DDT_NORMAL;
    hit->damgageInfo = damageParam;
    damageParam->behitActor->Hits().ApplyHit(hit);
    DoCalHP(defender, blow.damage, blow.critical);
}

ActorObj* ArenaMgr::FindFighterActor(size_t index) const {
    const Fighter& fighter = ArenaFighters[index];
    return fighter ? CoreEntry::gActorMgr()->GetPlayerActorByServerID(fighter->RoleID) : nullptr;
}

void ArenaMgr::DoCalHP(size_t index, double damage, bool isCritical) {
    if (isFightOver) return;
    int32_t& hp = fighterHP[index];
    int32_t healthLost = engine::ToInt(damage);
    // The fighter who is to lose takes more: an fval of 1.5 turns 200 into 300, and a factor under
    // 1 counts as 1.
    if (index == LoserIndex())
        healthLost = engine::ToInt(
            std::max(1.0, double{ConfigManager::Instance().Consts().GetValue<float>(rollsRow, "fval")}) * damage);
    // While the winner is unknown, a blow that would use up the health of either fighter is
    // dropped whole, without text or event. With 250 left, a blow of 300 does nothing.
    if (healthLost >= hp && !m_isWinnerKnown) return;
    if (healthLost > hp) {
        if (index != LoserIndex()) return;  // the winner is spared, but for a blow of exactly what he has left
        // With the winner known, a blow of 300 takes just the 250 that the loser has left, so his
        // health ends at exactly 0.
        healthLost = hp;
    }
    hp -= healthLost;
    // The first number is 2 for a critical blow, else 1 if the local fighter is hit and 0 if it is
    // the opponent.
    auto flyText = IntParameter(isCritical ? 2 : index == mLocalIndex, healthLost);
    if (ActorObj* victim = FindFighterActor(index)) {
        flyText->goParameter = &victim->Owner();
        SetHealthUnlessMainPlayer(*victim, hp);
    }
    RaiseEvent(GE_FLYTEXT, flyText);
    RaiseEvent(GE_ARENA_HP_REFRESH, nullptr);
    if (hp <= 0) DoFightOver();
}

void ArenaMgr::DoSkipFight() {
    // Without a known winner there is no loser to strike down yet, so the wish is kept until
    // OnChallengeArena calls again.
    m_skipWhenWinnerKnown = !m_isWinnerKnown;
    if (m_skipWhenWinnerKnown) return;
    fighterHP[LoserIndex()] = 0;
    RaiseEvent(GE_ARENA_HP_REFRESH, nullptr);
    DoFightOver();
}

void ArenaMgr::DoFightOver() {
    // From here on DoCalHP ignores blows, so none of them can end the fight a second time.
    isFightOver = true;
    engine::Ref<ActorObj> winner = CoreEntry::gActorMgr()->MainPlayer, loser = FindFighterActor(1 - mLocalIndex);
    if (LoserIndex() == mLocalIndex) std::swap(winner, loser);
    for (const auto& fighter : {winner, loser}) {
        auto* agent = fighter ? fighter->GetComponent<PlayerAgent>() : nullptr;
        // Switched off before the run is stopped, so that the tree doesn't start a new one.
        if (agent) agent->SetEnabled(false);
        if (fighter && fighter->AutoPathFind()) fighter->StopMove(true);  // else the winner would run into the loser
    }
    if (loser) loser->Hits().Die(0, winner.Get(), nullptr, nullptr);
    ShowResult();
}

}  // namespace QEND
