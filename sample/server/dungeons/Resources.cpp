// Stages for resources, in chapters.
#include <algorithm>

#include "net/NetMsgDef.h"
#include "net/msg/Boss.h"
#include "server/DungeonMessages.h"
#include "server/Growth.h"
#include "server/dungeons/Stage.h"

namespace sample {
namespace {

using QEND::NetMsgDef;

// Serves the resource stages through the shared dungeon functions and sells more tries for gold. A
// stage's id holds its chapter, as id / idsPerChapter, and both the list and the purchase build on
// that. Used and bought tries sit in the role's DungeonRecord; BuyTry raises the bought ones and
// then sends the list again, while Sweep hands SweepStage a callback that sends a single stage.
void SendEntered(Role& role, int32_t id, int32_t result, double) {
    SendTo(role, NetMsgDef::S_RESLEVEL_CHALLENGE, [&](auto& answer) {
        answer.ID = id;
        answer.Result = result;
    });
}

void SendGoal(Role& role, const DungeonData&, int32_t, int32_t monstersLeft) {
    SendTo(role, NetMsgDef::S_RESLEVEL_INFO_, [&](auto& goal) { goal.Num = monstersLeft; });
}

void SendEnded(Role& role, const DungeonData&, int32_t stars, bool) {
    SendTo(role, NetMsgDef::S_RESLEVEL_END, [&](auto& end) {
        end.Level = stars;
        end.Result = stars > 0;
    });
}

void SendQuit(Role& role) { SendTo(role, NetMsgDef::S_RESLEVEL_QUIT); }

void SendList(World& world, Role& role) {
    constexpr int32_t boughtFactor = 16;
    SendTo(role, NetMsgDef::S_RESLEVEL_INIT, [&](auto& list) {
        std::vector<int32_t> chapters;
        for (auto& chest : list.VeilList) chest = engine::New<QEND::MsgData_sVeilvo>();
        ForEachDungeon(world, DungeonKind::Resources, [&](const DungeonData& data) {
            const auto chapter = static_cast<size_t>(data.id / idsPerChapter);
            // Chapters count from 1, so chapter 3 needs a size of 3 and uses index 2. The max
            // keeps the list from shrinking when a stage of an earlier chapter comes later. No
            // stage may have an id below idsPerChapter, as chapter 0 has no place.
            chapters.resize(std::max(chapters.size(), chapter));
            const DungeonRecord& record = RecordOf(role, data);
            // Packs two counts into one number, summed over the chapter: 3 used and 2 bought tries
            // give 3 + 2 * 16 = 35. They can be told apart only while the used ones stay below 16.
            chapters[chapter - 1] += record.usedTries + record.boughtTries * boughtFactor;
            list.StageList.push_back(engine::New<QEND::MsgData_sStagevo>(MakeStageMessage(role, data)));
        });
        list.StageListCount = static_cast<uint32_t>(list.StageList.size());
        std::string numbers;
        // Chapters 35 and 3 become "35,3"; a chapter number without stages shows as 0, so the
        // later ones keep their position.
        for (int32_t each : chapters) numbers += (numbers.empty() ? "" : ",") + std::to_string(each);
        std::ranges::copy(numbers, list.EnterNumList.begin());
    });
}

void Enter(World& world, Client& client, const QEND::MsgData_cZhiYuanFbChallenge& request) {
    EnterDungeon(world, *client.role, DungeonKind::Resources, request.ID);
}

// Sells one more try for the first stage of a chapter.
void BuyTry(World& world, Client& client, const QEND::MsgData_cZhiYuanFbVigor& request) {
    constexpr double price = 50;
    Role& role = *client.role;
    // Keeps the id below from overflowing: a CID under INT32_MAX / idsPerChapter leaves room for
    // the product and the 1 added to it.
    const bool possible = request.CID > 0 && request.CID < INT32_MAX / idsPerChapter;
    const DungeonData* data =
        possible ? FindDungeon(world, DungeonKind::Resources, request.CID * idsPerChapter + 1) : nullptr;
    // The order matters: gold is spent only once the stage is known to exist, and the try is added
    // only if the gold was paid.
    const bool isBought = data && SpendGold(role, price);
    if (isBought) ++RecordOf(role, *data).boughtTries;
    SendTo(role, NetMsgDef::S_RESLEVEL_BUY_, [&](auto& answer) {
        answer.CID = request.CID;
        answer.Result = isBought ? DUNGEON_OK : DUNGEON_REFUSED;
    });
    if (isBought) SendList(world, role);
}

void Sweep(World& world, Client& client, const QEND::MsgData_cZhiYuanFbWipe& request) {
    const Role& role = *client.role;
    // Puts the shared stage message into the refresh message of this kind, so SweepStage need not
    // know its type.
    const auto refresh = [&](const QEND::MsgData_sStagevo& now) {
        SendTo(role, NetMsgDef::S_RESLEVEL_REFRESH, [&](auto& stage) {
            stage.ID = now.ID;
            stage.Num = now.Num;
            stage.State = now.State;
        });
    };
    SweepStage(world, *client.role, DungeonKind::Resources, request.ID, request.Num, NetMsgDef::S_RESLEVEL_SWEEP,
               NetMsgDef::S_RESLEVEL_SWEEP_END, refresh);
}

constexpr Handler handlers[] = {
    {NetMsgDef::C_RESLEVEL_INIT, Needs::Role, SendDungeonList<DungeonKind::Resources>},
    {NetMsgDef::C_RESLEVEL_CHALLENGE, Needs::Role, Call<Enter>},
    {NetMsgDef::C_RESLEVEL_QUIT, Needs::Role, QuitDungeon},
    {NetMsgDef::C_RESLEVEL_SWEEP, Needs::Role, Call<Sweep>},
    {NetMsgDef::C_RESLEVEL_BUY_, Needs::Role, Call<BuyTry>},
};

}  // namespace

constinit const DungeonMessages resourceMessages{.sendEntered = SendEntered,
                                                 .sendGoal = SendGoal,
                                                 .sendEnded = SendEnded,
                                                 .sendQuit = SendQuit,
                                                 .sendList = SendList,
                                                 .handlers = handlers,
                                                 .dailyTask = 131};

}  // namespace sample
