// Characters and things that the server announces: they come one after the other, stand there once, and go.
#include "actor/ActorHealth.h"
#include "actor/ActorOutfit.h"
#include "actor/EntityMgr.h"
#include "actor/MonsterObj.h"
#include "actor/MorphMgr.h"
#include "actor/NpcMgr.h"
#include "actor/OtherPlayer.h"
#include "actor/PetObj.h"
#include "actor/SceneLoader.h"
#include "config/ConfigManager.h"
#include "config/MapConfig.h"
#include "core/EventNames.h"
#include "core/GameSwitches.h"
#include "core/LuaMgr.h"
#include "data/DungeonMgr.h"
#include "data/TeamData.h"
#include "engine/behavior/BehaviorAgent.h"
#include "engine/script/ScriptEnvironment.h"
#include "hud/BossBloodShow.h"
#include "motion/ActorState.h"
#include "motion/DeathState.h"
#include "motion/MoveDispatcher.h"
#include "motion/WalkGrid.h"
#include "net/msg/Activity.h"
#include "res/GameObjPoolMgr.h"
#include "res/ResourceLoader.h"
#include "scene/CollectionObj.h"
#include "scene/DungeonMono.h"
#include "scene/Inhabitants.h"
#include "scene/MapMgr.h"
#include "types.h"

