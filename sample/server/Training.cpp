/*
 * Counts, for each role, the steps it has made in each kind of training, and turns them into
 * attributes, looks and messages. Train is the common path: it checks, takes the payment, raises
 * the count and adds the gains of one step, while the handlers around it test the request, reply
 * and send the new state. What companion, realm and crowns give goes another way: it is summed up
 * as a whole and replaces the sum given before, which chosenGains keeps. So whoever changes one of
 * these sources has to call UpdateRealmCrownCompanionGains afterwards.
 */
#include "server/Training.h"

#include <algorithm>

#include "data/PerfusionMgr.h"
#include "data/TitleMgr.h"
#include "engine/base/Find.h"
#include "net/NetMsgDef.h"
#include "net/msg/Activity.h"
#include "net/msg/Dungeon.h"
#include "net/msg/Equip.h"
#include "net/msg/Growth.h"
#include "net/msg/Item.h"
#include "net/msg/MagicKey.h"
#include "net/msg/Quest.h"
#include "server/Accounts.h"
#include "server/Bag.h"
#include "server/Client.h"
#include "server/Crowns.h"
#include "server/Day.h"
#include "server/Fight.h"
#include "server/Growth.h"
#include "server/Quests.h"
#include "server/View.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// Hangs on the role's featureData and is made by the first GetOrAdd. Code that only reads uses
// Find and takes a missing record for a role without training.
struct RoleTraining {
    // The kinds are the keys of the training tables and of the saved JSON too, so steps saved
    // under a name that is changed here would no longer be found.
    std::map<std::string, int32_t> steps;
    std::map<int32_t, int32_t> realm;       // points by node
    int32_t invested = 0;                   // points for the next rank
    int32_t spent = 0;                      // points for all ranks so far
    int32_t chosenMount = 0;                // the mount that it has chosen; 0: its latest
    std::map<int32_t, int64_t> lentMounts;  // lent mounts, and until when it has them, in Unix time
    bool isCompanionOut = false;
    TemporaryGains chosenGains;  // what its companion, realm and crowns give it at present
};

// Steps 0 to 4 are the first mount with 0 to 4 stars, step 5 is the second mount with no star, and
// step 12 the third with 2 stars.
constexpr int32_t starsPerMount = 5;  // stars that a mount gets before it becomes another one

// Adds no record, so it can be asked for a const role. A role without a record has made 0 steps.
int32_t StepOf(const Role& role, const std::string& kind) {
    const auto* training = role.featureData.Find<RoleTraining>();
    return training ? engine::Lookup(training->steps, kind) : 0;
}

// Returns the data of a kind of training; it has no steps where the tables lack it.
TrainingData TrainingDataOf(const World& world, const std::string& kind) {
    return engine::Lookup(world.data.growth.training, kind);
}

// Returns what the role's companion, realm and crowns give it.
Attributes RealmCrownCompanionGainsOf(const World& world, const Role& role, const RoleTraining& training) {
    Attributes sum = GainsOfCrowns(world, role);
    if (training.isCompanionOut) Add(sum, world.data.growth.companionGains);
    for (auto [node, points] : training.realm) Add(sum, engine::Lookup(world.data.growth.realmGains, node), points);
    return sum;
}

// Tells the game how much power this kind of training has brought.
void SendTrainingPower(const World& world, const Role& role, const std::string& kind) {
    const TrainingData data = TrainingDataOf(world, kind);
    // A kind without a power module is not reported, and a role without a connected game has
    // nobody to tell.
    if (!data.powerModule || !role.client) return;
    QEND::MsgData_sModleFightChange power;
    power.ModleType = data.powerModule;
    // Each step brings the same gains, so the total is the power of one step times the steps: 40
    // for one step makes 120 after 3. The cast comes before the multiplication, so the product is
    // worked out in 64 bits.
    power.Value = static_cast<int64_t>(PowerOf(world, data.gains)) * StepOf(role, kind);
    role.client->Send(NetMsgDef::S_MODLE_FIGHT_CHANGE, power);
}

