// The panels of people take time only for the entries in view: with a large guild, many friends and letters, and while
// everybody talks.
#include <malloc.h>

#include "Compare.h"
#include "core/EventNames.h"
#include "data/ChatData.h"
#include "data/FriendData.h"
#include "data/GuildData.h"
#include "data/MailDataMgr.h"
#include "packer/Packer.h"
#include "ui/PanelWorld.h"

namespace QEND {
namespace {

// Packs the sample content, starts a world from it and fills the lists with ten entries each
// before a test begins. The tests then play frames with `Step` and judge the slowest one.
class PeoplePanels : public PanelWorld {
protected:
    void SetUp() override {
        // If packing fails, SetUp ends here and the test itself doesn't run.
        ASSERT_TRUE(packer::Pack("sample/content", folder.Path(), &AddGameTypes).errors.empty());
        Start();
        // No frame passes between the calls, so `InitGame` has to get further by being called
        // alone until it returns true.
        while (!LuaMgr::Instance()->Globals()->Get<engine::Callback<bool()>>("InitGame")()) {
        }
        panels = MainPanelMgr::Instance();
        panels->Init();
        FillLists(10, 10, 10);
    }

    // Friends and letters get the same ids in each call, so a later call with larger numbers names
    // the earlier entries again and goes on beyond them. Only the guild is replaced as a whole.
    void FillLists(int32_t members, int32_t friends, int32_t letters) {
        GuildData& guild = GuildData::Instance();
        guild.GuildInfo = engine::New<MsgData_sQueryMyGuildInfo>();
        guild.GuildInfo->GuidId = 3;
        for (auto& skill : guild.GuildInfo->GuildSkillList) skill = engine::New<MsgData_sRespGuildSkillVo>();
        // Members are appended below, so without this the ten from SetUp would remain beside the
        // new ones.
        guild.MemberList.clear();
        for (int32_t i = 0; i < members; ++i) {
            auto member = guild.MemberList.emplace_back(engine::New<MsgData_sRespGuildMemsVo>());
            // Members and friends both count from 1000, so in a guild of 500 with 200 friends the
            // first 200 members are friends as well.
            member->Gid = 1000 + i;
            member->Name = "Member " + std::to_string(i);
            member->Pos = GUILD_POS_MEM;
        }
        MsgData_sRelationList list;
        for (int32_t i = 0; i < friends; ++i) {
            auto relation = list.RelationList.emplace_back(engine::New<MsgData_sRelationVO>());
            relation->RoleID = 1000 + i;
            relation->RoleName = "Friend " + std::to_string(i);
            relation->RelationFlag = 1;
            relation->Level = i % 60;
        }
        FriendData::Instance().AddOrUpdateRelations(list);
        for (int32_t i = 0; i < letters; ++i) {
            MsgData_sMailVo letter;
            letter.id = i + 1;
            letter.mailtitle = "Letter " + std::to_string(i);
            MailDataMgr::Instance().UpdateMailVo(letter);
        }
    }
    // Opens the panel, shows each tab with news of everybody in every frame, and closes it. Returns the time of the
    // worst frame.
    double MeasureWorstFrame(const std::string& name) {
        FrameCosts costs;
        // The opening is measured together with the frame that follows, and so is each change of
        // tab. That makes 1 + 4 * (1 + 30) = 125 measured frames; closing isn't among them.
        costs.Measure([&] {
            panels->ShowDialog("UIPeople", true, 0);
            Step(0.02);
        });
        // Tab 3 comes twice, the second time as a return to a tab that was shown before.
        for (int tab : {3, 4, 1, 3}) {
            costs.Measure([&] {
                LuaMgr::Instance()->DoString(
                    "Native.QEND.MainPanelMgr.Instance:GetPanel('UIPeople'):GetEnvTable().OpenAt(" +
                    std::to_string(tab) + ")");
                Step(0.02);
            });
            for (int frame = 0; frame < 30; ++frame) {
                costs.Measure([&] {
                    // A hundred events come before a single step: a panel that rebuilt its list at
                    // each event would pay a hundred times, one that waits for the frame only
                    // once.
                    for (int i = 0; i < 100; ++i) RaiseEvent(GE_FRIEND_ONLINE_STATUS);
                    Step(0.02);
                });
            }
        }
        panels->Close("UIPeople");
        Step(0.02);
        return costs.PrintSummary(name).worst;
    }
};

TEST_F(PeoplePanels, LongListsCauseNoSlowFrame) {
    // Takes the cost of whatever is made only at the first opening; its result is dropped, so that
    // `few` stands for a repeated one.
    MeasureWorstFrame("people: the first time");
    const double few = MeasureWorstFrame("people: ten of all");
    FillLists(500, 200, 100);
    // Four times a very short frame would be lost in the noise, so the limit is at least 8 ms: a
    // `few` of 1.5 allows 8, a `few` of 3 allows 12.
    EXPECT_LE(MeasureWorstFrame("people: a guild of 500, 200 friends, 100 letters"), std::max(few * 4, 8.0));
}

TEST_F(PeoplePanels, ChatStaysFastAndKeepsHundredLines) {
    panels->ShowDialog("UIChat", true, 0);
    // Plays for four seconds with so many new lines in each frame. The scripts' garbage collector also runs without
    // any.
    auto talk = [&](int lines, const std::string& name) {
        FrameCosts costs;
        for (int i = 0; i < 200; ++i) {
            costs.Measure([&] {
                for (int k = 0; k < lines; ++k) {
                    auto line = engine::New<MsgData_sChat>();
                    line->SenderID = 1000 + k;
                    line->SenderName = "Friend";
                    line->Channel = CHAT_CHANNEL_WORLD;
                    line->Text = "Look at this, everybody: <href param=2,2>[Apple]</href> " + std::to_string(i + k);
                    ChatData::Instance().OnChatMessage(*line);
                }
                Step(0.02);
            });
        }
        return costs.PrintSummary(name);
    };
    talk(1, "chat: the first lines");
    // The worst frame without any talk is the base, and ten lines in each frame may add 8 ms to
    // it.
    const double quiet = talk(0, "chat: nobody says anything").worst;
    EXPECT_LE(talk(10, "chat: two thousand lines").worst, quiet + 8);
    // By now 200 + 0 + 2,000 lines have been said, all in the world channel, and the list of all
    // channels holds the 100 it may keep.
    EXPECT_EQ(ChatData::Instance().GetMessages(CHAT_CHANNEL_ALL)->size(), 100u);
    // Six thousand lines, as many as are said in ten minutes, leave nothing in the memory.
    const size_t before = mallinfo2().uordblks;
    for (int i = 0; i < 3; ++i) talk(10, "chat: two thousand more");
    // Both become double before the subtraction, as the unsigned difference would wrap around if
    // less memory were in use than before.
    const auto growth = static_cast<double>(mallinfo2().uordblks) - static_cast<double>(before);
    std::printf("chat: six thousand lines later there are %.0f KB more\n", growth / 1024);
    // 2 << 20 bytes are 2 MB, or about 349 bytes for each of the 6,000 lines.
    EXPECT_LT(growth, 2 << 20);
}

}  // namespace
}  // namespace QEND