namespace QEND {
namespace {

using engine::Ref;
using engine::SceneObject;
using engine::Vec3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAre;

// Checks how announced characters and things come into the world, change and leave it. A test
// raises messages through the fixture, steps frames, and compares the ids in the actor and entity
// managers with those it expects. What matters is when a message arrives: while its subject is
// queued, while the model loads, after it is shown, or between two maps. Tests about loading first
// empty the pool, the prefabs and the list of loads, and tests that use LeaveFor call MapMgr::Init
// before it.
TEST_F(Inhabitants, MonstersAppearGraduallyNearestFirst) {
    Frames(5);
    for (int64_t id : {21, 22, 23}) Announce(Monster(id));
    Frames(1, 0.1);
    EXPECT_THAT(Here(), IsEmpty()) << "the first look measures the time before";
    // Two short frames bring two of the three, so the third is still queued when the slow frames
    // begin.
    Frames(2);
    EXPECT_THAT(Here(), ElementsAre(21, 22));
    // Four frames of 0.1 seconds bring nobody, but by the end of three more monster 23 has been
    // let in, although the frames are no faster.
    Frames(4, 0.1);
    EXPECT_THAT(Here(), ElementsAre(21, 22)) << "frames that take too long";
    Frames(3, 0.1);
    EXPECT_THAT(Here(), ElementsAre(21, 22, 23)) << "but nobody waits for ever";
    for (int64_t id : {24, 25, 26}) {
        auto monster = Monster(id);
        // Positions come in thousandths, so 24 stands at x = 90 and the others at x = 1. It is
        // announced first and still comes after them.
        monster.PosX = id == 24 ? 90'000 : 1000;
        Announce(monster);
    }
    Frames(1, 0.1);
    EXPECT_THAT(Here(), ElementsAre(21, 22, 23, 25, 26)) << "as many as in short frames, the nearest first";

    // Name, scale and the effect at the feet come from row 1 of t_monster, the health from the
    // record.
    auto wolf = Find<MonsterObj>(21);
    EXPECT_EQ(wolf->mBaseAttr->Name, "Wolf");
    EXPECT_EQ(wolf->GetTransform().LocalScale().x, 2);
    EXPECT_EQ(wolf->curHp(), 10);
    EXPECT_TRUE(wolf->GetTransform().FindChild("feet(Clone)"));
}

TEST_F(Inhabitants, MonsterRemovedWhileLoadingNeverAppears) {
    // Each way of removing a monster is tried in both stages, which makes ten runs.
    const std::function<void()> removals[] = {
        [] { Leave(21, EnEntType_Monster); },
        [] { Kill(21); },
        [] {
            auto message = engine::New<MsgData_sSceneObjectDISAPPEA>();
            message->ObjectID = {21};
            RaiseEvent(GE_OBJ_Disapper, EventParameter::Get(engine::Ptr<MsgData>(message)));
        },
        [] { RaiseEvent(GE_OBJ_CLEAR); },
        [] {
            RaiseEvent(GE_BEGIN_LOADSCENE);
            RaiseEvent(GE_AFTER_LOADSCENE);
        },
    };
    for (size_t i = 0; i < std::size(removals); ++i) {
        for (bool loading : {false, true}) {  // in the queue, and while its model loads
            // Without this the pooled body of model 11 would be used at once, and there would be
            // no stage in which the model loads.
            CoreEntry::gObjPoolMgr()->ReleaseObjectPool();
            CoreEntry::gResLoader()->ClearPrefabs();
            loads->Clear();
            Announce(Monster(21));
            // The cache count falls to 0 when the monster leaves the queue. As nobody is there
            // yet, the check below shows that its model is still on the way.
            if (loading) StepUntil([&] { return manager->GetCacheNumber(EnEntType_Monster) == 0; });
            ASSERT_THAT(Here(), IsEmpty());
            removals[i]();
            // Monster 22 uses the same model and is announced later. Once it stands there, 21
            // would have had its chance to appear as well.
            Announce(Monster(22));
            StepUntil([&] { return Find(22); });
            EXPECT_THAT(Here(), ElementsAre(22)) << "case " << i << ", loading: " << loading;
            RaiseEvent(GE_OBJ_CLEAR);
        }
    }
}

TEST_F(Inhabitants, ObjectsWithSameIdStaySeparate) {
    LuaMgr::Instance()->DoString("for id = 428, 431 do t_consts[id] = {fval = 1} end");
    // The first wolf is dying when its id is given to a second one, which is still queued when the
    // next message removes 21. Neither the body nor the queued record may be left after 300
    // frames, or six seconds.
    Announce(Monster(21));
    Settle();
    Kill(21);
    Frames(2);
    Leave(21, EnEntType_Monster);
    Announce(Monster(21));
    auto message = engine::New<MsgData_sSceneObjectDISAPPEA>();
    message->ObjectID = {21};
    RaiseEvent(GE_OBJ_Disapper, EventParameter::Get(engine::Ptr<MsgData>(message)));
    Frames(300);
    EXPECT_THAT(Here(), IsEmpty()) << "the second one has left as well";

    for (int32_t x : {5, 9}) {
        // The id 0 means that the server gave none, so it can't be used to spot a repetition. Two
        // places with two announcements each make four herbs.
        auto herb = Record<MsgData_sSceneObjectEnterCollection>(EnEntType_GatherObj, 0);
        herb.PosX = x * 1000;
        Announce(herb);
        Announce(herb);
        Settle();
    }
    EXPECT_THAT(CoreEntry::gEntityMgr()->GetAllEntities(), SizeIs(4)) << "without an id each is another one";
}

TEST_F(Inhabitants, ObjectsWithoutIdAppearAfterModelLoads) {
    CoreEntry::gObjPoolMgr()->ReleaseObjectPool();
    CoreEntry::gResLoader()->ClearPrefabs();
    loads->Clear();
    // The announcements are three frames apart, so they can meet the load of their common model at
    // different points. None may take the place of another because all have the id 0.
    for (int32_t x : {5, 9, 13}) {
        auto herb = Record<MsgData_sSceneObjectEnterCollection>(EnEntType_GatherObj, 0);
        herb.PosX = x * 1000;
        Announce(herb);
        Frames(3);
    }
    StepUntil([] { return CoreEntry::gEntityMgr()->GetAllEntities().size() == 3; });
}

TEST_F(Inhabitants, RepeatedAnnouncementsCreateNoDuplicates) {
    auto npc = Record<MsgData_sSceneObjectEnterNPC>(EnEntType_NPC, 31);
    auto guard = Record<MsgData_sSceneObjectEnterNPC>(EnEntType_NPC, 32, 2);
    // The pet is announced before its owner 34, so the tie between them has to be made when the
    // owner arrives.
    auto pet = Record<MsgData_sSceneObjectEnterPet>(EnEntType_Pet, 33);
    pet.Owner = 34;
    pet.Job = 1;
    auto herb = Record<MsgData_sSceneObjectEnterCollection>(EnEntType_GatherObj, 35);
    auto portal = Record<MsgData_sSceneObjectEnterStaticObj>(EnEntType_StaticObj, 36);
    auto trap = Record<MsgData_sSceneObjectEnterTrap>(EnEntType_Trap, 37);
    // Five of these are actors and three are entities: herb, portal and trap. That is where the
    // numbers in the checks come from.
    auto announceAll = [&] {
        Announce(Monster(21));
        Announce(npc);
        Announce(guard);
        Announce(pet);
        Announce(Player(34));
        Announce(herb);
        Announce(portal);
        Announce(trap);
    };
    auto entities = CoreEntry::gEntityMgr();
    auto expectEachOnce = [&](const char* when) {
        Settle();
        auto ids = Here();
        // The order of arrival isn't the subject here, so the ids are sorted before they are
        // compared.
        std::ranges::sort(ids);
        EXPECT_THAT(ids, ElementsAre(21, 31, 32, 33, 34)) << when;
        EXPECT_THAT(entities->GetAllEntities(), SizeIs(3)) << when;
        EXPECT_EQ(Find<PetObj>(33)->m_MasterActor, Find(34)) << when;
    };
    // No frame runs between the two rounds, so the second one meets the records while they are
    // still queued. The later round meets characters who are already shown.
    announceAll();
    announceAll();
    expectEachOnce("announced twice");
    // Held across the next announcements. It would be empty if the wolf had been destroyed and
    // replaced by a new one.
    Ref<ActorObj> wolf = Find(21);
    auto hurt = Monster(21);
    // The repeated record differs in health and place, which must count as news about the same
    // wolf and not as another one.
    hurt.CurHp = 4;
    hurt.PosX = 3000;
    Announce(hurt);
    announceAll();
    expectEachOnce("announced again");
    EXPECT_TRUE(wolf) << "and nobody was made anew";
    // The checks follow without a frame in between: clearing takes effect at once. The ids must be
    // free again afterwards, or the next round would be taken for repetitions.
    RaiseEvent(GE_OBJ_CLEAR);
    EXPECT_THAT(Here(), IsEmpty());
    EXPECT_THAT(entities->GetAllEntities(), IsEmpty());
    announceAll();
    expectEachOnce("after a reconnection");

    // The guard, who walks his rounds by himself, isn't taken away.
    for (auto [id, kind] : {std::pair(31, EnEntType_NPC),
                            {32, EnEntType_NPC},
                            {33, EnEntType_Pet},
                            {34, EnEntType_Player},
                            {21, EnEntType_Monster},
                            {35, EnEntType_GatherObj},
                            {36, EnEntType_StaticObj},
                            {37, EnEntType_Trap}})
        Leave(id, kind);
    EXPECT_THAT(Here(), ElementsAre(32));
    EXPECT_THAT(entities->GetAllEntities(), IsEmpty());
}

TEST_F(Inhabitants, PooledBodyIsResetForReuse) {
    Announce(Monster(21));
    Settle();
    // Keeps hold of the body itself, since the actor on it goes when the monster leaves.
    Ref<SceneObject> body = &Find(21)->Owner();
    Find(21)->Outfit().ChangeWing(21);
    StepUntil([] { return Find(21)->Outfit().HasWing(); });
    // The selection mark is shared, so it must be detached before the body goes back. Otherwise it
    // would lie in the pool along with the body.
    SceneObject* mark = CoreEntry::gSkillMgr()->GetSelectTag(true);
    ASSERT_TRUE(mark);
    mark->GetTransform().SetParent(&body->GetTransform());
    Leave(21, EnEntType_Monster);
    EXPECT_FALSE(mark->GetTransform().Parent());
    EXPECT_FALSE(body->ActiveInHierarchy());
    auto pet = Record<MsgData_sSceneObjectEnterPet>(EnEntType_Pet, 33);
    // Row 1 of t_hero uses model 11 like the wolf, which is why the pet is given the body that has
    // just come back.
    pet.Job = 1;
    Announce(pet);
    Settle();
    EXPECT_EQ(&Find<PetObj>(33)->Owner(), body.Get());
    // The monster's component must be gone, or one body would act as two characters. The wolf's
    // effect, wing and scale of 2 must not pass to the pet either.
    EXPECT_THAT(body->GetComponents<ActorObj>(), SizeIs(1));
    EXPECT_FALSE(body->GetTransform().FindChild("feet(Clone)"));
    EXPECT_EQ(body->GetTransform().FindChild("E_back")->ChildCount(), 0) << "no wing is left";
    EXPECT_EQ(body->GetTransform().LocalScale().x, 1);
}

TEST_F(Inhabitants, BossHasBossHealthBarFromStart) {
    // The packed wolf has hpCount 0. The row has to be changed before the announcement, because
    // the bar is expected as soon as the monster is there.
    LuaMgr::Instance()->DoString("t_monster[1].hpCount = 3");
    Announce(Monster(21));
    Settle();
    EXPECT_TRUE(Find(21)->Owner().GetComponent<BossBloodShow>()) << "told at his first word";
}

TEST_F(Inhabitants, MissingModelsGetReplacementsAndAreLogged) {
    // The result is dropped on purpose: what was logged until now must not count in the checks
    // below.
    Problems();
    Announce(Monster(21, 2));
    Announce(Monster(22, 9));
    Announce(Monster(23));
    // A player's record is queued under the monster kind. It must be passed over, not read as a
    // monster.
    manager->CacheSceneObj(EnEntType_Monster, 26, engine::New<MsgData_sSceneObjectEnterHuman>(Player(26)));
    StepUntil([&] { return Find(23) && Find(21); });
    EXPECT_FALSE(Find(26)) << "that record tells of no monster";
    EXPECT_EQ(Find(21)->Owner().Name(), "snowman(Clone)");
    EXPECT_EQ(Find(21)->mActorType, AT_BOSS);
    EXPECT_FALSE(Find(22));
    // Each problem must be logged exactly once, however often the queue is looked at.
    EXPECT_THAT(Problems(), testing::AllOf(testing::Contains(HasSubstr("model 13")).Times(1),
                                           testing::Contains(HasSubstr("t_monster has no row 9")).Times(1)));

    // The missing model can be loaded now: the next monster gets it, and no snowman in its place.
    CoreEntry::gObjPoolMgr()->PushPortalToPool(13);
    Leave(21, EnEntType_Monster);
    Announce(Monster(24, 2));
    // There is no row 9 in t_equip, so the clothes come from t_playerinfo, where profession 1 has
    // 2001, which leads to model 11.
    Announce(Player(25, 9));
    Settle();
    EXPECT_EQ(Find(24)->Owner().Name(), "Portal(Clone)");
    ASSERT_TRUE(Find(25)) << "in clothes that nobody here knows";
    EXPECT_EQ(Find(25)->resid, 11) << "he has his first ones on";
    // Replaces the record of a player who is already shown by none. The change of clothes has to
    // work from what his actor knows.
    manager->CacheSceneObj(EnEntType_Player, 25, nullptr);
    Change(25, MODEL_CHANGE_DRESS, 2002);
    Settle();
    EXPECT_EQ(Find(25)->resid, 12) << "no record tells nothing of him";
}

TEST_F(Inhabitants, ChosenRoleCountsAsOwnBeforeServerConfirms) {
    // The server hasn't named the player yet, and chosenID alone tells who he is. Without it his
    // own drop would look like a stranger's, and his own announcement would create a second body.
    PlayerData::Instance().RoleID = MainRole::Instance().serverID = 0;
    MainRole::Instance().chosenID = own;
    int dropCount = 0;
    CoreEntry::gEventMgr()->AddListener(GE_OBJ_ITEM_ENTER, [&](GameEvent, EventParameter*) { ++dropCount; });
    // The drops get the ids 35 and 36. Just the one that belongs to the player may be reported.
    for (int64_t owner : {own, own + 1}) {
        auto drop = Record<MsgData_sSceneObjectEnterItem>(EnEntType_Item, 30 + owner);
        drop.Owner = owner;
        Announce(drop);
    }
    Announce(Player(own));
    Settle();
    EXPECT_EQ(dropCount, 1) << "what he has won";
    EXPECT_THAT(Here(), testing::IsEmpty()) << "he is no guest in his world";
}

// Drops go when everything is cleared: nobody tells of those that have gone while the connection was lost.
TEST_F(Inhabitants, ClearingObjectsRemovesDrops) {
    // The interface learns of a lost drop through this event, so clearing must raise it for the
    // drop as a leave message would. The id travels in longParameter.
    std::vector<int64_t> removedIds;
    CoreEntry::gEventMgr()->AddListener(GE_OBJ_ITEM_LEAVE, [&](GameEvent, EventParameter* parameter) {
        removedIds.push_back(parameter->longParameter);
    });
    auto drop = Record<MsgData_sSceneObjectEnterItem>(EnEntType_Item, 31);
    drop.Owner = own;
    Announce(drop);
    Settle();
    RaiseEvent(GE_OBJ_CLEAR);
    EXPECT_THAT(removedIds, ElementsAre(31));
}

TEST_F(Inhabitants, PlayersAboveLimitWaitForRoom) {
    // The player has a body, but he takes none of the five places for others, so 41 to 45 fit in
    // beside him.
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    for (int64_t id = 41; id <= 48; ++id) Announce(Player(id));
    // 47 is already queued. The repetition is logged and must not give him a second place in the
    // queue.
    Announce(Player(47));
    EXPECT_THAT(Problems(), testing::Contains(HasSubstr("guid:47")));
    Settle();
    EXPECT_THAT(Here(), ElementsAre(own, 41, 42, 43, 44, 45));
    EXPECT_TRUE(manager->GetEntityData(46)) << "scripts note there what he puts on meanwhile";
    // 46 is still waiting, so the move and the new clothes can't go to a body. They have to be
    // kept for him: 4000 and 5000 become x = 4 and z = 5, and clothes 2002 become model 12.
    manager->UpdateObjMove(46, 4000, 5000, 0);
    Change(46, MODEL_CHANGE_DRESS, 2002);
    // 47 gives up waiting and 42 leaves the world, which frees one place. It goes to 46, who is
    // next, and 48 still waits.
    Leave(47, EnEntType_Player);
    Leave(42, EnEntType_Player);
    Settle();
    EXPECT_THAT(Here(), ElementsAre(own, 41, 43, 44, 45, 46));
    EXPECT_EQ(Find(46)->GetPosition(), (Vec3{4, 0, 5}));
    EXPECT_EQ(Find(46)->resid, 12) << "he has changed his clothes while he waited";
    // Players whom these tables don't know take up no room, and neither do two who leave before they were shown.
    RaiseEvent(GE_OBJ_CLEAR);
    // Five strangers would fill the limit if they counted. Profession 9 has no row in
    // t_playerinfo, so they never appear.
    for (int64_t id = 60; id <= 64; ++id) {
        auto stranger = Player(id);
        stranger.Prof = 9;
        Announce(stranger);
    }
    Settle();
    // Of seven, two leave before they are shown. The remaining five fill the limit exactly, which
    // fails if 52 and 53 still hold a place.
    for (int64_t id = 51; id <= 57; ++id) Announce(Player(id));
    Leave(52, EnEntType_Player);
    Leave(53, EnEntType_Player);
    Settle();
    EXPECT_THAT(Here(), ElementsAre(own, 51, 54, 55, 56, 57));
}

TEST_F(Inhabitants, ReannouncedCharactersCanLeave) {
    // The second round isn't settled, so at the leave messages both characters are shown and
    // queued at once.
    for (bool isReannounced : {false, true}) {
        Announce(Monster(21));
        Announce(Player(34));
        if (!isReannounced) Settle();
    }
    EXPECT_THAT(Here(), testing::UnorderedElementsAre(21, 34));
    Leave(21, EnEntType_Monster);
    Leave(34, EnEntType_Player);
    // Gives a queued announcement the time to bring them back. Nobody may return, so leaving has
    // to remove the record as well as the actor.
    Settle();
    EXPECT_THAT(Here(), IsEmpty());
}

TEST_F(Inhabitants, StealthHidesPlayerAndHealthBar) {
    PlayerObj& player = *CoreEntry::gSceneLoader()->LoadPlayer(11)->GetComponent<PlayerObj>();
    Announce(Player(34));
    Settle();
    std::vector<GameEvent> barEvents;
    for (GameEvent event : {GE_HPBAR_CREATE, GE_HPBAR_DESTORY}) {
        CoreEntry::gEventMgr()->AddListener(event, [&](GameEvent ge, EventParameter* parameter) {
            auto health = engine::FromValue<engine::Ptr<ActorHealth>>(parameter->objParameter);
            // Events for the bars of others, such as the player's own, are left out, so the list
            // tells of 34 alone.
            if (health && health->Actor && health->Actor->ServerID == 34) barEvents.push_back(ge);
        });
    }
    auto other = Find<OtherPlayer>(34);
    // The wing loads separately from the body. Without this wait the check for a hidden wing would
    // pass because there is none yet.
    StepUntil([&] { return other->Outfit().HasWing(); });
    auto isWingShown = [&] { return other->Outfit().Wing.model && other->Outfit().Wing.model->ActiveInHierarchy(); };
    EXPECT_TRUE(isWingShown());
    // Drops the creation of his first bar, so that the list starts with what stealth causes.
    barEvents.clear();
    player.SelectTarget(other.Get());
    other->OnStealthState(true, false);
    EXPECT_FALSE(player.m_SelectTargetObject);
    // Both calls would normally make him visible again. While he is hidden they must do nothing,
    // so the list still holds just the removal of the bar.
    other->ShowModel();  // there is room for him
    other->Health->OnCreateHPBar();
    EXPECT_FALSE(isWingShown());
    EXPECT_THAT(barEvents, ElementsAre(GE_HPBAR_DESTORY));
    other->OnStealthState(false, false);
    EXPECT_TRUE(isWingShown());
    EXPECT_EQ(barEvents.back(), GE_HPBAR_CREATE);
    // ShowHPBar shows a bar for a while, as after a blow or a healing. The bar of a player stays.
    other->Health->ShowHPBar(0.1f);
    // Settling takes 0.4 seconds, longer than the 0.1 for which the bar was asked. A bar that ran
    // out would have left a removal as the last event.
    Settle();
    EXPECT_EQ(barEvents.back(), GE_HPBAR_CREATE);
}

TEST_F(Inhabitants, TeammateAppearsDespitePlayerLimit) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    // Seven players for five places: 46 and 47 are left over until the team is known.
    for (int64_t id = 41; id <= 47; ++id) Announce(Player(id));
    // The server tells of the team after its members.
    auto mate = engine::New<MsgData_sTeamRole>();
    mate->RoleID = 47;
    TeamData::Instance().TeamID = 1;
    // The list of members has to be in place before GE_TEAM_INFO, which makes the waiting players
    // be looked at again. The teammate comes in addition to the five, and 46 stays outside
    // although he is ahead in the queue.
    TeamData::Instance().Members = {mate};
    RaiseEvent(GE_TEAM_INFO);
    Settle();
    EXPECT_THAT(Here(), ElementsAre(own, 41, 42, 43, 44, 45, 47));
}

TEST_F(Inhabitants, LoadingPlayersCountTowardLimit) {
    manager->FinishArrival(*CoreEntry::gSceneLoader()->LoadPlayer(11)->GetComponent<PlayerObj>());
    // With the pool emptied the models take time, so places are given out while none of the guests
    // is visible.
    CoreEntry::gObjPoolMgr()->ReleaseObjectPool();
    CoreEntry::gResLoader()->ClearPrefabs();
    loads->Clear();
    Announce(Player(own));  // the player himself takes up no room
    // Nine ask for five places. If those who are loading weren't counted, more than five loads
    // would start and all of them would end up in the world.
    for (int64_t id = 41; id <= 49; ++id) Announce(Player(id, 2002));
    StepUntil([&] { return Find(45); });
    Settle();
    EXPECT_THAT(Here(), ElementsAre(own, 41, 42, 43, 44, 45));
}

// Somebody whom the game has made without an announcement, such as the opponent in the arena, takes what the server
// says of him, also if it had spoken of him before.
TEST_F(Inhabitants, UnannouncedPlayerReceivesFactionChange) {
    // This word comes before there is anybody with the id 41. It must not be kept in a way that
    // catches the later message as well.
    Change(41, MODEL_CHANGE_FACTION, 1);
    auto* player = CoreEntry::gSceneLoader()->LoadOtherPlayer(11)->AddComponent<OtherPlayer>();
    // The actor is built by hand and registered directly, so no announced record belongs to him.
    player->Init(11, 11, 41, {}, true);
    CoreEntry::gActorMgr()->AddActorObj(player);
    Change(41, MODEL_CHANGE_FACTION, 2);
    EXPECT_EQ(player->Faction, 2);
}

TEST_F(Inhabitants, PkModeChangeMarksTargetHostile) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    Announce(Player(41));
    Settle();
    // The target is chosen while the player is still peaceful. The mark must change with the mode,
    // without a new selection.
    CoreEntry::gActorMgr()->MainPlayer->SelectTarget(Find(41).Get());
    PlayerData::Instance().CurPKMode = PKMode::PK_MODE_ALL;
    RaiseEvent(GE_PLAYER_PK_MODE);
    const SceneObject* hostile = CoreEntry::gSkillMgr()->GetSelectTag(true);
    ASSERT_TRUE(hostile);
    // The mark hangs under the body of its target, so its parent tells whom it marks.
    EXPECT_EQ(hostile->GetTransform().Parent(), &Find(41)->GetTransform());
}