// Makes one step of a kind of training, or returns the reason why not. Level, highest step, gold
// and item are tested in this order, and a refusal costs the role nothing. It sends the new power
// itself; telling the game the new step is left to the caller.
TrainResult Train(World& world, Role& role, const std::string& kind) {
    const TrainingData data = TrainingDataOf(world, kind);
    // This makes an entry with 0 steps even if the training is refused below. The reference stays
    // good through the calls that follow, as a std::map does not move its entries.
    int32_t& step = role.featureData.GetOrAdd<RoleTraining>().steps[kind];
    if (role.Get(QEND::eaLevel) < data.requiredLevel) return TRAIN_ROLE_LEVEL_TOO_LOW;
    if (step >= data.maxSteps) return TRAIN_HIGHEST;
    // The price rises evenly: with a price of 100 and an increase of 50, the first step costs 100
    // and the third, at step 2, costs 200.
    const double price = data.price + data.priceIncrease * step;
    if (role.Get(QEND::eaUnbindGold) < price) return TRAIN_TOO_POOR;
    // This call tests and takes at once, so it has to follow the test of the gold: the other way
    // round, a role that is short of gold would lose its item.
    if (data.item && !TakeItems(role, data.item, 1)) return TRAIN_TOO_POOR;
    if (price > 0) AddPrivateAttributes(role, {{QEND::eaUnbindGold, -price}});
    ++step;
    // These are the gains of this one step, on top of those of earlier ones. LoadTraining restores
    // the count of steps without adding their gains again.
    AddAttributes(world, role, data.gains);
    SendTrainingPower(world, role, kind);
    return TRAIN_OK;
}

// --- The mount

int32_t MountStageOf(const Role& role) { return 1 + StepOf(role, "mount") / starsPerMount; }

// A chosen mount goes before the latest one. Without a choice the result follows the training: 4
// steps give mount 1, and the fifth gives mount 2.
int32_t CurrentMountOf(const Role& role) {
    const auto* training = role.featureData.Find<RoleTraining>();
    return training && training->chosenMount ? training->chosenMount : MountStageOf(role);
}

// Sends everything about the mounts at once, trained and lent. The role needs a connected client,
// which is not tested here, so callers that may have a role without one test it first.
void SendMount(const Role& role) {
    QEND::MsgData_sRideInfo info;
    info.Stage = MountStageOf(role);
    info.RideID = CurrentMountOf(role);
    info.StarProgress = StepOf(role, "mount") % starsPerMount;
    info.PillNum = StepOf(role, "mountPill");
    // The look tells whether the role rides: its mount is 0 as long as it walks.
    info.RideState = role.look.mount != 0;
    if (const auto* training = role.featureData.Find<RoleTraining>()) {
        for (auto [ride, until] : training->lentMounts) {
            info.FeatureRideList.push_back(engine::New<QEND::MsgData_sFeatureRide>());
            info.FeatureRideList.back()->RideID = ride;
            info.FeatureRideList.back()->Time = until;
        }
    }
    info.FeatureRideCount = static_cast<uint32_t>(info.FeatureRideList.size());
    role.client->Send(NetMsgDef::S_RIDE_INFO, info);
}

// Takes back lent mounts whose time is over. A player who rides one goes on with his own.
void RemoveExpiredMounts(World& world) {
    for (Map& map : world.maps) {
        for (Role* role : map.roles) {
            auto& training = role->featureData.GetOrAdd<RoleTraining>();
            const int64_t now = World::UnixTime();
            // The number of erased loans decides: with 0, which is the usual case, the role is
            // passed over and no message goes out.
            if (std::erase_if(training.lentMounts, [&](const auto& mount) { return now >= mount.second; }) == 0)
                continue;
            // A choice above the trained stage rests on a loan, so it falls with the loan: at
            // stage 3, a chosen mount 7 that has run out gives way to mount 3. A mount that the
            // training has reached in the meantime stays chosen.
            if (training.chosenMount > MountStageOf(*role) && !training.lentMounts.contains(training.chosenMount))
                training.chosenMount = 0;
            if (role->client) SendMount(*role);
            // The look still holds the mount that the role sits on, which may be the one just
            // taken back. Another loan's end changes nothing here, nor does it for a role on foot.
            if (role->look.mount && role->look.mount != CurrentMountOf(*role))
                ChangeLook(*role, role->look.mount, QEND::MODEL_CHANGE_RIDE, CurrentMountOf(*role));
        }
    }
}

// A dead, stunned or silenced role cannot get on. Its request is not dropped but handled like one
// to get off, so the answer tells the game that it is on foot.
void SwitchRiding(World&, Client& client, const QEND::MsgData_cChangeRideState& request) {
    Role& role = *client.role;
    SetRiding(role,
              request.RideState == 1 && !role.dead && !IsStunned(role) && !HasBuffEffect(role, &BuffData::silences));
}

// Chooses one of the mounts that the role's training has opened, or a lent one.
void ChooseMount(World&, Client& client, const QEND::MsgData_cChangeRide& request) {
    Role& role = *client.role;
    auto& training = role.featureData.GetOrAdd<RoleTraining>();
    // At stage 3, the ids 1 to 3 pass, and others only while they are lent. A refused id leaves
    // the choice as it was, and the reply below then names the mount that still holds.
    if ((request.ID >= 1 && request.ID <= MountStageOf(role)) || training.lentMounts.contains(request.ID))
        training.chosenMount = request.ID;
    QEND::MsgData_sChangeRideId reply;
    reply.ID = CurrentMountOf(role);
    reply.State = role.look.mount != 0;
    client.Send(NetMsgDef::S_CHANGE_RIDE, reply);
    if (role.look.mount && role.look.mount != reply.ID)
        ChangeLook(role, role.look.mount, QEND::MODEL_CHANGE_RIDE, reply.ID);
}

