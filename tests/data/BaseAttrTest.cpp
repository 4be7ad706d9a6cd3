// The figures of a character.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "data/PlayerData.h"
#include "engine/localisation/Localisation.h"
#include "engine/object/Runtime.h"
#include "net/msg/Player.h"
#include "net/msg/SceneObject.h"

namespace QEND {
namespace {

// The runtime is declared before the figures, so it is constructed first and destroyed last: the
// engine is up for as long as attr exists.
class Attributes : public testing::Test {
protected:
    engine::Runtime runtime;
    BaseAttr attr;
};

constexpr auto OutOfRange(int32_t t) { return static_cast<BasicAttrEnum>(t); }

TEST_F(Attributes, ValuesAreStoredAndInvalidKindsIgnored) {
    // A level is cut, not rounded: 3.9 reads as 3. The speed can be compared exactly because 4.5 +
    // 0.25 = 4.75 has no rounding error in a float.
    attr.SetBasicAttrValue(BasicAttrEnum::Level, 3.9);
    attr.SetBasicAttrValue(BasicAttrEnum::Speed, 4.5);
    attr.AddBasicAttrValue(BasicAttrEnum::Speed, 0.25);
    EXPECT_EQ(attr.Level(), 3);
    EXPECT_EQ(attr.Speed(), 4.75f);
    // Seven billion does not fit into 32 bits, so health must not pass through an int32_t on its
    // way in or out.
    attr.SetCurHP(7'000'000'000);
    EXPECT_EQ(attr.GetBasicAttrValue(BasicAttrEnum::CurHP), 7e9);

    const BaseAttr::Values before = attr.Attrs();
    // 36 lies directly above 35, the highest kind that the stat types below map to. Writing to
    // such a kind must not change a neighbouring value either, hence the snapshot.
    for (int32_t t : {-1, 0, 36, 1000}) {
        attr.SetBasicAttrValue(OutOfRange(t), 5);
        attr.AddBasicAttrValue(OutOfRange(t), 5);
        EXPECT_EQ(attr.GetBasicAttrValue(OutOfRange(t)), 0) << t;
    }
    attr.SetBasicAttrValue(BasicAttrEnum::Speed, std::nan(""));
    EXPECT_EQ(attr.Attrs(), before);

    // A value that is too large for a property is read as the largest one.
    attr.SetBasicAttrValue(BasicAttrEnum::Level, 1e300);
    // A plain cast of 1e300 to int32_t is undefined in C++, so the value has to be limited before
    // it is converted.
    EXPECT_EQ(attr.Level(), std::numeric_limits<int32_t>::max());

    // Clearing resets the values but leaves the state bits alone: a dead unit stays dead.
    attr.SetUnitBit(UNIT_BIT_DEAD, true);
    attr.ClearBasicAttr();
    EXPECT_EQ(attr.CurHP(), 0);
    EXPECT_TRUE(attr.GetUnitBit(UNIT_BIT_DEAD));
    for (int32_t bit : {-1, 0, 34, 1000}) {
        attr.SetUnitBit(bit, true);
        EXPECT_FALSE(attr.GetUnitBit(bit)) << bit;
    }
}

TEST_F(Attributes, ServerStatTypesMapToAttributes) {
    // The protocol and the scripts use these numbers.
    const std::pair<int, int> kinds[] = {{eaHp, 11}, {eaPower, 7}, {eaSpeed, 26}, {eaHpPool, 32}, {115, 35}};
    for (auto [stat, number] : kinds)
        EXPECT_EQ(static_cast<int32_t>(BaseAttr::GetBasicAttrTypeFromStatType(static_cast<int8_t>(stat))), number);
    // The braces around eaZone turn it into an int, because all elements of the list must have one
    // type for the loop.
    for (int stat : {int{eaZone}, 0, -1, 10, 127})
        EXPECT_EQ(BaseAttr::GetBasicAttrTypeFromStatType(static_cast<int8_t>(stat)), BasicAttrEnum::Unkonw) << stat;
}

TEST_F(Attributes, NamesAreLocalised) {
    auto& texts = engine::Shared<engine::Localisation>();
    // Kinds without a text of their own use text 152 followed by their number, so Level, which is
    // 4, becomes "no. 4".
    texts.Source(0)->Import("Key,Chinese\nCS.BaseAttr.109.0,nothing\nCS.BaseAttr.138.0,last\nCS.BaseAttr.152.0,no. \n",
                            engine::LanguageSource::ImportMode::Replace);
    EXPECT_EQ(BaseAttr::GetBasicAttrName(BasicAttrEnum::Unkonw), "nothing");
    EXPECT_EQ(BaseAttr::GetBasicAttrName(BasicAttrEnum::HuiXinDamage), "last");
    EXPECT_EQ(BaseAttr::GetBasicAttrName(BasicAttrEnum::Level), "no. 4") << "without a text";
    EXPECT_EQ(BaseAttr::GetBasicAttrName(BasicAttrEnum::JingJieLevel), "no. 30");
}

TEST_F(Attributes, EnterMessagesSetValuesAndNames) {
    MsgData_sSceneObjectEnterMonster monster;
    // The message carries the speed in thousandths: 4500 becomes 4.5.
    monster.Speed = 4500;
    monster.MaxHp = 5e12;
    monster.CurHp = 10;
    attr.InitMonsterAttr(monster);
    EXPECT_FLOAT_EQ(attr.Speed(), 4.5f);
    EXPECT_EQ(attr.MaxHP(), 5'000'000'000'000);
    EXPECT_EQ(attr.CurHP(), 10);

    MsgData_sSceneObjectEnterHuman human;
    human.RoleName = "[12]Anna";
    human.Level = 8;
    human.Title = {5, 6, 7};
    attr.InitOtherPlayerAttr(human);
    EXPECT_EQ(attr.Name, "Anna");
    EXPECT_EQ(attr.Level(), 8);
    EXPECT_EQ(attr.HeroTitle, 5);

    MsgData_sSceneObjectEnterVirtualPlayer copy;
    copy.Guid = 77;
    copy.Name = "[3]Ben";
    // This message has a single health value, which fills both the maximum and the current health.
    copy.HP = 1234;
    attr.InitEnterVirtualAttr(copy);
    EXPECT_EQ(attr.Name, "Ben");
    EXPECT_EQ(attr.GuildID, 77);
    EXPECT_EQ(attr.MaxHP(), 1234);
    EXPECT_EQ(attr.CurHP(), 1234);
}

TEST_F(Attributes, MainPlayerActorSharesStateBits) {
    BaseAttr& player = *PlayerData::Instance().BaseAttr;
    player.Name = "Anna";
    player.Faction = 2;
    player.SetLevel(8);
    // The values are copied here, so the later level 9 of the player does not reach attr. The
    // state bits are shared instead, and a change on either side shows on the other.
    attr.InitFromPlayerData();
    EXPECT_EQ(attr.Name, "Anna");
    EXPECT_EQ(attr.Level(), 8);
    EXPECT_EQ(attr.Faction, 2);

    player.SetUnitBit(UNIT_BIT_IN_PK, true);
    EXPECT_TRUE(attr.GetUnitBit(UNIT_BIT_IN_PK));
    attr.SetUnitBit(UNIT_BIT_MOVING, true);
    EXPECT_TRUE(player.GetUnitBit(UNIT_BIT_MOVING));
    player.SetLevel(9);
    EXPECT_EQ(attr.Level(), 8);
}

TEST_F(Attributes, PlayerNameLosesServerPrefix) {
    struct Case {
        const char *sent, *name;
        int32_t server;
    };
    // A prefix counts only at the very start, with nothing but digits between the brackets and a
    // number that fits into int32_t. The first closing bracket ends it, so "[12]a]b" gives server
    // 12 and "a]b". Otherwise the name stays whole and the server is 0.
    const Case cases[] = {{"[12]Anna", "Anna", 12},
                          {"Anna", "Anna", 0},
                          {"[12]", "", 12},
                          {"a]b", "a]b", 0},
                          {"]", "]", 0},
                          {"[]x", "[]x", 0},
                          {"[12", "[12", 0},
                          {"[1a]x", "[1a]x", 0},
                          {"[-1]x", "[-1]x", 0},
                          {"[12]a]b", "a]b", 12},
                          {"", "", 0},
                          {"[99999999999]x", "[99999999999]x", 0},
                          {"x[12]Anna", "x[12]Anna", 0}};
    for (const Case& testCase : cases) {
        // Starting at -1 shows that the function writes the server even when it finds none.
        int32_t server = -1;
        EXPECT_EQ(PlayerData::GetPlayerName(testCase.sent, server), testCase.name) << testCase.sent;
        EXPECT_EQ(server, testCase.server) << testCase.sent;
    }
}

}  // namespace
}  // namespace QEND