TEST_F(Inhabitants, BuffsStayWithTheirCharacter) {
    // Buff 1 comes before the announcement, 2 and 3 while the monster is queued. Taking 3 away
    // again in the queue must work too, which leaves 1 and 2.
    AddBuff(21, 1);
    Announce(Monster(21));
    AddBuff(21, 2);
    AddBuff(21, 3);
    auto removal = engine::New<MsgData_sDelBuffer>();
    removal->TargetID = 21;
    removal->BufferInstanceID = 3;
    RaiseEvent(GE_SC_DELBUFF, EventParameter::Get(engine::Ptr<MsgData>(removal)));
    // Buff 4 belongs to the first monster with the id 22. That one leaves unseen, and its buff
    // must go with it instead of waiting for the next.
    AddBuff(22, 4);
    Announce(Monster(22));
    Leave(22, EnEntType_Monster);
    Announce(Monster(22));
    Settle();
    EXPECT_THAT(BuffsOf(21), ElementsAre(1, 2));
    EXPECT_THAT(BuffsOf(22), IsEmpty()) << "that was his life before";

    // Buffs stay with a character who gets another body.
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    PlayerData::Instance().SetJob(1);
    // The player's own clothes are read from his attributes, so they have to be changed there. The
    // message alone serves for the guest.
    PlayerData::Instance().BaseAttr->Dress = 2002;
    Announce(Player(41));
    Settle();
    for (int64_t id : {int64_t{41}, own}) {
        AddBuff(id, id, 5000);
        // One second passes before the change of clothes, and 0.4 more after it. Of 5000
        // milliseconds about 3600 are left then, while a buff that began anew with the new body
        // would still have at least 4600.
        Frames(50);
        Change(id, MODEL_CHANGE_DRESS, 2002);
        Settle();
        EXPECT_EQ(Find(id)->resid, 12);
        ASSERT_THAT(BuffsOf(id), ElementsAre(id));
        EXPECT_LT(Find(id)->Buffs().List[0]->BuffLife, 4000) << "its time does not begin anew";
    }

    // After a lost connection the server tells of the buffs that are left.
    RaiseEvent(GE_OBJ_CLEAR);
    EXPECT_THAT(BuffsOf(own), IsEmpty());
}