void TrainMount(World& world, Client& client, const QEND::MsgData_cRideLvlUp& request) {
    Role& role = *client.role;
    // Has to be read before Train, which may raise it: the step from 4 to 5 changes the stage from
    // 1 to 2.
    const int32_t before = MountStageOf(role);
    QEND::MsgData_sRideLvlUpInfo reply;
    reply.Result = Train(world, role, "mount");
    reply.RideLevel = MountStageOf(role);
    if (reply.RideLevel != before)
        role.featureData.GetOrAdd<RoleTraining>().chosenMount = 0;  // its player wants to see the new one
    reply.StarProgress = StepOf(role, "mount") % starsPerMount;
    reply.UpType = request.Type;
    client.Send(NetMsgDef::S_RIDE_LEVEL_UP, reply);
    // A rider changes to the new mount at once. This works because the choice has been cleared
    // above, so that CurrentMountOf gives the new stage.
    if (role.look.mount && role.look.mount != CurrentMountOf(role))
        ChangeLook(role, role.look.mount, QEND::MODEL_CHANGE_RIDE, CurrentMountOf(role));
}

// --- Divine weapon, cloak, inner power, companion

void SendWeapon(const Role& role) {
    // The level counts the training, the model is the look that the player has chosen. They
    // differ, as a role may show any look that it has opened, and training alone does not change
    // it.
    QEND::MsgData_sMagicWeaponInfo info;
    info.level = StepOf(role, "weapon");
    info.modelLevel = role.look.divine;
    role.client->Send(NetMsgDef::S_MagicWeaponInfo, info);
}

// The state goes out after a refusal too, and is then the same as before.
void TrainWeapon(World& world, Client& client, const QEND::MsgData_cMagicWeaponLevelUp&) {
    QEND::MsgData_sMagicWeaponLevelUp reply;
    reply.result = static_cast<int8_t>(Train(world, *client.role, "weapon"));
    client.Send(NetMsgDef::S_MagicWeaponLevelUp, reply);
    SendWeapon(*client.role);
}

// Returns whether the role has trained far enough for one of the looks, which are counted from 1 on.
bool HasLook(const Role& role, const std::string& kind, const std::vector<int32_t>& looks, int32_t look) {
    // The list holds the steps that each look needs: with 1, 10 and 20, look 2 opens at step 10.
    // The two tests of the range have to come first, as they keep the index inside the list,
    // whatever number a game sends.
    return look >= 1 && static_cast<size_t>(look) <= looks.size() &&
           StepOf(role, kind) >= looks[static_cast<size_t>(look) - 1];
}

// Shows one of the looks that the role's training has opened.
void ChooseWeapon(World& world, Client& client, const QEND::MsgData_cMagicWeaponChangeModel& request) {
    Role& role = *client.role;
    const bool has = HasLook(role, "weapon", world.data.growth.weaponLookSteps, request.level);
    QEND::MsgData_sMagicWeaponChangeModel reply;
    // After a refusal the reply names the look that the role has now, so the game can go back to
    // it.
    reply.level = has ? request.level : role.look.divine;
    client.Send(NetMsgDef::S_MagicWeaponChangeModel, reply);
    if (has) ChangeLook(role, role.look.divine, QEND::MODEL_CHANGE_SHENBING, request.level);
}

void SendCloak(const Role& role) {
    QEND::MsgData_sPiFengInfo info;
    info.level = StepOf(role, "cloak");
    info.useLevel = role.look.cloak;
    role.client->Send(NetMsgDef::S_PiFengInfo, info);
}

// Sends the result first and then the whole state, in which the look stays as it is until the
// player chooses another.
void TrainCloak(World& world, Client& client, const QEND::MsgData_cPiFengLevelUp&) {
    QEND::MsgData_sPiFengLevelUp reply;
    reply.result = Train(world, *client.role, "cloak");
    reply.level = StepOf(*client.role, "cloak");
    client.Send(NetMsgDef::S_PiFengLevelUp, reply);
    SendCloak(*client.role);
}

