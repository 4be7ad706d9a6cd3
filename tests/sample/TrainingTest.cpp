// Training of a role and its equipment: everything costs something, makes the role stronger, and is kept.
#include "net/msg/Activity.h"
#include "net/msg/Dungeon.h"
#include "net/msg/Equip.h"
#include "net/msg/EquipGrowth.h"
#include "net/msg/Growth.h"
#include "net/msg/Item.h"
#include "net/msg/OtherPlayer.h"
#include "net/msg/Social.h"
#include "sample/SampleWorld.h"
#include "server/Bag.h"
#include "server/Chat.h"
#include "server/Crowns.h"
#include "server/Equipment.h"
#include "server/Growth.h"
#include "server/Quests.h"
#include "server/Training.h"

namespace {

// Sends the requests of a player over a connection and compares the answers with the role as the
// server itself holds it. A test usually notes an attribute, asks for one step of growth, and
// expects the exact gain as well as the refusal of a step that is not earned or cannot be paid.
// Some states are set directly in the world, such as experience, items or a dead boss, so that a
// test needs no long play. What must outlast a restart is written, read into a copy of the role
// and written again.
class Training : public SampleMaps {
protected:
    // The member below is bound before this body runs, so the role can be used here. Costs in the
    // tests are counted from these 1000.
    Training() { role.attributes[eaUnbindGold] = 1000; }

    // The id of the answer carries its message type, so that an id and a type that don't belong
    // together do not compile.
    template <class T, class R>
    T Ask(MsgId<R> cmd, const R& request, MsgId<T> answer) {
        anna.Send(cmd, request);
        return anna.Await<T>(answer);
    }
    double Gold() { return role.Get(eaUnbindGold); }
    // Puts on an item from the bag.
    void Wear(int32_t id) {
        // The item must be in role.items, as the result of the search is used unchecked. With
        // several of one id the first is taken. The target place is the slot that the item's own
        // data names.
        MsgData_cSwapItem request;
        request.SrcPos = std::ranges::find(role.items, id, &sample::Item::id)->pos;
        request.DstBag = sample::BAG_WORN;
        request.DstPos = world.data.items.at(id).slot;
        EXPECT_EQ(Ask<MsgData_sSwapItemResult>(NetMsgDef::C_SWAP_ITEM, request, NetMsgDef::S_SWAP_ITEM_RESULT).Result,
                  sample::ITEM_OK);
    }
    // Returns the data of a feature as it is after a restart of the server.
    std::string FeatureDataAfterRestart(const sample::Feature& feature) {
        // Only featureData is emptied in the copy; its attributes, items and look stay those of
        // the living role. A value that write leaves out is therefore noticed only if it is
        // expected in the returned text or was kept in featureData.
        sample::Role restored = role;
        restored.featureData = {};
        feature.read(world, restored, feature.write(role));
        return feature.write(restored).Write();
    }