TEST_F(Inhabitants, NewAnnouncementDecidesIfCharacterLives) {
    Announce(Monster(21));
    Settle();
    Ref<ActorObj> first = Find(21);
    // Turned to stone, the monster must still be able to die.
    Find(21)->ChangeState(AS_STONE);
    Kill(21);
    Leave(21, EnEntType_Monster);
    EXPECT_TRUE(first->IsDeath());
    EXPECT_EQ(Find(21), first) << "its body stays until its death is over";
    // For a while two actors share the id 21: the dying one and its successor. Find has to give
    // the living one.
    Announce(Monster(21));
    Settle();
    EXPECT_NE(Find(21), first);
    EXPECT_FALSE(Find(21)->IsDeath());
    // Ends the old death by hand. It must remove the old body and leave the successor with the
    // same id alone.
    first->GetComponent<DeathState>()->DeathEnd();
    Frames(2);
    EXPECT_THAT(Here(), ElementsAre(21));
    EXPECT_FALSE(Find(21)->IsDeath());

    Kill(21);  // and somebody else, who has fallen, too, takes its id
    auto fallen = Player(21);
    // The record itself says that he is dead; no death message follows the announcement.
    fallen.CurHp = 0;
    bool isDeadOnArrival = false;
    CoreEntry::gEventMgr()->AddListener(GE_OTHERPLAYER_LOAD_OVER, [&](GameEvent, EventParameter* parameter) {
        isDeadOnArrival = engine::FromValue<Ref<ActorObj>>(parameter->objParameter)->IsDeath();
        // Announces him again from inside the handler, while his arrival is still in progress. The
        // clothes are changed first, so the condition is false the next time and the announcements
        // don't go on without end.
        if (fallen.Dress == 2001) fallen.Dress = 2002, Announce(fallen);
    });
    Announce(fallen);
    Settle();
    EXPECT_TRUE(isDeadOnArrival) << "already when scripts hear that he has come";
    ASSERT_TRUE(Find<OtherPlayer>(21));
    EXPECT_EQ(Find(21)->resid, 12) << "and he may be announced anew then";
    Leave(21, EnEntType_Player);

    // The death message finds nobody. The later record says 10 health, and it is the newer word.
    Kill(50);  // of somebody who comes later, and has risen by then
    Announce(Monster(50));
    Settle();
    EXPECT_FALSE(Find(50)->IsDeath());
}