// Shows one of the looks that the role's training has opened.
void ChooseCloak(World& world, Client& client, const QEND::MsgData_cPiFengChangeModel& request) {
    Role& role = *client.role;
    QEND::MsgData_sPiFengChangeModel reply;
    reply.result = HasLook(role, "cloak", world.data.growth.cloakLookSteps, request.level) ? TRAIN_OK : TRAIN_NONE;
    if (reply.result == TRAIN_OK) ChangeLook(role, role.look.cloak, QEND::MODEL_CHANGE_PIFENG, request.level);
    // Has to be read after ChangeLook: it is the wanted look if that was granted, else the old
    // one.
    reply.level = role.look.cloak;
    client.Send(NetMsgDef::S_PiFengChangeModel, reply);
    SendCloak(role);
}

constexpr int32_t onlyLine = 1;  // of inner power

// There is a single line, and each step opens one node and is one level, so the same count fills
// both fields.
void SendInnerPower(const Role& role) {
    QEND::MsgData_sNeiGongInfo info;
    info.Items = {engine::New<QEND::MsgData_sNeiGonginset>()};
    info.Items[0]->id = onlyLine;
    info.Items[0]->NodeId = info.Items[0]->Level = StepOf(role, "innerPower");
    info.count = 1;
    role.client->Send(NetMsgDef::S_NeiGongInfo, info);
}

void TrainInnerPower(World& world, Client& client, const QEND::MsgData_cOpenNode& request) {
    QEND::MsgData_sOpenNode reply;
    // The line is tested before Train, so a request for another one costs nothing.
    reply.result = static_cast<int8_t>(request.id == onlyLine ? Train(world, *client.role, "innerPower") : TRAIN_NONE);
    reply.id = request.id;
    reply.NodeId = reply.Level = StepOf(*client.role, "innerPower");
    client.Send(NetMsgDef::S_OpenNode, reply);
}

// There is one companion. The other two numbers are the states that requests and replies use for
// her.
constexpr int32_t companionId = 1, companionAtHome = 1, companionOut = 2;

// Without any training there is no companion yet, and the message goes out with an empty list and
// a count of 0.
void SendCompanion(const Role& role) {
    QEND::MsgData_sBeautyWomanInfo info;
    if (StepOf(role, "companion")) {
        // Find cannot return null here, as a count of steps above 0 comes from an existing record.
        const bool isOut = role.featureData.Find<RoleTraining>()->isCompanionOut;
        info.ID = isOut ? companionId : 0;
        info.items = {engine::New<QEND::MsgData_sBeautyWomanVo>()};
        info.items[0]->ID = companionId;
        info.items[0]->actState = isOut ? companionOut : companionAtHome;
        info.items[0]->gradeNum = StepOf(role, "companion");
    }
    info.count = static_cast<uint32_t>(info.items.size());
    role.client->Send(NetMsgDef::S_BeautyWomanInfo, info);
}

void TrainCompanion(World& world, Client& client, const QEND::MsgData_cHongyanAct& request) {
    QEND::MsgData_sHongyanAct reply;
    reply.ID = request.ID;
    reply.Result = request.ID == companionId ? Train(world, *client.role, "companion") : TRAIN_NONE;
    // The reply gives this state even if she is out; SendCompanion follows with the real one.
    reply.State = companionAtHome;
    client.Send(NetMsgDef::S_HONGYANACT, reply);
    SendCompanion(*client.role);
}

// Sends the companion out or back. As long as she is out with her player, she makes him stronger. The request names her
// and her skill.
void SetCompanionOut(World& world, Client& client, const QEND::MsgData_cHongyanFight& request) {
    Role& role = *client.role;
    // Any state other than the one for out counts as coming home.
    const bool goesOut = request.State == companionOut;
    QEND::MsgData_sHongyanFight reply;
    reply.ID = request.ID;
    reply.State = goesOut ? companionOut : companionAtHome;
    // The hundreds of the id name the companion: 100 to 199 give 1 when divided by 100, and the
    // last two digits are not looked at. The result is set just for a refusal, and otherwise keeps
    // the value it was made with.
    if (request.ID / 100 != companionId || !StepOf(role, "companion")) reply.Result = TRAIN_NONE;
    if (reply.Result == TRAIN_OK) {
        // The flag has to change before the gains are worked out, as it decides whether hers are
        // part of the sum.
        role.featureData.GetOrAdd<RoleTraining>().isCompanionOut = goesOut;
        UpdateRealmCrownCompanionGains(world, role);
    }
    client.Send(NetMsgDef::S_HONGYANFIGHT, reply);
}

// --- Pills and treasures: what it gathers makes it stronger

void SendPills(const Role& role) {
    QEND::MsgData_sUseAttrDan eaten;
    eaten.Type = QEND::AttrDanType::Ride;
    eaten.PillNumber = StepOf(role, "mountPill");
    role.client->Send(NetMsgDef::S_USE_ATTR_DAN, eaten);
}

