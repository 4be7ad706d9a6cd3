// Things that have fallen: whose they are, what the player's game asks for when he comes near, and what becomes of them
// whatever the server answers.
#include "scene/DropMgr.h"

#include "Threads.h"
#include "actor/ActorMgr.h"
#include "core/EventNames.h"
#include "core/EventToUI.h"
#include "data/BagData.h"
#include "data/Hub.h"
#include "data/MainRole.h"
#include "data/RaiseEvent.h"
#include "net/msg/Item.h"

namespace QEND {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Plays the server towards DropMgr: things enter, leave and get answers as events, frames pass
// with Wait, and what the client asks for is collected from the connection. The tests compare
// those requests with the drops that can be seen, the flights announced to the UI, the events
// heard and the tips shown. SetUp fills the tables and sets the player before DropMgr is created.
// The two constants are rows of its item table.
constexpr int32_t sword = 1, gold = 2;

class Drops : public Hub {
protected:
    void SetUp() override {
        Begin();
        Run(R"(
            t_consts = {[420] = {fval = 3}, [427] = {fval = 0.5}}
            local function falls(how) return {name = how, quality = 2, dmeshid = "A:B#Effect/skill/remain/fx_diaoluo_" .. how} end
            t_item = {[1] = falls "wuqi", [2] = falls "jinbi"}
        )");
        data.RoleID = me;
        player = runtime.Create()->AddComponent<PlayerObj>();
        player->Init(0, 0, 0, {}, false);
        CoreEntry::gActorMgr()->MainPlayer = player;
        drops = runtime.Create()->AddComponent<DropMgr>();
        drops->InitializeSrv();
        QEND::RaiseEvent(GE_AFTER_LOADSCENE);
        // Both kinds of flight go into one list, so their order can be checked as well.
        for (const char* event : {"EU_SHOW_DROPFLY", "EU_SHOW_DROPGOLDGFLY"})
            EventToUI::RegisterEvent(event, [this] { flights.push_back(EventToUI::sEvent()); });
        // What the setup itself has caused must not count in the tests.
        requests.clear();
        heard.clear();
    }

    // Positions travel in thousandths, so 2.9 becomes 2900. Without an owner given, the thing
    // belongs to the player.
    static void AddDrop(int64_t id, int32_t item, float x, int64_t owner = me) {
        auto record = engine::New<MsgData_sSceneObjectEnterItem>();
        record->Guid = id;
        record->ConfigID = item;
        record->Count = 2;
        record->Owner = owner;
        record->PosX = engine::ToInt(x * 1000);
        auto parameter = EventParameter::Get();
        parameter->objParameter = engine::ToValue(record);
        QEND::RaiseEvent(GE_OBJ_ITEM_ENTER, parameter);
    }
    static void Leave(int64_t id) {
        auto parameter = EventParameter::Get();
        parameter->longParameter = id;
        QEND::RaiseEvent(GE_OBJ_ITEM_LEAVE, parameter);
    }
    void Answer(std::initializer_list<std::pair<int64_t, int32_t>> results) {
        MsgData_sPickUpItem answer;
        for (auto [id, result] : results) {
            auto entry = engine::New<PickUpItem_Result>();
            entry->ID = id;
            entry->Result = result;
            answer.Data.push_back(entry);
        }
        // The size is a field of its own and has to match the list.
        answer.DataSize = static_cast<uint32_t>(results.size());
        auto parameter = EventParameter::Get(engine::Ptr<MsgData>(engine::New<MsgData_sPickUpItem>(answer)));
        QEND::RaiseEvent(GE_ITEM_PICKUP, parameter);
    }
    void Wait(double seconds) {
        // Runs one frame for each tenth of a second. The bound of 0.01 instead of 0 keeps a
        // rounding remainder from adding another frame.
        for (; seconds > 0.01; seconds -= 0.1) Frame();
    }
    // Returns the requests to pick something up since the last call: a text with the ids for each.
    std::vector<std::string> TakePickupRequests() {
        // Other threads send the requests and the server has to take steps to read them, so both
        // get several turns. The list is emptied on return, and each call reports just what is
        // new.
        for (int i = 0; i < 20; ++i) {
            LetOthersRun();  // they send it
            server->Step(0.01);
        }
        return std::exchange(requests, {});
    }
    size_t VisibleDrops() {
        size_t count = 0;
        // A drop may exist but be hidden, so only the active ones count.
        for (engine::Component* drop : runtime.FindComponents(engine::TypeOf<DropItem>()))
            count += drop->Owner().ActiveInHierarchy();
        return count;
    }
    static std::vector<std::string> Tips() { return Global<std::vector<std::string>>("tips"); }