TEST_F(Inhabitants, DeathAndRevivalWhileLoadingTakeEffect) {
    // Both die while they are queued, so the death has to wait for the body. The listener below is
    // added after the messages and still hears of one death, since it is reported on arrival.
    for (int64_t id : {41, 42}) {
        Announce(Player(id));
        Kill(id);
    }
    int deaths = 0;
    CoreEntry::gEventMgr()->AddListener(GE_PLAYER_DEATH, [&](GameEvent, EventParameter*) { ++deaths; });
    // Cancels the waiting death of 42 and moves him to x = 3 before he is seen. 43 is different:
    // his death stands in the record, and the message must overrule that.
    Revive(42, 3);
    auto hurt = Player(43);
    hurt.CurHp = 0;
    Announce(hurt);
    Revive(43);
    Announce(Record<MsgData_sSceneObjectEnterCollection>(EnEntType_GatherObj, 35));
    // The same for things: the collection type is sent while the herb is queued and must be kept
    // for it.
    auto owner = EventParameter::Get(static_cast<int32_t>(CollectionType::ENEMY));
    owner->longParameter = 35;
    RaiseEvent(GE_COLLECTION_UPDATE, owner);
    Settle();
    EXPECT_TRUE(Find(41) && Find(41)->IsDeath());
    EXPECT_EQ(deaths, 1);
    ASSERT_TRUE(Find(42) && Find(43));
    EXPECT_FALSE(Find(42)->IsDeath());
    EXPECT_NEAR(Find(42)->GetPosition().x, 3, 0.001f);
    Kill(42), Revive(42);
    EXPECT_NEAR(Find(42)->GetPosition().x, 3, 0.001f) << "a server may name no place";
    EXPECT_FALSE(Find(43)->IsDeath());
    auto* herb = dynamic_cast<CollectionObj*>(CoreEntry::gEntityMgr()->GetCollectionByServerID(35));
    ASSERT_TRUE(herb);
    EXPECT_EQ(herb->Type(), CollectionType::ENEMY);
    Revive(41);
    EXPECT_FALSE(Find(41)->IsDeath());
    // New clothes mean a new body. The death that 41 has behind him must not be applied to it
    // again.
    Change(41, MODEL_CHANGE_DRESS, 2002);
    Settle();
    EXPECT_EQ(Find(41)->resid, 12);
    EXPECT_FALSE(Find(41)->IsDeath());
}

TEST_F(Inhabitants, VirtualPlayerKeepsChangesMadeWhileLoading) {
    auto copy = Record<MsgData_sSceneObjectEnterVirtualPlayer>(EntType_VirtualPlayer, 41);
    copy.Job = 1;
    copy.Dress = 2001;
    copy.HP = 10;
    Announce(copy);
    // All of this reaches a character without a body: status, faction, death, revival and health.
    // It has to be there once he appears.
    Change(41, MODEL_CHANGE_PK_STATUS, PKStatus::PK_STATUS_RED);
    Change(41, MODEL_CHANGE_FACTION, 14);
    Kill(41);
    Revive(41, 2);
    // The server tells his health and his maximal health, in either order.
    auto attributes = engine::New<MsgData_sRoleAttrInfoNotify>();
    attributes->RoleID = 41;
    // Health comes before the maximum. Afterwards 5 of 20 must give a bar of a quarter, whichever
    // of the two is read first.
    for (const auto& [type, value] : {std::pair(eaHp, 5), {eaMaxHp, 20}}) {
        attributes->AttrList.push_back(engine::New<MsgData_sClientAttr>());
        attributes->AttrList.back()->AttrType = static_cast<int8_t>(type);
        attributes->AttrList.back()->AttrValue = value;
    }
    RaiseEvent(GE_SC_ATTRINFO, *attributes);
    // Starts at a full bar, so the check fails if no update is raised. The last update wins.
    float barProgress = 1;
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_UPDATE, [&](GameEvent, EventParameter* parameter) {
        barProgress = engine::FromValue<engine::Ptr<ActorHealth>>(parameter->objParameter)->HPProgress();
    });
    Settle();
    EXPECT_EQ(barProgress, 0.25f);
    const auto player = Find<OtherPlayer>(41);
    ASSERT_TRUE(player);
    EXPECT_EQ(player->PKStatus(), PKStatus::PK_STATUS_RED);
    EXPECT_EQ(player->Faction, 14);
    EXPECT_EQ(player->GetPosition().x, 2);
}

TEST_F(Inhabitants, ChangingClothesDoesNotDuplicateBuffs) {
    Announce(Player(41));
    Settle();
    // He is shown already and announced again, so the buff can be taken both by his actor and by
    // the waiting record. The new body must still carry it once.
    Announce(Player(41));
    AddBuff(41, 7);
    Change(41, MODEL_CHANGE_DRESS, 2002);
    Settle();
    EXPECT_EQ(Find(41)->resid, 12);
    EXPECT_THAT(BuffsOf(41), ElementsAre(7));
}

TEST_F(Inhabitants, RevivedPlayerReportsFullHealth) {
    // The player has no body here; the revival has to work on his attributes alone.
    BaseAttr& attributes = *PlayerData::Instance().BaseAttr;
    attributes.SetBasicAttrValue(BasicAttrEnum::MaxHP, 100);
    attributes.SetCurHP(0);
    std::vector<int64_t> reportedHealth;
    // The health is read inside the handler, so it must be full before the event is raised. A
    // single entry also proves that the event comes once.
    CoreEntry::gEventMgr()->AddListener(
        GE_PLAYER_HP, [&](GameEvent, EventParameter*) { reportedHealth.push_back(attributes.CurHP()); });
    Revive(own);
    EXPECT_THAT(reportedHealth, ElementsAre(100));
}

TEST_F(Inhabitants, PlayerKilledWhileMapLoadsAppearsDead) {
    BaseAttr& attributes = *PlayerData::Instance().BaseAttr;
    attributes.SetProf(1);
    attributes.Dress = 2001;
    attributes.SetMaxHP(100);
    attributes.SetCurHP(100);
    // There is no body yet, and the attributes still say 100 health. The death message has to be
    // remembered until LoadPlayer makes the body.
    Kill(own);
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer());
    EXPECT_TRUE(CoreEntry::gActorMgr()->MainPlayer->IsDeath());

    // The player's old body may still be there when he dies.
    Revive(own);
    // LeaveFor relies on this, as the map manager has to hear the message that sends the player
    // on.
    MapMgr::Instance().Init();
    LeaveFor(7);
    // The death meets the old body, which the next one replaces. The new body must be dead as
    // well.
    Kill(own);
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer());
    EXPECT_TRUE(CoreEntry::gActorMgr()->MainPlayer->IsDeath());
}