    // A reference to the role in the world, not a copy: what the server changes is seen here at
    // once.
    sample::Role& role = RoleOf("anna");
};

TEST_F(Training, MountStepsCostGoldAndAddPower) {
    const double life = role.Get(eaMaxHp), power = role.Get(eaPower);
    MsgData_sRideLvlUpInfo mount;
    // Only the last of the five answers is kept. Together the steps cost 100 + 150 = 250 gold,
    // which leaves 750, and they end exactly at level 2 with no progress left over.
    for (int32_t step = 0; step < 5; ++step)
        mount =
            Ask<MsgData_sRideLvlUpInfo>(NetMsgDef::C_RIDE_LEVEL_UP, MsgData_cRideLvlUp(), NetMsgDef::S_RIDE_LEVEL_UP);
    EXPECT_EQ(std::tuple(mount.Result, mount.RideLevel, mount.StarProgress), std::tuple(0, 2, 0));
    EXPECT_EQ(Gold(), 1000 - (5 * 20 + 10 * 15));
    EXPECT_EQ(role.Get(eaMaxHp), life + 150);
    EXPECT_EQ(role.Get(eaPower), power + 15);
    MsgData_cChangeRide ride;
    // The pairs are the wished mount and the one ridden afterwards. At level 2, mounts 1 and 2 can
    // be chosen; 3 and -1 change nothing, and the answer names the mount ridden before.
    for (auto [wish, rides] : {std::pair(1, 1), std::pair(3, 1), std::pair(2, 2), std::pair(-1, 2)}) {
        ride.ID = wish;
        EXPECT_EQ(Ask<MsgData_sChangeRideId>(NetMsgDef::C_CHANGE_RIDE, ride, NetMsgDef::S_CHANGE_RIDE).ID, rides);
    }
    // Too little for another step: the answer is -1 and the level stays 2.
    role.attributes[eaUnbindGold] = 10;
    mount = Ask<MsgData_sRideLvlUpInfo>(NetMsgDef::C_RIDE_LEVEL_UP, MsgData_cRideLvlUp(), NetMsgDef::S_RIDE_LEVEL_UP);
    EXPECT_EQ(std::pair(mount.Result, mount.RideLevel), std::pair(-1, 2));

    MsgData_sMagicWeaponLevelUp weapon = Ask<MsgData_sMagicWeaponLevelUp>(
        NetMsgDef::C_MagicWeaponLevelUp, MsgData_cMagicWeaponLevelUp(), NetMsgDef::S_MagicWeaponLevelUp);
    EXPECT_EQ(weapon.result, sample::TRAIN_ROLE_LEVEL_TOO_LOW) << "from the second level on";

    MsgData_cUseAttrDan pill;
    pill.Type = 1;
    auto eat = [&] { return Ask<MsgData_sUseAttrDan>(NetMsgDef::C_USE_ATTR_DAN, pill, NetMsgDef::S_USE_ATTR_DAN); };
    EXPECT_NE(eat().Result, 0) << "he has no herb";
    ASSERT_TRUE(sample::Give(world, role, 4, 1));
    EXPECT_EQ(eat().PillNumber, 1);
    // The one herb was used up by the pill before, so the same request fails again.
    EXPECT_NE(eat().Result, 0);
    EXPECT_EQ(FeatureDataAfterRestart(sample::training), sample::training.write(role).Write());
}

TEST_F(Training, DivineWeaponShowsOnlyReachedLevels) {
    // The experience comes first, because without it the first step is refused for the role's
    // level, as the mount test shows.
    sample::GainExperience(world, role, 100);
    MsgData_cMagicWeaponChangeModel look;
    auto choose = [&](int32_t level) {
        look.level = level;
        return Ask<MsgData_sMagicWeaponChangeModel>(NetMsgDef::C_MagicWeaponChangeModel, look,
                                                    NetMsgDef::S_MagicWeaponChangeModel)
            .level;
    };
    EXPECT_EQ(choose(1), 0) << "it is not trained";
    Ask<MsgData_sMagicWeaponLevelUp>(NetMsgDef::C_MagicWeaponLevelUp, MsgData_cMagicWeaponLevelUp(),
                                     NetMsgDef::S_MagicWeaponLevelUp);
    EXPECT_EQ(choose(1), 1);
    // The answer holds the level shown, not the one asked for. After one step level 1 is reached,
    // so 2 and -1 both leave 1 in place.
    EXPECT_EQ(choose(2), 1);
    EXPECT_EQ(choose(-1), 1);
    EXPECT_EQ(role.look.divine, 1);
}

// The server keeps which cloak a role shows, that it hides its costume, and a mount that it has for a time only.
TEST_F(Training, CloakCostumeAndMountChoicesAreKept) {
    Load(anna);
    anna.pace = 0.05;
    anna.Answers();  // what the game hears at the start
    sample::GainExperience(world, role, 600);
    auto cloak = [&](int32_t look) {
        MsgData_cPiFengChangeModel request;
        request.level = look;
        anna.Send(NetMsgDef::C_PiFengChangeModel, request);
        return anna.Await<MsgData_sPiFengInfo>(NetMsgDef::S_PiFengInfo).useLevel;
    };
    EXPECT_EQ(cloak(1), 0) << "it is not trained";
    Ask<MsgData_sPiFengInfo>(NetMsgDef::C_PiFengLevelUp, MsgData_cPiFengLevelUp(), NetMsgDef::S_PiFengInfo);
    EXPECT_EQ(cloak(1), 1);
    EXPECT_EQ(cloak(2), 1);

    MsgData_cUpdateFashionState hide;
    // Any state but a plain 1 would do to show that the server stores a flag: 7 is sent and 1 is
    // kept.
    hide.State = 7;
    anna.Send(NetMsgDef::C_FASHION_SET_STATE, hide);
    anna.Answers();
    EXPECT_EQ(role.look.hidesFashion, 1);

    ASSERT_TRUE(sample::Give(world, role, 24, 1));
    MsgData_cUseItem whistle;
    // Takes the item just given to be the last one in the list.
    whistle.Pos = role.items.back().pos;
    whistle.Count = 1;
    const auto rides = Ask<MsgData_sRideInfo>(NetMsgDef::C_USE_ITEM, whistle, NetMsgDef::S_RIDE_INFO);
    ASSERT_EQ(rides.FeatureRideCount, 1u);
    EXPECT_EQ(std::pair(rides.RideID, rides.FeatureRideList[0]->RideID), std::pair(1001, 1001));
    // Time is the moment at which the loan ends, in Unix seconds, not the time left. The bound is
    // a lower one because the clock moves on during the test.
    EXPECT_GT(rides.FeatureRideList[0]->Time, sample::World::UnixTime() + 1700);
    // The text stops before the end of the loan, which differs from run to run. The cloak is 1
    // although 2 was asked for last, and divine is 0 as that weapon was not trained here.
    EXPECT_THAT(FeatureDataAfterRestart(sample::training),
                testing::HasSubstr(R"("hidesFashion":1,"divine":0,"cloak":1,"ride":1001,"lent":{"1001":)"));
    // A negative time puts the end of the loan into the past, so that nobody has to wait for it.
    // The second message from here on must name the ordinary mount again.
    sample::LendMount(role, 1001, -3600);
    anna.Await<MsgData_sRideInfo>(NetMsgDef::S_RIDE_INFO);
    EXPECT_EQ(anna.Await<MsgData_sRideInfo>(NetMsgDef::S_RIDE_INFO).RideID, 1) << "its time is over";
}

TEST_F(Training, CompanionRaisesAttackWhileActive) {
    sample::GainExperience(world, role, 300);
    MsgData_cHongyanFight request;
    request.ID = 101;
    auto send = [&](int32_t state) {
        request.State = state;
        return Ask<MsgData_sHongyanFight>(NetMsgDef::C_HONGYANFIGHT, request, NetMsgDef::S_HONGYANFIGHT).Result;
    };
    EXPECT_NE(send(2), 0) << "he has none";
    MsgData_cHongyanAct meet;
    meet.ID = 1;
    EXPECT_EQ(Ask<MsgData_sHongyanAct>(NetMsgDef::C_HONGYANACT, meet, NetMsgDef::S_HONGYANACT).Result, 0);
    // Noted after the meeting, so that only the gain from the active companion is measured.
    const double attack = role.Get(eaAtk);
    // State 2 sent twice gives 15, not 30, and state 1 takes the gain away completely.
    for (auto [state, gain] : {std::pair(2, 15), std::pair(2, 15), std::pair(1, 0)}) {
        EXPECT_EQ(send(state), 0);
        EXPECT_EQ(role.Get(eaAtk), attack + gain);
    }
}

TEST_F(Training, ACrownIsWonFromItsBoss) {
    Load(anna);
    MsgData_cReqCrownFight fight;
    fight.id = 2;
    anna.Send(NetMsgDef::C_CROWNFIGHT, fight);
    EXPECT_EQ(anna.Await<MsgData_sChatSysNotice>(NetMsgDef::S_CHAT_SYSTEM_NOTICE).ID, sample::NOTICE_NOT_POSSIBLE)
        << "the other crown comes first";
    // Noted before both fights: leaving the second one must lead back to this map, not to one of
    // the dungeons.
    const auto home = role.place.map;
    fight.id = 1;
    anna.Send(NetMsgDef::C_CROWNFIGHT, fight);
    anna.Await<MsgData_sEnterDungeonResult>(NetMsgDef::S_EnterDungeonResult);
    Load(anna);
    anna.Answers(3);
    // The boss is declared dead instead of being fought. It must already stand on the map, so this
    // comes after the dungeon is entered and loaded.
    std::ranges::find(role.map->things, 211, &sample::Thing::configId)->dead = true;
    anna.pace = 0.1;
    EXPECT_EQ(anna.Await<MsgData_sResCrownActive>(NetMsgDef::S_CROWNACTIVE).ID, 1);
    fight.id = 2;
    anna.Send(NetMsgDef::C_CROWNFIGHT, fight);
    anna.Await<MsgData_sEnterDungeonResult>(NetMsgDef::S_EnterDungeonResult);
    Load(anna);
    anna.Send(NetMsgDef::C_CROWNFIGHTLEAVE, MsgData_cReqCrownFightLeave());
    anna.Answers();
    EXPECT_EQ(role.place.map, home);

    const double attack = role.Get(eaAtk), defence = role.Get(eaDef);
    MsgData_cReqCrownSkillUp gift;
    gift.ID = 1;
    // Both choices are accepted, but the second replaces the first: attack is back at its old
    // value, defence has 20 more, and the saved data holds just 2 for crown 1.
    for (int32_t which : {1, 2}) {
        gift.SkillID = which;
        EXPECT_EQ(Ask<MsgData_sResCrownSkillUp>(NetMsgDef::C_SKILLUP, gift, NetMsgDef::S_CROWNSKILLUP).Result, 0);
    }
    EXPECT_EQ(std::pair(role.Get(eaAtk), role.Get(eaDef)), std::pair(attack, defence + 20)) << "one at a time";
    EXPECT_EQ(FeatureDataAfterRestart(sample::crowns), R"({"1":2})");
}

TEST_F(Training, DefeatByCrownBossReturnsPlayerHome) {
    Load(anna);
    const auto home = role.place.map;
    // A failed ASSERT leaves only this lambda, before the role is marked dead; the test itself
    // goes on.
    auto fall = [&] {
        MsgData_cReqCrownFight fight;
        fight.id = 1;
        anna.Send(NetMsgDef::C_CROWNFIGHT, fight);
        anna.Await<MsgData_sEnterDungeonResult>(NetMsgDef::S_EnterDungeonResult);
        Load(anna);
        anna.Answers(3);
        ASSERT_NE(role.place.map, home);
        role.dead = true;
    };
    fall();
    anna.pace = 0.1;
    EXPECT_NE(anna.Await<MsgData_sResCrownFightResult>(NetMsgDef::S_CROWNRESULT).Result, 0);
    EXPECT_EQ(role.place.map, home);
    EXPECT_FALSE(role.dead);

    fall();
    // Makes the fight as recent as can be when the connection closes. The role must still be home
    // and alive within two steps, 0.2 seconds in all.
    role.foughtAt = world.now;
    role.client->Close("he doesn't want to have lost");
    for (int i = 0; i < 2; ++i) server.Step(0.1);  // sooner than anybody logs in
    EXPECT_EQ(role.place.map, home);
    EXPECT_FALSE(role.dead);
}

TEST_F(Training, RankAndRealmPointsMustBeEarned) {
    MsgData_cGuanZhiLevelUp request;
    auto ask = [&](int32_t type) {
        request.type = type;
        return Ask<MsgData_sGuanZhiLevelUp>(NetMsgDef::C_GuanZhiLevelUp, request, NetMsgDef::S_GuanZhiLevelUp);
    };
    EXPECT_NE(ask(1).result, 0) << "he has none";
    // Loads a saved state with two finished quests instead of playing them. They are worth 30
    // points; the rank takes 20 and 10 remain, so the quests are not counted twice and the next
    // rank is refused.
    sample::quests.read(world, role, engine::Json::Parse(R"({"now": [], "done": [1, 2], "day": 0, "rounds": 0})"));
    EXPECT_EQ(ask(1).val, 30);
    EXPECT_EQ(ask(2).id, 2);
    EXPECT_EQ(role.look.rank, 2);
    EXPECT_EQ(ask(1).val, 10) << "what was left of them";
    EXPECT_NE(ask(2).result, 0);

    const double attack = role.Get(eaAtk);
    MsgData_cDianfengSave save;
    save.ListSize = 1;
    save.Data = {engine::New<DianfengInfo_Attr>()};
    save.Data[0]->ID = 1;
    auto put = [&](int32_t points) {
        save.Data[0]->Num = points;
        return Ask<MsgData_sDianfengSave>(NetMsgDef::C_DianfengSave, save, NetMsgDef::S_DianfengSave).Result;
    };
    EXPECT_NE(put(1), 0);
    sample::GainExperience(world, role, 250);
    // The experience alone already raises attack, so the gain of the points is measured from here:
    // two points add 8. The reset must come back to this value, which also shows that the refused
    // 3 and -5 left nothing behind.
    const double grown = role.Get(eaAtk);
    EXPECT_GT(grown, attack);
    EXPECT_EQ(put(2), 0);
    EXPECT_EQ(role.Get(eaAtk), grown + 8);
    EXPECT_NE(put(3), 0);
    EXPECT_NE(put(-5), 0);
    Ask<MsgData_sDianfengReset>(NetMsgDef::C_DianfengReset, MsgData_cDianfengReset(), NetMsgDef::S_DianfengReset);
    EXPECT_EQ(role.Get(eaAtk), grown);
}

TEST_F(Training, EquipmentBonusesAddUp) {
    role.attributes[eaLevel] = 5;
    const double before = role.Get(eaPower), attack = role.Get(eaAtk);
    for (int32_t id : {5, 2003, 30}) ASSERT_TRUE(sample::Give(world, role, id, 1));
    Wear(5);
    EXPECT_EQ(role.Get(eaAtk), attack + 40) << "in the place of the first sword";
    const double crit = role.Get(eaCri);
    Wear(2003);
    EXPECT_EQ(role.Get(eaCri), crit + 8) << "two pieces of one set";

    MsgData_cEquipPosLevelUp slot;
    EXPECT_EQ(Ask<MsgData_sEquipPosLevelUp>(NetMsgDef::C_EQUIPPOSLEVELUP, slot, NetMsgDef::S_EQUIPPOSLEVELUP).level, 1);
    // 40 from the sword and 5 from the strengthened slot.
    EXPECT_EQ(role.Get(eaAtk), attack + 45);
    slot.pos = 12;
    EXPECT_NE(Ask<MsgData_sEquipPosLevelUp>(NetMsgDef::C_EQUIPPOSLEVELUP, slot, NetMsgDef::S_EQUIPPOSLEVELUP).result,
              0);

    MsgData_cReqEquipGemInset gem;
    gem.Guid = std::ranges::find(role.items, 30, &sample::Item::id)->uid;
    gem.Pos = 1;
    Ask<MsgData_sReqEquipGemInset>(NetMsgDef::C_GEMINSET, gem, NetMsgDef::S_GEMINSET);
    EXPECT_EQ(role.Get(eaAtk), attack + 45) << "that cell is closed";
    gem.Pos = 0;
    Ask<MsgData_sReqEquipGemInset>(NetMsgDef::C_GEMINSET, gem, NetMsgDef::S_GEMINSET);
    EXPECT_EQ(role.Get(eaAtk), attack + 53);
    // Another gem takes its place, and the first one goes back even into a full bag.
    ASSERT_TRUE(sample::Give(world, role, 31, 1));
    // Ends when Give finds no more room. The gem that is replaced below must then go back into a
    // full bag.
    while (sample::Give(world, role, 5, 1)) {
    }
    // Gem 31 adds no attack, so the value falls from 53 to 45 and returns with gem 30. The second
    // round can find gem 30 only if the first exchange gave it back.
    for (auto [kind, gain] : {std::pair(31, 45), std::pair(30, 53)}) {
        gem.Guid = std::ranges::find(role.items, kind, &sample::Item::id)->uid;
        EXPECT_EQ(Ask<MsgData_sReqEquipGemInset>(NetMsgDef::C_GEMINSET, gem, NetMsgDef::S_GEMINSET).Size, 1u);
        EXPECT_EQ(role.Get(eaAtk), attack + gain);
    }

    MsgData_cEquipPeiYang refine;
    // Many items have id 5 by now. The first one found has to be the worn one, or the accepted
    // offer would not raise attack.
    refine.id = std::ranges::find(role.items, 5, &sample::Item::id)->uid;
    MsgData_cEquipPeiYangSet keep;
    keep.id = refine.id;
    auto acceptOffer = [&] {
        return Ask<MsgData_sEquipPeiYangSet>(NetMsgDef::C_EquipPeiYangSet, keep, NetMsgDef::S_EquipPeiYangSet).result;
    };
    EXPECT_NE(acceptOffer(), 0) << "nothing was offered";
    auto offer = Ask<MsgData_sEquipPeiYang>(NetMsgDef::C_EquipPeiYang, refine, NetMsgDef::S_EquipPeiYang);
    EXPECT_EQ(role.Get(eaAtk), attack + 53);
    // Stands for a new login without closing the connection. The open offer must be sent again
    // with the same value, not rolled anew.
    sample::equipment.onConnected(world, role);
    EXPECT_EQ(anna.Await<MsgData_sEquipPeiYang>(NetMsgDef::S_EquipPeiYang).items.at(0)->wash, offer.items.at(0)->wash)
        << "until he takes it, also when he comes back";
    EXPECT_EQ(acceptOffer(), 0);
    // The gain is read from the offer, so the test does not depend on a certain value.
    EXPECT_EQ(role.Get(eaAtk), attack + 53 + offer.items.at(0)->wash);
    EXPECT_EQ(FeatureDataAfterRestart(sample::equipment), sample::equipment.write(role).Write());

    MsgData_cOtherHumanInfo look;
    look.RoleID = role.id;
    look.Type = 1;
    bert.Send(NetMsgDef::C_OTHER_PLAYER_INFO, look);
    auto profile = bert.Await<MsgData_sOtherHumanBSInfoRet>(NetMsgDef::S_OTHER_PLAYER_BASE);
    ASSERT_EQ(profile.ItemEquipCount, 2u);
    EXPECT_EQ(profile.ItemEquipList[0]->GroupId, 1);

    // Without this equipment its gains are gone, except that of the strengthened slot, which also helps the first
    // sword.
    Wear(1);
    // Both exchanges must succeed although the bag was filled above, as Wear expects ITEM_OK.
    Wear(2001);
    EXPECT_EQ(role.Get(eaAtk), attack + 9);
    EXPECT_EQ(role.Get(eaPower), before + 18);
}

}  // namespace
