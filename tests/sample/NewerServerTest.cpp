// A newer server names things that this game's tables lack: its scripts pass over them, and go on.
#include <gmock/gmock.h>

#include "data/BagData.h"
#include "net/NetMsgDef.h"
#include "net/msg/Activity.h"
#include "net/msg/Guild.h"
#include "net/msg/Item.h"
#include "net/msg/Quest.h"
#include "sample/SampleGame.h"
#include "server/Client.h"

namespace QEND {
namespace {

TEST(NewerServer, UnknownIdsCauseNoScriptErrors) {
    constexpr int32_t unknown = 987654;
    SampleGame game;
    game.Enter("Anna", 1);
    game.Until("the village", [&] { return game.role->hasLoadedMap; });
    // Drops what was logged on entering, so the check at the end concerns only what follows.
    game.log.Take();

    sample::Client& client = *game.role->client;
    MsgData_sItemAdd thing;
    thing.ID = unknown;
    thing.UID = 1;
    thing.Count = 2;
    // Positions count from 0, but the cells of the window from 1, so this thing is in cell 21,
    // which is tapped below.
    thing.Pos = 20;
    client.Send(NetMsgDef::S_ITEM_ADD, thing);
    MsgData_sQuestRewardResult paid;
    paid.itemList.push_back(engine::New<MsgData_sQuestReward>());
    paid.itemList[0]->itemId = unknown;
    // Matches the single entry in the list.
    paid.count = 1;
    client.Send(NetMsgDef::S_QuestRewardResult, paid);
    MsgData_sHuoYueReward chest;
    chest.id = unknown;
    client.Send(NetMsgDef::S_HuoYueReward, chest);
    MsgData_sUnionPray prayer;
    prayer.PrayID = unknown;
    client.Send(NetMsgDef::S_GUILD_PRAY, prayer);
    client.Send(NetMsgDef::S_GUILD_APPLY_NUM, MsgData_sGuildReplyCountTip());
    // The bag window can show the thing only once the game has stored it, so the taps must wait
    // for this.
    game.Until("the thing", [&] { return BagData::Instance().GetItemInfoByUID(thing.UID).Stored(); });

    game.Tap("UIMain", "ChatInfoHolder/Bag");
    game.Tap("UIBag", "Frame/Grid/container/21");
    game.Tap("UIBag", "Frame/Details/Tell");
    // Covers both the handling of the five messages and the windows that show the unknown thing
    // and tell of it.
    EXPECT_THAT(game.log.TakeErrors(), testing::IsEmpty());
}

}  // namespace
}  // namespace QEND