// Messages about a character before he is shown count once, and not if the buff or state has ended by then.
TEST_F(Inhabitants, EndedBuffsAndStatesDoNotReturn) {
    BaseAttr& attributes = *PlayerData::Instance().BaseAttr;
    attributes.SetProf(1);
    attributes.Dress = 2001;
    MapMgr::Instance().Init();
    const auto hasState = [](int64_t id, UnitBit state) { return Find(id)->mBaseAttr->GetUnitBit(state); };
    // In his first map, before the server has told him who he is.
    MainRole::Instance().chosenID = own;
    // With both ids at 0 the body made in ArriveIn isn't known under the player's id yet, so
    // messages for 5 find nobody.
    PlayerData::Instance().RoleID = MainRole::Instance().serverID = 0;
    LeaveFor(7);
    ArriveIn(7);
    AddBuff(own, 7);
    State(own, UNIT_BIT_IN_PK, true);
    PlayerData::Instance().RoleID = MainRole::Instance().serverID = own;
    // Files the body under its new id, so that Find(own) can reach it. GE_MEINFO then tells that
    // the player is known.
    CoreEntry::gActorMgr()->Renumber<&Entity::ServerID>(*CoreEntry::gActorMgr()->MainPlayer, own);
    RaiseEvent(GE_MEINFO);
    EXPECT_THAT(BuffsOf(own), ElementsAre(7));
    EXPECT_TRUE(hasState(own, UNIT_BIT_IN_PK));
    // The buff and the state end in this map. Neither may come back with the body that is made for
    // the next one.
    auto removal = engine::New<MsgData_sDelBuffer>();
    removal->TargetID = own;
    removal->BufferInstanceID = 7;
    RaiseEvent(GE_SC_DELBUFF, *removal);
    State(own, UNIT_BIT_IN_PK, false);

    // A friend comes at the last moment, hidden, and the player is stunned on his way.
    Announce(Player(41));
    // This state belongs to the friend's stay in the old map. He is announced anew after LeaveFor,
    // and that record knows nothing of stealth.
    State(41, UNIT_BIT_STEALTH, true);
    LeaveFor(8);
    Announce(Player(41));
    // Sent after LeaveFor, so it holds for the next map, although the old body is still there to
    // receive it. The new body must be stunned too.
    State(own, UNIT_BIT_STUN, true);
    Frames(5);
    ArriveIn(8);
    Settle();
    EXPECT_THAT(BuffsOf(own), IsEmpty());
    EXPECT_FALSE(hasState(own, UNIT_BIT_IN_PK) || hasState(41, UNIT_BIT_STEALTH));
    EXPECT_TRUE(hasState(own, UNIT_BIT_STUN));
    State(own, UNIT_BIT_STUN, false);

    // Players who were announced for a map are forgotten when the player is sent on before he has arrived there.
    for (auto [map, player] : {std::pair(7, 51), {8, 52}, {7, 53}}) {
        LeaveFor(map);
        Announce(Player(player));
    }
    ArriveIn(7);
    Settle();
    EXPECT_FALSE(hasState(own, UNIT_BIT_STUN));
    EXPECT_THAT(Here(), ElementsAre(own, 53));
}

TEST_F(Inhabitants, ReviveMessageKeepsHealthOfLivingPlayer) {
    Announce(Player(41));
    Settle();
    ActorObj& other = *Find(41);
    const auto setReducedHealth = [&] { other.SetcurHp(6); };
    Kill(41);
    // The health of 6 is set while he is dead, so the revival must not overwrite it with the full
    // 10.
    setReducedHealth();  // the server's word on it may come first
    Revive(41);
    EXPECT_EQ(other.curHp(), 6);
    Revive(41);
    EXPECT_EQ(other.curHp(), 6) << "told again";
    // This time nothing was said about his health after the death, so the revival fills it.
    Kill(41), Revive(41);
    EXPECT_EQ(other.curHp(), 10);
    setReducedHealth();
    // Called on a living character, this fills the health as well, unlike the repeated message
    // above.
    other.ForceToRevive();
    EXPECT_EQ(other.curHp(), 10) << "a second life, before he has fallen";
}

TEST_F(Inhabitants, OnlyVisiblePlayersShowRevivalEffect) {
    for (int64_t id : {41, 42}) Announce(Player(id));
    Announce(Monster(43));
    Settle();
    Find(42)->OnStealthState(true, false);
    Find(41)->SetPosition(Vec3{3, 0, 4});
    // 41 comes last, because his light stays in the world and would be found in the checks for the
    // other two.
    for (int64_t id : {42, 43, 41}) {
        Kill(id);
        Revive(id);
        ASSERT_EQ(runtime.Find("light(Clone)") != nullptr, id == 41) << "who hides stays hidden, and monsters dead";
    }
    // He was placed at x = 3 and z = 4, so a light left at the origin would be noticed.
    EXPECT_EQ(runtime.Find("light(Clone)")->GetTransform().Position(), Find(41)->GetPosition());
}

TEST_F(Inhabitants, RevivalRestoresHealthBarAndClearsTarget) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    PlayerObj& player = *CoreEntry::gActorMgr()->MainPlayer;
    const int32_t id = player.EntityID;
    Announce(Monster(21));
    Settle();
    player.SelectTarget(Find(21).Get());
    // The two ways name the player differently: the server's message by his role id, the other
    // event by his EntityID.
    const std::function<void()> revivals[] = {[] { Revive(own); },
                                              [=] { RaiseEvent(GE_PLAYER_RECOVER, EventParameter::Get(id)); }};
    for (const auto& revive : revivals) {
        Kill(own);
        bool isBarCreated = false;
        // Kept in a variable because the same function is needed to remove it. It refers to
        // isBarCreated, which ends with each round, so it must not stay registered.
        auto listener = EventMgr::EventFunction([&](GameEvent, EventParameter*) { isBarCreated = true; });
        CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CREATE, listener);
        revive();
        CoreEntry::gEventMgr()->RemoveListener(GE_HPBAR_CREATE, listener);
        EXPECT_TRUE(isBarCreated);
        EXPECT_FALSE(player.m_SelectTargetObject) << "or the bar of the boss who has beaten him stays";
    }
}

// Some servers give the number of a dead monster to the next one at once. That one lives.
TEST_F(Inhabitants, MonsterReusingDeadIdStartsAlive) {
    // The message sets no value for the health and comes before any announcement. Neither it nor
    // the death may pass to the next monster, whose record says 10.
    auto noHealth = engine::New<MsgData_sRoleAttrInfoNotify>();
    noHealth->RoleID = 21;
    noHealth->AttrList = {engine::New<MsgData_sClientAttr>()};
    noHealth->AttrList[0]->AttrType = eaHp;
    RaiseEvent(GE_SC_ATTRINFO, *noHealth);
    Kill(21);
    Announce(Monster(21));
    Settle();
    EXPECT_GT(Find(21)->curHp(), 0);
    // The blow that has killed the monster may also leave a buff on it.
    Kill(21);
    // The buff arrives after the death and before the new announcement, so it belongs to the dead
    // monster.
    AddBuff(21, 7);
    Announce(Monster(21));
    Settle();
    EXPECT_FALSE(Find(21)->IsDeath());
    EXPECT_THAT(BuffsOf(21), IsEmpty());
}