// Success and refusal share one message type: after a step SendPills sends the new number of
// pills, otherwise the reply carries the reason. Pills of other types are refused before anything
// is taken.
void EatPill(World& world, Client& client, const QEND::MsgData_cUseAttrDan& request) {
    QEND::MsgData_sUseAttrDan reply;
    reply.Type = request.Type;
    reply.Result = request.Type == QEND::AttrDanType::Ride ? Train(world, *client.role, "mountPill") : TRAIN_NONE;
    if (reply.Result == TRAIN_OK) return SendPills(*client.role);
    client.Send(NetMsgDef::S_USE_ATTR_DAN, reply);
}

constexpr int32_t onlyTreasure = 1;

void SendTreasures(const Role& role) {
    QEND::MsgData_sZhenBaoGe info;
    info.list = {engine::New<QEND::MsgData_sZhenBaoGeList>()};
    info.list[0]->id = onlyTreasure;
    info.list[0]->submitNum = info.list[0]->submitTimes = StepOf(role, "treasure");
    info.count = 1;
    role.client->Send(NetMsgDef::S_ZhenBaoGe, info);
}

// Each entry that names the treasure tries one step, so a list with three of them makes up to
// three. The results are not reported one by one; the state at the end shows how many steps went
// through.
void HandInTreasures(World& world, Client& client, const QEND::MsgData_cZhenBaoGeSubmit& request) {
    for (const auto& treasure : request.list) {
        if (treasure->id == onlyTreasure) Train(world, *client.role, "treasure");
    }
    SendTreasures(*client.role);
}

// --- The magic key

void TrainMagicKey(World& world, Client& client, const QEND::MsgData_cMagicKeyStarLevelUp& request) {
    Role& role = *client.role;
    // The key has to be the role's own and lie in the bag for magic keys. Which of them it is
    // makes no difference to the training, as all keys of a role share one count of steps.
    const bool isHis = std::ranges::any_of(
        role.items, [&](const Item& item) { return item.uid == request.guid && item.bag == BAG_MAGIC_KEYS; });
    QEND::MsgData_sMagicKeyStarLevelUp reply;
    reply.result = isHis ? Train(world, role, "magicKey") : TRAIN_NONE;
    client.Send(NetMsgDef::S_MAGICKEYSTARLEVELUP, reply);
    if (reply.result != TRAIN_OK) return;
    SendMagicKeys(world, role);
    // ChangeLook writes the value into a part of the look, but the look keeps no stars. This
    // variable takes it instead, and the message to the viewers is what matters.
    int32_t stars = 0;
    ChangeLook(role, stars, QEND::MODEL_CHANGE_MAGICKEY_STAR, MagicKeyStarsOf(role));
}

// --- Rank: points are invested in the next one

int32_t RankOf(const Role& role) { return 1 + StepOf(role, "rank"); }

// Also used when a player connects, with an empty request, as it reads nothing from it.
void SendRank(World&, Client& client, const QEND::MsgData_cGuanZhiInfo&) {
    QEND::MsgData_sGuanZhiInfo rank;
    rank.id = RankOf(*client.role);
    rank.val = client.role->featureData.GetOrAdd<RoleTraining>().invested;
    client.Send(NetMsgDef::S_GuanZhiInfo, rank);
    SendDailyProgress(*client.role);
}

// Serves two requests: one invests points in the next rank, the other takes that rank once enough
// are invested. The highest rank is tested before both, so no points can be sunk into a rank that
// does not exist.
void TrainRank(World& world, Client& client, const QEND::MsgData_cGuanZhiLevelUp& request) {
    Role& role = *client.role;
    auto& training = role.featureData.GetOrAdd<RoleTraining>();
    // Each rank needs more than the last: with 100 rank points in the table, rank 1 needs 100 for
    // the next one and rank 3 needs 300.
    const auto needed = static_cast<int32_t>(TrainingDataOf(world, "rank").rankPoints) * RankOf(role);
    QEND::MsgData_sGuanZhiLevelUp reply;
    if (StepOf(role, "rank") >= TrainingDataOf(world, "rank").maxSteps) {
        reply.result = TRAIN_HIGHEST;
    } else if (request.type == QEND::TitleMgr::invest) {
        // Invests all that the role has, but no more than the rank still lacks: with 70 unspent,
        // 100 needed and 60 invested, it is 40, and 30 are left.
        const int32_t more = std::min(UnspentRankPoints(role), needed - training.invested);
        reply.result = static_cast<int8_t>(more > 0 ? TRAIN_OK : TRAIN_TOO_POOR);
        // Zero or less means that there is nothing to invest, and must not lower the counts. Both
        // counts grow together, but only this one starts again with the next rank.
        training.invested += std::max(0, more);
        training.spent += std::max(0, more);
        reply.val = training.invested;
    } else if (training.invested < needed) {
        reply.result = TRAIN_TOO_POOR;
    } else {
        // Train can still refuse, for example for the role's level. The invested points are then
        // kept for another try.
        reply.result = static_cast<int8_t>(Train(world, role, "rank"));
        if (reply.result == TRAIN_OK) training.invested = 0;
    }
    reply.id = RankOf(role);
    client.Send(NetMsgDef::S_GuanZhiLevelUp, reply);
    // The look follows the training, so others hear of it just when the rank has really changed.
    if (role.look.rank != RankOf(role)) ChangeLook(role, role.look.rank, QEND::MODEL_CHANGE_GUANZHI, RankOf(role));
}

