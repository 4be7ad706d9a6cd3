// The short sounds that tell the player what has happened to him, whatever he looks at.
#include <gtest/gtest.h>

#include <functional>

#include "engine/audio/AudioSource.h"
#include "fx/AudioMgr.h"
#include "net/NetMsgDef.h"
#include "net/msg/Activity.h"
#include "net/msg/Dungeon.h"
#include "net/msg/Item.h"
#include "net/msg/Player.h"
#include "sample/SampleGame.h"
#include "server/Client.h"

namespace QEND {
namespace {

template <class T>
std::function<void(sample::Role&)> SendsMessage(MsgId<T> message, const T& record) {
    // The lambda keeps copies of the message and the record, so a row sends what was filled in
    // when it was made, whatever is written to the record later.
    return [=](sample::Role& role) { role.client->Send(message, record); };
}

TEST(Jingles, OutcomesPlayMatchingSounds) {
    constexpr int32_t potion = 110120001, saddle = 24;
    SampleGame game;
    game.Enter("anna", 1);
    MsgData_sUseItemResult use;
    MsgData_sObjDeadInfo fall;
    MsgData_sDungeonPassResult dungeon;
    // One record serves all calls. Each result holds its own copy, so the potion's 3 isn't
    // overwritten by the 0 after it.
    auto used = [&](int32_t id, int32_t result) {
        use.ID = id;
        use.Result = result;
        return SendsMessage(NetMsgDef::S_USE_ITEM_RESULT, use);
    };
    auto ended = [&](int32_t stars) {
        dungeon.result = stars;
        return SendsMessage(NetMsgDef::S_DungeonPassResult, dungeon);
    };
    // The fall has to be the player's own, and the id must be set before the rows are made, since
    // they copy the record.
    fall.ID = game.role->id;
    const std::pair<const char*, std::function<void(sample::Role&)>> rows[] = {
        {"quest", SendsMessage(NetMsgDef::S_QuestRewardResult, MsgData_sQuestRewardResult())},
        {"won", ended(3)},
        {"lost", ended(0)},
        {"lost", used(potion, 3)},
        {"lost", used(saddle, 0)},
        {"drink", used(potion, 0)},
        {"fall", SendsMessage(NetMsgDef::S_OBJDEAD, fall)},
    };
    for (const auto& [clip, sendOutcome] : rows) {
        sendOutcome(*game.role);
        // The message needs some frames to arrive and start its sound.
        for (int frame = 0; frame < 10; ++frame) game.Step();
        engine::Runtime::Scope scope(game.runtime);
        const auto source = CoreEntry::gAudioMgr()->GetComponent<engine::AudioSource>();
        ASSERT_TRUE(source) << clip;
        // Earlier clips stay in the list, so only the last one is compared.
        EXPECT_EQ(source->RecentClips().back()->Name(), clip);
    }
}

}  // namespace
}  // namespace QEND