    engine::Ref<PlayerObj> player;
    engine::Ref<DropMgr> drops;
    std::vector<std::string> flights;
};

// Drops 11 and 12 are within reach, 13 at a distance of 3 is just outside, 14 belongs to another
// player, and the second 11 repeats one that already lies there. That leaves three to be seen and
// two to ask for.
TEST_F(Drops, NearbyItemsArePickedUpTogetherOnce) {
    AddDrop(11, sword, 1);
    AddDrop(12, gold, 2.9f);
    AddDrop(13, sword, 3);
    AddDrop(14, sword, 1, me + 1);
    AddDrop(11, sword, 1);
    EXPECT_EQ(VisibleDrops(), 3) << "somebody else's is not to be seen";
    Wait(0.3);
    EXPECT_THAT(TakePickupRequests(), IsEmpty()) << "it has not landed yet";
    Wait(2);
    auto asked = TakePickupRequests();
    ASSERT_EQ(asked.size(), 1) << testing::PrintToString(asked);
    EXPECT_THAT(asked[0], testing::AllOf(testing::HasSubstr("11"), testing::HasSubstr("12"),
                                         testing::Not(testing::HasSubstr("13"))));
    heard.clear();
    // Result 0 grants both. Neither the leaving nor the later refusal of 12 may undo that, and the
    // repeated success of 11 must not count twice: two flights and two events follow.
    Answer({{11, 0}, {12, 0}});
    Leave(11);
    Answer({{11, 0}, {12, -2}});  // too late to take it back
    EXPECT_THAT(flights, IsEmpty());
    Wait(3);
    EXPECT_THAT(flights, ElementsAre("EU_SHOW_DROPFLY", "EU_SHOW_DROPGOLDGFLY"));
    EXPECT_EQ(std::ranges::count(heard, GE_Drop_Item, &Heard::event), 2);
    EXPECT_EQ(VisibleDrops(), 1);
    EXPECT_THAT(Tips(), IsEmpty());
    EXPECT_THAT(TakePickupRequests(), IsEmpty());
}

// Result -2 stands for a full bag here. It stops the requests until the bag changes or the player
// goes away and comes back, while the drops stay visible. Two answers about three things still
// lead to a single tip.
TEST_F(Drops, FullBagPausesPickup) {
    for (int64_t id : {11, 12, 13}) AddDrop(id, sword, 1);
    Wait(1);
    EXPECT_EQ(TakePickupRequests().size(), 1);
    Answer({{11, -2}, {12, -2}});
    Answer({{13, -2}});
    // Longer than the 6 seconds after which an unanswered request is repeated below, so the
    // silence comes from the refusal and not from waiting.
    Wait(8);
    EXPECT_THAT(TakePickupRequests(), IsEmpty()) << "not while he stands there";
    EXPECT_EQ(Tips().size(), 1) << "one word about all of them";
    EXPECT_EQ(VisibleDrops(), 3);
    BagData::Instance().GetBagInfo(ITEM_BAG_TYPE_COMMON)->SetSize(2);
    Wait(0.2);
    EXPECT_EQ(TakePickupRequests().size(), 1) << "he has made room";
    Answer({{11, -2}, {12, -2}, {13, -2}});
    Wait(8);
    EXPECT_THAT(TakePickupRequests(), IsEmpty()) << "the server knows better";
    // Out of reach and back again. The frames between are needed for the game to notice that he
    // was away.
    player->GetTransform().SetPosition({20, 0, 0});
    Wait(0.2);
    player->GetTransform().SetPosition({0, 0, 0});
    Wait(0.2);
    EXPECT_EQ(TakePickupRequests().size(), 1) << "he comes again";
    Wait(6);
    EXPECT_EQ(TakePickupRequests().size(), 1) << "the answer was lost";
    // Unlike -2, this result doesn't pause anything: the next request follows within 0.2 seconds.
    Answer({{11, -1}});
    Wait(0.2);
    EXPECT_EQ(TakePickupRequests().size(), 1) << "the server wants to be asked again";
}

TEST_F(Drops, DisappearAfterLeavingViewOrTeleport) {
    // At a distance of 10 nothing is picked up, so drops can vanish only by leaving or by the
    // teleport.
    AddDrop(11, sword, 10);
    AddDrop(12, gold, 10);
    Leave(11);
    Leave(12);
    Wait(0.5);
    EXPECT_EQ(VisibleDrops(), 2);
    // A drop that has left stays visible for a moment. Coming back in that time cancels its end,
    // so after another second 12 is gone and 11 still lies there.
    AddDrop(11, sword, 10);  // out of view and back
    Wait(1);
    EXPECT_EQ(VisibleDrops(), 1);
    // The second number is the result: 1 leaves the drops alone, 0 removes them at once and
    // without a flight.
    QEND::RaiseEvent(GE_TELEPORT, 0, 1);
    EXPECT_EQ(VisibleDrops(), 1) << "he was refused";
    QEND::RaiseEvent(GE_TELEPORT, 0, 0);
    EXPECT_EQ(VisibleDrops(), 0);
    EXPECT_THAT(flights, IsEmpty());
}

TEST_F(Drops, NextRoleSeesOnlyOwnDrops) {
    AddDrop(11, sword, 1);
    Wait(1);
    Answer({{11, 0}});
    // The pickup of 11 is granted but its flight is still to come. The cleanup has to drop it, or
    // the next role would hear of a thing that isn't his.
    QEND::RaiseEvent(GE_CLEANUP_USER_DATA);
    heard.clear();
    Wait(2);
    EXPECT_EQ(std::ranges::count(heard, GE_Drop_Item, &Heard::event), 0);
    // The server may tell the player's id only when he stands in the map. Until then that of the role that he has
    // chosen counts.
    MainRole::Instance().chosenID = me + 1;
    // This one still belongs to the former role by default, so it stays hidden.
    AddDrop(12, gold, 1);
    EXPECT_EQ(VisibleDrops(), 0);
    AddDrop(13, gold, 1, me + 1);
    EXPECT_EQ(VisibleDrops(), 1);
}

}  // namespace
}  // namespace QEND