// --- Realm: each level gives a point for one of its nodes

void SendRealm(World&, Client& client, const QEND::MsgData_cDianfengInfo&) {
    QEND::MsgData_sDianfengInfo info;
    for (auto [node, points] : client.role->featureData.GetOrAdd<RoleTraining>().realm) {
        info.Data.push_back(engine::New<QEND::DianfengInfo_Attr>());
        info.Data.back()->ID = node;
        info.Data.back()->Num = points;
    }
    info.ListSize = static_cast<uint32_t>(info.Data.size());
    client.Send(NetMsgDef::S_DianfengInfo, info);
}

// A game may name any nodes and numbers: only known nodes count, none loses points, and no more are spent than it has.
void SetRealmPoints(World& world, Client& client, const QEND::MsgData_cDianfengSave& request) {
    Role& role = *client.role;
    auto& realm = role.featureData.GetOrAdd<RoleTraining>().realm;
    // Starts from the points that the role has, so that nodes which the request leaves out keep
    // theirs and count in the sum. The role's own points stay untouched until all tests have
    // passed.
    std::map<int32_t, int32_t> wanted = realm;
    bool isValid = true;
    for (const auto& node : request.Data) {
        // The comparison is with the number wanted so far, so a node that is named twice cannot
        // shrink either: 5 and then 3 is refused. An unknown node may get into the copy below, but
        // the request is then invalid and the copy is thrown away.
        isValid = isValid && world.data.growth.realmGains.contains(node->ID) && node->Num >= wanted[node->ID];
        wanted[node->ID] = node->Num;
    }
    // A double, as a request may hold numbers whose sum would overflow 32 bits.
    double sum = 0;
    for (auto [node, points] : wanted) sum += points;
    QEND::MsgData_sDianfengSave reply;
    // The glory level is the number of points that the role may spend in all. At level 50 it is
    // 49, as SendTrainingOnConnect sets it.
    reply.Result = isValid && sum <= role.Get(QEND::eaGloryLevel) ? TRAIN_OK : TRAIN_TOO_POOR;
    if (reply.Result == TRAIN_OK) {
        realm = wanted;
        UpdateRealmCrownCompanionGains(world, role);
    }
    client.Send(NetMsgDef::S_DianfengSave, reply);
}

// No count of spent points has to be given back: SetRealmPoints compares the sum over the nodes
// with the glory level, so an empty realm frees them all. The gains have to be worked out anew
// after the clearing, or the role would keep what the nodes gave.
void ResetRealm(World& world, Client& client, const QEND::MsgData_cDianfengReset&) {
    client.role->featureData.GetOrAdd<RoleTraining>().realm.clear();
    UpdateRealmCrownCompanionGains(world, *client.role);
    client.Send(NetMsgDef::S_DianfengReset, QEND::MsgData_sDianfengReset());
}

// --- Fashion

void SendFashions(const Role& role) {
    QEND::MsgData_sFashionsInfo info;
    info.Fashions = {engine::New<QEND::MsgData_sFashionVO>()};
    info.Fashions[0]->ID = 1;
    // Two values are in use: -1 once the fashion is bought, 0 before.
    info.Fashions[0]->Time = StepOf(role, "fashion") ? -1 : 0;
    info.Count = 1;
    role.client->Send(NetMsgDef::S_FASHION_INFO, info);
}

// Puts a fashion on or off. The first time it is bought.
void ChangeFashion(World& world, Client& client, const QEND::MsgData_cDressFashion& request) {
    // An unknown id is refused, a fashion not yet owned is bought through Train, and for one
    // already owned the result stays as it was made. A purchase that fails ends after the reply
    // and leaves the look alone.
    Role& role = *client.role;
    QEND::MsgData_sDressFashion reply;
    reply.ID = request.ID;
    reply.OP = request.OP;
    if (request.ID != 1)
        reply.Result = TRAIN_NONE;
    else if (!StepOf(role, "fashion"))
        reply.Result = Train(world, role, "fashion");
    client.Send(NetMsgDef::S_FASHION_DRESS, reply);
    if (reply.Result != TRAIN_OK) return;
    SendFashions(role);
    ChangeLook(role, role.look.fashion, QEND::MODEL_CHANGE_FASHION_DRESS, request.OP == 1 ? request.ID : 0);
}

