/*
 * Checks that message records turn into the bytes of the protocol and back, and that bodies which
 * end too early are refused with a MsgError. Packed and Unpack run a record's pack and unpack on a
 * fresh buffer, and most checks compare their results. The Records fixture registers the types, so
 * that Make can create a record from its name, and holds the Layouts that fill records and supply
 * the bytes to compare with. Other tests cover the way from a message id to its record, the text
 * for logs, and the choice of a record for a scene object.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "engine/type/TypeList.h"
#include "net/Layouts.h"
#include "net/MsgError.h"
#include "net/MsgInfo.h"
#include "net/MsgRegistry.h"
#include "net/NetMsgDef.h"
#include "net/NetReadBuffer.h"
#include "net/NetWriteBuffer.h"
#include "net/SceneObjectEnter.h"
#include "net/msg/Activity.h"
#include "net/msg/Connection.h"
#include "net/msg/Item.h"
#include "net/msg/Login.h"
#include "net/msg/Quest.h"
#include "net/msg/Skill.h"
#include "net/msg/Social.h"
#include "types.h"

namespace QEND {
namespace {

using Bytes = std::vector<uint8_t>;
using engine::New;
using engine::Ptr;

Bytes Packed(const MsgData& record) {
    NetWriteBuffer buffer;
    record.pack(buffer);
    return {buffer.Written().begin(), buffer.Written().end()};
}

// Returns the number of bytes read.
size_t Unpack(MsgData& record, std::span<const uint8_t> body) {
    // The body is a span, so the caller's bytes have to live until unpack is done; a temporary
    // such as Packed(sentAnswer) does, as it lasts to the end of the full expression. The record
    // isn't reset first and still holds its old contents when unpack begins.
    NetReadBuffer buffer(body);
    record.unpack(buffer);
    return buffer.Pos();
}

class Records : public testing::Test {
protected:
    Records() { AddNetTypes(types); }

    // Takes the name without its namespace: "MsgData_cLogin" is looked up as
    // "QEND.MsgData_cLogin". An unknown name throws with that name as its text, so a misspelt row
    // of a table is easy to find.
    Ptr<MsgData> Make(const std::string& name) {
        const engine::TypeInfo* type = types.Find("QEND." + name);
        if (!type) throw std::out_of_range(name);
        return NewMsg(*type);
    }

    engine::TypeList types;
    Layouts layouts;
};

TEST_F(Records, ReceivedNamesLoseMarkup) {
    MsgData_sCreateRole sentAnswer, receivedAnswer;
    sentAnswer.Name = "<size=77>Eve";
    Unpack(receivedAnswer, Packed(sentAnswer));
    // Just the opening bracket is exchanged, for the similar character U+2039, so the text no
    // longer starts a tag.
    EXPECT_EQ(receivedAnswer.Name, "‹size=77>Eve");
    MsgData_cCreateRole sentRequest, receivedRequest;
    sentRequest.RoleName = "<size=77>Eve";
    Unpack(receivedRequest, Packed(sentRequest));
    EXPECT_EQ(receivedRequest.RoleName, "<size=77>Eve") << "the server has to refuse it";
}

TEST_F(Records, MessageTableIsSortedAndKnowsSenders) {
    std::vector<int16_t> unread;
    // Starting from 0 and demanding a strict rise means that ids are positive and that none occurs
    // twice.
    int16_t last = 0;
    for (const MsgInfo& info : AllMsgInfos()) {
        EXPECT_LT(last, info.cmd);
        last = info.cmd;
        if (!info.fromClient && !info.type) unread.push_back(info.cmd);
    }
    EXPECT_THAT(unread, testing::IsSupersetOf({8012, 8351, 8671, 8672, 8900, 9061}));
    EXPECT_TRUE(FindMsgInfo(NetMsgDef::C_LOGIN)->fromClient);
    EXPECT_FALSE(FindMsgInfo(NetMsgDef::S_LOGIN)->fromClient);
    EXPECT_EQ(FindMsgInfo(1000), nullptr);
    EXPECT_EQ(MsgName(2003) + ", " + MsgName(12345), "C_RECONNECT 2003, 12345");
}

TEST(MsgRegistry, FirstRegistrationStays) {
    MsgRegistry registry;
    // A type that isn't a record is refused, and so is the base MsgData itself. A refusal must
    // leave the id free, or registering MsgData_cLogin afterwards would fail.
    EXPECT_FALSE(registry.registerMsgType(NetMsgDef::S_LOGIN, &engine::TypeOf<NetReadBuffer>()));
    EXPECT_FALSE(registry.registerMsgType(NetMsgDef::S_LOGIN, &engine::TypeOf<MsgData>()));
    EXPECT_TRUE(registry.registerMsgType(NetMsgDef::S_LOGIN, &engine::TypeOf<MsgData_cLogin>()));
    auto readByRecord = static_cast<size_t>(
        std::ranges::count_if(AllMsgInfos(), [](const MsgInfo& info) { return !info.fromClient && info.type; }));
    // Registering again must neither add to the count nor replace MsgData_cLogin, which was
    // registered by hand. S_LOGIN is itself a server message with a record, so the earlier
    // registration doesn't raise the count above readByRecord.
    for (int connect = 0; connect < 2; ++connect) {
        registry.RegisterServerMsgs();
        EXPECT_EQ(registry.Count(), readByRecord);
        EXPECT_EQ(registry.Create(NetMsgDef::S_LOGIN)->GetType().Name(), "QEND.MsgData_cLogin");
    }
    // Two ids share one record type here, so code that has to tell these results apart must go by
    // the id.
    for (auto cmd : {NetMsgDef::S_AgainstQuestResult, NetMsgDef::S_AgainstQuestSkipResult})
        EXPECT_EQ(registry.Create(cmd)->GetType().Name(), "QEND.MsgData_sAgainstQuestResult");
    EXPECT_EQ(registry.Create(NetMsgDef::S_OtherColorGemInfo), nullptr);
    EXPECT_EQ(registry.Create(NetMsgDef::C_LOGIN), nullptr);
}

// The body of each record has `size` bytes, and `element` more for each element of its lists.
TEST_F(Records, BodySizesMatchProtocol) {
    struct {
        const char* record;
        size_t size, element = 0;
    } cases[] = {
        {"MsgData_cLogin", 397},
        {"MsgData_cLeaveGame", 0},
        {"MsgData_sOpenMailResult", 617},
        {"MsgData_sQueryMyGuildInfo", 362},
        {"MsgData_cGetRechargeorder", 274},
        {"MsgData_sStatueInfo", 4, 125},
        {"MsgData_sSceneObjectEnterHead", 25},
        {"MsgData_sSceneObjectEnterNPC", 29},
        {"MsgData_cCastMagic", 41, 8},
        {"MsgData_cSkillTargets", 89},
        {"MsgData_sItemAdd", 52},
        {"MsgData_sItemUpdate", 52},
        {"MsgData_sQueryItemResult", 24, 52},
        {"MsgData_cPickUpItem", 4, 8},
        {"MsgData_sEquipAdd", 216},
        {"MsgData_sEquipSuper", 4, 124},
        {"MsgData_sOtherHumanItemEquipVO", 209},
        {"MsgData_sQueryQuestResult", 4, 36},
        {"MsgData_sDailyQuestResult", 272},
        {"MsgData_sDungeonGroupUpdate", 4, 27},
        {"MsgData_sWorldBossHurt", 276},
        {"MsgData_sLingShouMuDiInfo", 144},
        {"MsgData_sUpdateMagicKeyInfo", 4, 124},
        {"MsgData_sReturnMagicKeyGodInfos", 4, 24},
        {"MsgData_sMagicKeyWashInfo", 4, 12},
        {"MsgData_cRequestMagickeySkillLingwu", 20, 4},
        {"MsgData_sNewEquipGroupSwap", 38},
        {"MsgData_sEquipPosInfo", 8, 32},
        {"MsgData_sOtherEquipPos", 20, 32},
        {"MsgData_cSellItemList", 8, 4},
        {"MsgData_sSellItemListResult", 4, 28},
        {"MsgData_sResCrownInfo", 2, 8},
        {"MsgData_sWingInfo", 4, 17},
        {"MsgData_sBeautyWomanInfo", 8, 44},
        {"MsgData_cDianfengSave", 4, 8},
        {"MsgData_sSceneObjHoneYanLevel", 48},
        {"MsgData_sZhiYuanFbData", 176, 32},
        {"MsgData_sPersonalBossList", 8, 36},
        {"MsgData_sDungeonQuestStateUpdate", 7},
        {"MsgData_sAgainstQuestResult", 272},
        {"MsgData_sSkillTargetList", 13, 8},
        {"MsgData_sSceneObjectDISAPPEA", 4, 8},
        {"MsgData_sDailyActivyList", 4, 12},
        {"MsgData_sQuestRewardResult", 24, 12},
        {"MsgData_sTriggerTrap", 9},
        {"MsgData_GMCommand", 12, 1},
    };
    for (const auto& row : cases) {
        for (int count : {0, 1, 5}) {
            auto record = Make(row.record);
            // Gives the lists of the record `count` elements. MsgData_cCastMagic with 5 must then
            // take 41 + 5 * 8 = 81 bytes. Rows without an element size must keep the same size for
            // each count.
            layouts.Fill(*record, count);
            EXPECT_EQ(Packed(*record).size(), row.size + count * row.element) << row.record << " with " << count;
        }
    }
}

TEST_F(Records, AllPackAsDescribedAndUnpackAgain) {
    // Without this, an empty table of layouts would let the loop pass without checking a single
    // record.
    EXPECT_GT(layouts.All().size(), 700u);
    for (const auto& [name, layout] : layouts.All()) {
        auto record = Make(name), other = Make(name);
        Bytes empty = Packed(*record);
        layouts.Fill(*record, 3);
        Bytes body = layouts.ExpectedBytes(*record);
        EXPECT_EQ(Packed(*record), body) << name;

        EXPECT_EQ(Unpack(*other, body), body.size()) << name;
        EXPECT_EQ(layouts.ExpectedBytes(*other), body) << name;
        // Reading into the filled record again shows that unpack replaces lists. If it appended,
        // three elements would become six and the packed bytes would differ.
        EXPECT_EQ(Unpack(*other, body), body.size()) << name << " again";
        EXPECT_EQ(Packed(*other), body) << name;
        other->reset();
        EXPECT_EQ(Packed(*other), empty) << name;

        // The cut grows by about half each time: 1, 2, 4, 7, 11, 17 bytes and so on, so long
        // bodies still need few rounds. An empty body can't be cut, and the loop doesn't run for
        // it.
        for (size_t missing = 1; missing <= body.size(); missing += 1 + missing / 2) {
            size_t length = body.size() - missing;
            Bytes cut(body.begin(), body.begin() + length);  // a copy, so that a sanitizer notices reads beyond its end
            EXPECT_THROW(Unpack(*other, cut), MsgError) << name << " cut to " << length;
        }
    }
}

// Random bytes from a peer are refused, or read in such a way that packing gives the same bytes again.
TEST_F(Records, RandomBodiesAreRefusedOrReadExactly) {
    std::mt19937 random(20);
    int accepted = 0;
    for (const auto& [name, layout] : layouts.All()) {
        // One record serves all 60 rounds, also after an unpack that threw halfway. Remains of an
        // earlier round would show up when the packed bytes are compared.
        auto record = Make(name);
        for (int round = 0; round < 60; ++round) {
            Bytes body(random() % 700);
            // Mostly small numbers, so that some counts of lists fit.
            for (uint8_t& byte : body)
                byte = random() % 8 ? 0 : static_cast<uint8_t>(random() % 4 ? random() % 4 : random());
            try {
                size_t read = Unpack(*record, body);
                ASSERT_EQ(Packed(*record), Bytes(body.begin(), body.begin() + read)) << name;
                ++accepted;
            } catch (const MsgError&) {
            }
        }
    }
    // More than 700 layouts with 60 rounds each make over 42000 tries. The bound keeps the test
    // from passing when nearly everything is refused, since a refusal compares no bytes.
    EXPECT_GT(accepted, 10000);
}

TEST(MsgData, ReceivedCountsReserveNoMemory) {
    MsgData_sSceneObjectDISAPPEA objects;
    // The count asks for far more than the one element that the eight bytes after it can hold. It
    // has to be refused before the list reserves memory, or a tiny message could demand gigabytes.
    EXPECT_THROW(Unpack(objects, Bytes{0xFF, 0xFF, 0xFF, 0xFF, 1, 2, 3, 4, 5, 6, 7, 8}), MsgError);
    EXPECT_EQ(objects.ObjectID.capacity(), 0u);
    MsgData_sChatSysNotice notice;
    EXPECT_THROW(Unpack(notice, Bytes{0, 0, 0, 0, 0, 0, 0, 0x7F, 'a'}), MsgError);
    EXPECT_LT(notice.Param.capacity(), 100u);
    MsgData_sGetMailResult mails;
    EXPECT_THROW(Unpack(mails, Bytes{0xFF, 0xFF, 0xFF, 0x7F, 0, 0}), MsgError);
    EXPECT_EQ(mails.items.capacity(), 0u);

    MsgData_sSkillTargetList targets;
    targets.Targets = {1, 2};
    // The count is a single signed byte here, so 0xFF is -1. A negative count is read as an empty
    // list: reading stops after 13 bytes, the eight nines stay unread, and the two old targets are
    // dropped.
    EXPECT_EQ(Unpack(targets, Bytes{1, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0, 0xFF, 9, 9, 9, 9, 9, 9, 9, 9}), 13u);
    EXPECT_EQ(targets.TargetCount, -1);
    EXPECT_TRUE(targets.Targets.empty());
}

TEST(MsgData, CountsLimitPackedElements) {
    MsgData_cPickUpItem drops;
    drops.IDs = {1, 2, 3, 4, 5};
    // The count field decides, not the length of the list: 3 of the 5 IDs are packed. A count of 6
    // asks for an element that isn't there, so pack throws.
    drops.DataSize = 3;
    EXPECT_EQ(Packed(drops).size(), 4u + 3 * 8);
    drops.DataSize = 6;
    EXPECT_THROW(Packed(drops), MsgError);

    MsgData_cDelMail mails;
    // The null in the second place doesn't matter while the count is 1, as pack doesn't get that
    // far. With a count of 2 it would have to be sent, and pack throws.
    mails.items = {New<MsgData_cReqMailDelVo>(), nullptr};
    mails.count = 1;
    EXPECT_EQ(Packed(mails).size(), 12u);
    mails.count = 2;
    EXPECT_THROW(Packed(mails), MsgError);

    // A list of fixed length is sent whole, with its empty slots.
    MsgData_sOpenMailResult mail;
    EXPECT_EQ(mail.items[7], nullptr);
    mail.items[1] = New<MsgData_sMailItemVo>();
    mail.items[1]->itemid = 7;
    Bytes body = Packed(mail);
    EXPECT_EQ(body.size(), 617u);
    // The items begin at byte 521 and take 12 bytes each, so eight of them end at 521 + 96 = 617.
    // Byte 533 is the low byte of the itemid in slot 1, behind the empty slot 0.
    EXPECT_EQ(body[521 + 12], 7);
}

TEST(MsgData, TextsAreCutToTheirWidth) {
    MsgData_cFindFriend find;
    find.RoleName = "abc";
    Bytes body = Packed(find);
    EXPECT_EQ(body.size(), 32u);
    EXPECT_EQ(Bytes(body.begin(), body.begin() + 5), (Bytes{'a', 'b', 'c', 0, 0}));

    // A full field has no zero byte at its end. A longer text is cut between two characters.
    find.RoleName = std::string(32, 'x');
    EXPECT_EQ(find.RoleName.Str().size(), 32u);
    std::string chinese;
    for (int i = 0; i < 11; ++i) chinese += "剑";
    find.RoleName = chinese;
    // Each of these characters takes three bytes in UTF-8. Eleven make 33, one more than the field
    // holds, so ten remain with 30 bytes.
    EXPECT_EQ(find.RoleName, chinese.substr(0, 30));
    // A character that the sender has cut in the middle is read as U+FFFD.
    Unpack(find, Bytes(32, 0xE5));
    // 0xE5 opens a three-byte character, but no byte here continues one. U+FFFD takes three bytes
    // itself, hence the length of the substring.
    EXPECT_EQ(find.RoleName.Str().substr(0, 3), "\uFFFD");
}

TEST(MsgData, LogTextIsOneLineWithoutSecrets) {
    MsgData_cLogin login;
    login.Account = "me\nand you";
    login.Sign = "f00d";
    login.ServerID = 7;
    std::string text = login.ToText();
    EXPECT_EQ(text.substr(0, 42), "MsgData_cLogin Account=\"me?and you\" Platfo") << text;
    EXPECT_NE(text.find(" ServerID=7 "), text.npos) << text;
    EXPECT_NE(text.find(" Sign=*** "), text.npos) << text;

    MsgData_sRoleInfo roles;
    roles.Roles.push_back(New<MsgData_sLoginRole>());
    roles.Roles[0]->ID = -5;
    // RoleCount is 0 although the list has a role: the text shows the fields as they stand and
    // doesn't limit a list by its count.
    EXPECT_EQ(roles.ToText().substr(0, 65), "MsgData_sRoleInfo SelectIndex=0 RoleCount=0 Roles=[{ID=-5 Name=\"\"");
    MsgData_sSceneObjectDISAPPEA objects;
    objects.ObjectID.assign(100, 1);
    EXPECT_EQ(objects.ToText(), "MsgData_sSceneObjectDISAPPEA count=0 ObjectID=[1, 1, 1, 1, 1, 1, 1, 1, and 92 more]");
}

TEST(SceneObject, KindChoosesTheRecord) {
    const std::map<int, std::string> kinds = {{1, "Item"},      {2, "Monster"},       {3, "NPC"},  {4, "Human"},
                                              {5, "StaticObj"}, {6, "Collection"},    {9, "Trap"}, {12, "Pet"},
                                              {13, "BiaoChe"},  {15, "VirtualPlayer"}};
    for (int kind = 0; kind < 20; ++kind) {
        // Zero apart from two bytes: the low byte of Guid at offset 4 and the kind at offset 12,
        // which selects the record. The size is more than these records need, so reading doesn't
        // fail for want of data.
        Bytes body(900);
        body[4] = 42;
        body[12] = static_cast<uint8_t>(kind);
        NetReadBuffer buffer(body);
        auto object = UnpackSceneObject(buffer);
        auto expected = kinds.find(kind);
        ASSERT_EQ(object != nullptr, expected != kinds.end()) << kind;
        if (!object) continue;
        EXPECT_EQ(object->GetType().Name(), "QEND.MsgData_sSceneObjectEnter" + expected->second);
        EXPECT_EQ(object->Guid, 42);
        // Reading has to stop where the record ends although more bytes follow, or whatever is
        // read next from the same buffer would start at the wrong place.
        EXPECT_EQ(buffer.Pos(), Packed(*object).size());
    }
}

}  // namespace
}  // namespace QEND