TEST_F(Inhabitants, RepeatedLoadRequestCreatesSinglePet) {
    auto pet = engine::New<MsgData_sSceneObjectEnterPet>(Record<MsgData_sSceneObjectEnterPet>(EnEntType_Pet, 31, 2));
    pet->Job = 1;
    // Calls the loader directly, past the queue and its check for repetitions. Row 2 of t_hero
    // uses model 14, which isn't in the pool, so the second request comes while the first is still
    // loading.
    for (int i = 0; i < 2; ++i) CoreEntry::gSceneLoader()->LoadAsync<EnEntType_Pet>(pet);
    ASSERT_FALSE(Find(31)) << "its model is still loading";
    StepUntil([&] { return Find(31); });
    Settle();
    EXPECT_THAT(Here(), ElementsAre(31));
}

TEST_F(Inhabitants, MovementWhileLoadingTakesEffect) {
    // The target is given in thousandths, so 3000 is x = 3.
    auto sendWalk = [](int64_t id, int32_t x) {
        auto move = engine::New<MsgData_sOtherMoveTo>();
        move->RoleID = id;
        move->DestX = x;
        RaiseEvent(GE_OTHER_MOVE_TO, EventParameter::Get(engine::Ptr<MsgData>(move)));
    };
    for (int64_t id : {41, 42}) {
        Announce(Player(id));
        sendWalk(id, 3000);
    }
    // This word comes after the order to walk and ends it. 42 must therefore stand at x = 1, while
    // 41 has two seconds to reach x = 3.
    manager->UpdateObjMove(42, 1000, 0, 0);
    Frames(100);
    EXPECT_NEAR(Find(41)->GetPosition().x, 3, 0.01f);
    EXPECT_NEAR(Find(42)->GetPosition().x, 1, 0.01f) << "he has stopped there before he came";
}

// A player who waits for room in the next map walks there meanwhile, also if he was in the last map as well.
TEST_F(Inhabitants, PlayerWaitingInNextMapStillMoves) {
    MapMgr::Instance().Init();
    // 46 is shown in the old map first, so his old body is still there when the later messages
    // arrive.
    Announce(Player(46));
    Settle();
    LeaveFor(8);
    // 46 is the sixth, one more than there are places. The move must be kept with his waiting
    // record and not be spent on the old body.
    for (int64_t id = 41; id <= 46; ++id) Announce(Player(id));
    auto move = engine::New<MsgData_sOtherMoveTo>();
    move->RoleID = 46;
    move->DestX = 3000;
    RaiseEvent(GE_OTHER_MOVE_TO, EventParameter::Get(engine::Ptr<MsgData>(move)));
    ArriveIn(8);
    // Makes room for 46, who then has two seconds to be shown at the end of his walk.
    Leave(41, EnEntType_Player);
    Frames(100);
    ASSERT_TRUE(Find(46));
    EXPECT_NEAR(Find(46)->GetPosition().x, 3, 0.01f);
}

TEST_F(Inhabitants, ReturningToLoginForgetsAnnouncedMonsters) {
    MapMgr::Instance().Init();
    // Both ways back empty the queue at once, without a frame in between.
    for (GameEvent back : {GE_BEGIN_LOADSCENE_CREATE_ROLE, GE_BEGIN_LOADSCENE_LOGIN}) {
        LeaveFor(8);
        Announce(Monster(21));
        EXPECT_EQ(manager->GetCacheNumber(EnEntType_Monster), 1);
        RaiseEvent(back);
        EXPECT_EQ(manager->GetCacheNumber(EnEntType_Monster), 0);
    }
}

// The monsters of a dungeon come when it begins, as they are by then.
TEST_F(Inhabitants, DungeonMonstersWaitUntilStart) {
    auto waitingIds = [] {
        std::vector<int64_t> ids;
        // An empty entry counts as 0, so the checks also show the gaps in the list.
        for (const auto& monster : DungeonMgr::Instance().monsterList) ids.push_back(monster ? monster->Guid : 0);
        return ids;
    };
    MapMgr::Instance().Init();
    LeaveFor(8);
    Announce(Monster(20));  // he is told of the first one on his way there
    ArriveIn(8);
    // 25 is announced twice and must wait just once. Monster 20, told on the way, stands before
    // them in the list.
    for (int64_t id : {21, 22, 23, 24, 25, 25}) Announce(Monster(id));
    Settle();
    EXPECT_THAT(Here(), IsEmpty());
    EXPECT_THAT(waitingIds(), ElementsAre(20, 21, 22, 23, 24, 25));

    // Messages about waiting monsters act on the list: 21, 22 and 23 drop out in three different
    // ways, and 24 has its place changed.
    Leave(21, EnEntType_Monster);
    Kill(22);
    auto message = engine::New<MsgData_sSceneObjectDISAPPEA>();
    message->ObjectID = {23};
    RaiseEvent(GE_OBJ_Disapper, EventParameter::Get(engine::Ptr<MsgData>(message)));
    auto move = engine::New<MsgData_sMonsterMoveTo>();
    move->RoleID = 24;
    move->DestX = 3000;
    RaiseEvent(GE_MONSTER_MOVE_TO, EventParameter::Get(engine::Ptr<MsgData>(move)));
    // Leaves a gap in the list. The next message, for an id that isn't there, has to search past
    // it without stumbling.
    DungeonMgr::Instance().monsterList[0] = nullptr;  // a script has let that one in
    Leave(99, EnEntType_Monster);
    EXPECT_THAT(waitingIds(), ElementsAre(0, 24, 25));
    auto* dungeon = runtime.Create()->AddComponent<DungeonMono>();
    // A countdown below zero is over, so LoadMonsterLate lets in those who are left.
    dungeon->delTime = -1;
    dungeon->LoadMonsterLate();
    Settle();
    EXPECT_THAT(Here(), UnorderedElementsAre(24, 25));
    EXPECT_NEAR(Find(24)->GetPosition().x, 3, 0.01f);

    // After GE_OBJ_CLEAR the server announces everybody anew.
    dungeon->bStart = false;
    Announce(Monster(26));
    RaiseEvent(GE_OBJ_CLEAR);
    EXPECT_THAT(waitingIds(), IsEmpty());
    // In an ordinary map monsters don't wait, however early they are announced. The countdown may end while he leaves.
    Announce(Monster(26));
    // 26 was announced in map 8 and waits there. When the countdown ends during the journey it
    // must not be carried along, while 27, announced for map 7, appears without waiting.
    LeaveFor(7);
    dungeon->delTime = -1;
    dungeon->LoadMonsterLate();
    Announce(Monster(27));
    ArriveIn(7);
    Settle();
    EXPECT_THAT(Here(), ElementsAre(27));
}