// Lets others see what he wears under his fashion, or no longer.
void HideFashion(World&, Client& client, const QEND::MsgData_cUpdateFashionState& request) {
    ChangeLook(*client.role, client.role->look.hidesFashion, QEND::MODEL_CHANGE_FASHION, request.State != 0);
}

// --- Saving, and what a game is told at the start

void SendTrainingOnConnect(World& world, Role& role) {
    // Keeps the glory level one below the role's level, so level 30 gives 29 points for the realm.
    // The assignment inside the call stores the value in the role, and the same value is sent.
    if (role.Get(QEND::eaGloryLevel) != role.Get(QEND::eaLevel) - 1)
        SendAttributes(role, {{QEND::eaGloryLevel, role.attributes[QEND::eaGloryLevel] = role.Get(QEND::eaLevel) - 1}});
    // These functions use the role's client without testing it, so they may run only once it is
    // connected.
    for (auto send :
         {SendMount, SendWeapon, SendCloak, SendInnerPower, SendCompanion, SendPills, SendTreasures, SendFashions})
        send(role);
    SendRank(world, *role.client, {});
    for (const auto& [kind, data] : world.data.growth.training) SendTrainingPower(world, role, kind);
}

engine::Json SaveTraining(const Role& role) {
    const auto* training = role.featureData.Find<RoleTraining>();
    engine::Json steps = engine::Json::Object(), lent = engine::Json::Object();
    if (!training) return steps;
    // JSON keys are text, so the id of the mount is written as such, and LoadTraining turns it
    // back into a number.
    for (auto [ride, until] : training->lentMounts) lent.Set(std::to_string(ride), until);
    for (const auto& [kind, step] : training->steps) steps.Set(kind, step);
    // The looks that a player chooses are saved here as well. The look of the rank is not, as it
    // follows from the steps.
    engine::Json json = engine::Json::Object({{"steps", steps},
                                              {"realm", WriteCounts(training->realm)},
                                              {"invested", training->invested},
                                              {"spent", training->spent},
                                              {"fashion", role.look.fashion},
                                              {"hidesFashion", role.look.hidesFashion},
                                              {"divine", role.look.divine},
                                              {"cloak", role.look.cloak},
                                              {"ride", training->chosenMount},
                                              {"lent", lent},
                                              {"accompanied", training->isCompanionOut}});
    // Saves the amounts themselves, so that at loading they can be set against what the same
    // choices give by then.
    if (training->chosenGains) json.Set("given", WriteAttributes(*training->chosenGains));
    return json;
}

// Steps, realm, points and fashion are read as required, while the later entries may be missing
// and then count as 0, false or empty. The gains come last, as working them out needs the
// companion and the realm read above.
void LoadTraining(World& world, Role& role, const engine::Json& json) {
    auto& training = role.featureData.GetOrAdd<RoleTraining>();
    for (const auto& [kind, step] : json.At("steps").Members()) training.steps[kind] = ReadInt(step);
    training.realm = ReadCounts(json.At("realm"));
    training.invested = ReadRequiredInt(json, "invested");
    training.spent = ReadRequiredInt(json, "spent");
    role.look.fashion = ReadRequiredInt(json, "fashion");
    // Needs the steps, so it has to come after they are read.
    role.look.rank = RankOf(role);
    training.isCompanionOut = json.Bool("accompanied", false);
    auto number = [&](const char* name) { return json.Has(name) ? ReadRequiredInt(json, name) : 0; };
    training.chosenMount = number("ride");
    role.look.divine = number("divine");
    role.look.cloak = number("cloak");
    role.look.hidesFashion = number("hidesFashion");
    if (const engine::Json* lent = json.Find("lent")) {
        for (const auto& [ride, until] : lent->Members()) training.lentMounts[std::stoi(ride)] = until.Int();
    }
    // The role's crowns have been read before.
    ReplaceSavedGains(world, role, json.Find("given"), training.chosenGains,
                      RealmCrownCompanionGainsOf(world, role, training));
}

// Every entry asks for a role, and the handlers rely on it: they use the client's role without
// testing it.
constexpr Handler trainingHandlers[] = {
    {NetMsgDef::C_CHANGE_RIDE_STATE, Needs::Role, Call<SwitchRiding>},
    {NetMsgDef::C_CHANGE_RIDE, Needs::Role, Call<ChooseMount>},
    {NetMsgDef::C_RIDE_LEVEL_UP, Needs::Role, Call<TrainMount>},
    {NetMsgDef::C_MagicWeaponLevelUp, Needs::Role, Call<TrainWeapon>},
    {NetMsgDef::C_MagicWeaponChangeModel, Needs::Role, Call<ChooseWeapon>},
    {NetMsgDef::C_PiFengLevelUp, Needs::Role, Call<TrainCloak>},
    {NetMsgDef::C_PiFengChangeModel, Needs::Role, Call<ChooseCloak>},
    {NetMsgDef::C_OpenNode, Needs::Role, Call<TrainInnerPower>},
    {NetMsgDef::C_HONGYANACT, Needs::Role, Call<TrainCompanion>},
    {NetMsgDef::C_HONGYANFIGHT, Needs::Role, Call<SetCompanionOut>},
    {NetMsgDef::C_USE_ATTR_DAN, Needs::Role, Call<EatPill>},
    {NetMsgDef::C_ZhenBaoGeSubmit, Needs::Role, Call<HandInTreasures>},
    {NetMsgDef::C_MAGICKEYSTARLEVELUP, Needs::Role, Call<TrainMagicKey>},
    {NetMsgDef::C_GuanZhiInfo, Needs::Role, Call<SendRank>},
    {NetMsgDef::C_GuanZhiLevelUp, Needs::Role, Call<TrainRank>},
    {NetMsgDef::C_DianfengInfo, Needs::Role, Call<SendRealm>},
    {NetMsgDef::C_DianfengSave, Needs::Role, Call<SetRealmPoints>},
    {NetMsgDef::C_DianfengReset, Needs::Role, Call<ResetRealm>},
    {NetMsgDef::C_FASHION_DRESS, Needs::Role, Call<ChangeFashion>},
    {NetMsgDef::C_FASHION_SET_STATE, Needs::Role, Call<HideFashion>},
};

}  // namespace

// The way in for the rest of the server: the messages, the start of a connection, the steps of the
// world and the saving all reach the functions above through this.
const Feature training{.name = "training",
                       .handlers = trainingHandlers,
                       .onConnected = SendTrainingOnConnect,
                       .onStep = RemoveExpiredMounts,
                       .write = SaveTraining,
                       .read = LoadTraining};

// Getting off means mount 0. The look changes even for a role without a connected game, as others
// may see it; only the answer needs a client.
void SetRiding(Role& role, bool rides) {
    ChangeLook(role, role.look.mount, QEND::MODEL_CHANGE_RIDE, rides ? CurrentMountOf(role) : 0);
    QEND::MsgData_sChangeRideState state;
    state.RideState = rides;
    if (role.client) role.client->Send(NetMsgDef::S_CHANGE_RIDE_STATE, state);
}

// Hands over the sum given last together with the new one, so the old is replaced rather than
// added to, however often this is called.
void UpdateRealmCrownCompanionGains(const World& world, Role& role) {
    auto& training = role.featureData.GetOrAdd<RoleTraining>();
    ReplaceGains(world, role, training.chosenGains, RealmCrownCompanionGainsOf(world, role, training));
}

void LendMount(Role& role, int32_t mount, int64_t addedSeconds) {
    auto& training = role.featureData.GetOrAdd<RoleTraining>();
    int64_t& until = training.lentMounts[mount];
    // A new loan starts from 0, so the later time is now; one that still runs is extended from its
    // end. With 100 seconds left, 3600 more make 3700 from now. A loan that is over but not yet
    // removed counts from now too.
    until = std::max(until, World::UnixTime()) + addedSeconds;
    training.chosenMount = mount;  // its player wants to see it
    if (role.client) SendMount(role);
    if (role.look.mount) ChangeLook(role, role.look.mount, QEND::MODEL_CHANGE_RIDE, mount);
}

int32_t MagicKeyStarsOf(const Role& role) { return 1 + StepOf(role, "magicKey"); }

int32_t UnspentRankPoints(const Role& role) {
    constexpr int32_t pointsPerQuest = 20, pointsPerLevel = 10;
    const auto* training = role.featureData.Find<RoleTraining>();
    // What was earned is worked out anew each time, so only the spent points need saving. At level
    // 10 with 5 finished quests it is 5 * 20 + 9 * 10 = 190, and with 150 spent, 40 are left.
    const auto earned = FinishedNonDailyQuestCount(role) * pointsPerQuest +
                        static_cast<int32_t>(role.Get(QEND::eaLevel) - 1) * pointsPerLevel;
    return earned - (training ? training->spent : 0);
}

}  // namespace sample