TEST_F(Inhabitants, PatrolPathsRepeatAndDeadNpcsReturn) {
    NpcMgr& npcs = NpcMgr::Instance();
    // The sign # separates the points and a comma x from z, so this gives (1, 0, 2) and (3, 0, 4).
    // The last part has no comma and yields no point.
    npcs.GetConfigPathData("1,2#3,4#5", 2);
    npcs.InitMovePath(2);
    EXPECT_EQ(npcs.GetMovePath(2), (Vec3{1, 0, 2}));
    EXPECT_EQ(npcs.GetMovePath(2), (Vec3{3, 0, 4}));
    EXPECT_EQ(npcs.GetMovePath(2), Vec3()) << "a number alone is no point";
    // Taking points uses them up. This call fills the path again for the next round.
    npcs.AddQueneMovePath(2);
    EXPECT_EQ(npcs.GetMovePath(2), (Vec3{1, 0, 2})) << "the next lap";
    npcs.GetConfigPathData("7,7", 2);
    EXPECT_THAT(Problems(), testing::Contains(HasSubstr("不要重复添加")));
    // The path made by hand has to go, because the guard below brings his own under the same
    // config id 2.
    npcs.Clear();

    AddActorTypes(runtime.Types());
    engine::ScriptEnvironment scripts;
    // Row 2 has a route and row 1 an empty one, so just the former walks by itself. No guard has
    // been announced yet.
    scripts.Run(R"(local npcs = Native.QEND.NpcMgr.Instance
                   assert(npcs:isAutoMove(2) and not npcs:isAutoMove(1) and not npcs:IsHaveNpc(2)))");

    // An NPC who has died or was taken away comes again.
    auto guard = Record<MsgData_sSceneObjectEnterNPC>(EnEntType_NPC, 32, 2);
    // The second guard has a new id, the third the same id as the one who has just died. Both must
    // come, and alive.
    for (int64_t next : {32, 33, 33}) {
        guard.Guid = next;
        Announce(guard);
        Settle();
        ASSERT_TRUE(Find(next)) << next;
        EXPECT_FALSE(Find(next)->IsDeath());
        EXPECT_TRUE(npcs.IsHaveNpc(2));
        Kill(next);
        EXPECT_FALSE(npcs.IsHaveNpc(2));
    }
}

TEST_F(Inhabitants, InterruptedNpcResumesPatrol) {
    MapMgr::Instance().EnterMapId = 7;
    // Ten by ten cells, hence 100 bytes, with a cell size of 1. The guard needs a grid to find his
    // way on.
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(10, 10, 1, std::string(100, 0))));
    auto record = Record<MsgData_sSceneObjectEnterNPC>(EnEntType_NPC, 32, 2);
    record.PosX = record.PosY = 1000;
    Announce(record);
    StepUntil([] { return Find(32); });
    Ref<ActorObj> guard = Find(32);
    guard->mActorType = AT_NPC;
    auto isWalking = [&] {
        // Half a second must change his place. A guard who merely plays a walk doesn't count.
        const Vec3 place = guard->GetPosition();
        Frames(25);
        return guard->GetPosition() != place;
    };
    ASSERT_TRUE(isWalking());
    // Each state breaks off the walk. Returning to AS_STAND has to set him going again without a
    // new order.
    for (ACTOR_STATE state : {AS_BEHIT, AS_STORY_STAND}) {
        guard->ChangeState(state);
        Frames(25);
        guard->EnterState(StateParameter(AS_STAND));
        EXPECT_TRUE(isWalking()) << state;
    }
    // The blocked strip begins at x = 3, is 1 wide and spans the grid's depth of 10. It cuts the
    // route between (1, 1) and (5, 1), so there is no way round.
    SceneDataMgr::Instance().BlockArea(guard->Owner(), {3, 0, 1, 10});
    // Five seconds are enough to come up to the barrier, wherever he was on his round.
    Frames(250);
    EXPECT_FALSE(isWalking()) << "before a closed door";
    SceneDataMgr::Instance().UnblockArea(guard->Owner());
    EXPECT_TRUE(isWalking());
}

TEST_F(Inhabitants, NpcWithoutPatrolRouteStandsAtPost) {
    MapMgr::Instance().EnterMapId = 7;
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(10, 10, 1, std::string(100, 0))));
    // A route of one point sends him there once, from x = 3 to x = 5. The text 1001 has no comma
    // and names no point, so he stays where he was announced.
    for (auto [route, post] : {std::pair("5,3", Vec3{5, 0, 3}), {"1001", {3, 0, 3}}}) {
        CoreEntry::gLuaMgr()->DoString(engine::Format("t_npc[2].potrolId = '{0}'", route));
        auto record = Record<MsgData_sSceneObjectEnterNPC>(EnEntType_NPC, 32, 2);
        record.PosX = record.PosY = 3000;
        Announce(record);
        StepUntil([] { return Find(32); });
        Find(32)->mActorType = AT_NPC;
        Frames(150);
        EXPECT_LT(engine::Distance(Find(32)->GetPosition(), post), 0.01f) << route;
        EXPECT_TRUE(Find(32)->IsStanding()) << route;
        // Removes him, so that the next round can use the id 32 again with the changed route.
        RaiseEvent(GE_OBJ_CLEAR);
    }
}

TEST_F(Inhabitants, ServerMovesOnlyNpcsWithoutPatrol) {
    MapMgr::Instance().EnterMapId = 7;
    SceneDataMgr::Instance().SetGrid(Grid(GridFile(10, 10, 1, std::string(100, 0))));
    MoveDispatcher::Instance().Init();
    auto sendMove = [](int64_t id) {
        auto move = engine::New<MsgData_sMonsterMoveTo>();
        move->RoleID = id;
        move->DestX = move->DestY = 4000;
        RaiseEvent(GE_MONSTER_MOVE_TO, *move);
    };
    // NPC 31 has no route and must obey the server: 4000 in both directions leads to (4, 0, 4).
    Announce(Record<MsgData_sSceneObjectEnterNPC>(EnEntType_NPC, 31));
    Settle();
    sendMove(31);
    Frames(100);
    EXPECT_EQ(Find(31)->GetPosition(), (Vec3{4, 0, 4}));
    // The guard uses the same model and takes over this body. Nothing of the walk that the server
    // ordered for 31 may remain on it.
    Ref<SceneObject> body = &Find(31)->Owner();
    Leave(31, EnEntType_NPC);
    auto guard = Record<MsgData_sSceneObjectEnterNPC>(EnEntType_NPC, 32, 2);
    guard.PosX = 3000;
    Announce(guard);
    // Sent while the guard is still queued. The order must not be kept for him, as he has a route
    // of his own.
    sendMove(32);
    StepUntil([] { return Find(32); });
    EXPECT_EQ(&Find(32)->Owner(), body.Get());
    Find(32)->mActorType = AT_NPC;
    Frames(250);
    // Both points of his route have z = 1, while the server's target has z = 4, so this shows
    // which of the two he follows.
    EXPECT_EQ(Find(32)->GetPosition().z, 1) << "on his rounds";
}

TEST_F(Inhabitants, PetIgnoresPlayerReusingMastersBody) {
    Announce(Player(34));
    auto pet = Record<MsgData_sSceneObjectEnterPet>(EnEntType_Pet, 33);
    pet.Owner = 34;
    pet.Job = 1;
    Announce(pet);
    // The same record with another id gives 34 a second pet. Hiding the master has to hide both.
    pet.Guid = 36;
    Announce(pet);
    Settle();
    Find<OtherPlayer>(34)->HideModel();
    EXPECT_FALSE(Find(33)->IsSeen() || Find(36)->IsSeen());
    Leave(34, EnEntType_Player);
    // The newcomer wears the same model and can be given the body that 34 has left. A pet that
    // held on to the body would now follow a stranger.
    Announce(Player(35));
    Settle();
    EXPECT_FALSE(Find<PetObj>(33)->m_MasterActor);
    // The master comes back as a new actor. The pet finds him by the owner's id and is visible
    // again, since he is.
    Announce(Player(34));
    Settle();
    EXPECT_EQ(Find<PetObj>(33)->m_MasterActor, Find(34));
    EXPECT_TRUE(Find(33)->IsSeen()) << "as he is";
}

}  // namespace
}  // namespace QEND
