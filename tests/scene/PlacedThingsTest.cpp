// Camps, portals and statues.
#include "actor/EntityMgr.h"
#include "actor/SceneLoader.h"
#include "engine/physics/BoxCollider.h"
#include "motion/ActorState.h"
#include "motion/StateParameter.h"
#include "scene/CampObj.h"
#include "scene/Inhabitants.h"
#include "scene/MapMgr.h"
#include "scene/PortalObj.h"
#include "scene/StatueMgr.h"
#include "scene/StatueObj.h"

namespace QEND {
namespace {

using engine::Ref;
using engine::SceneObject;
using engine::Vec3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

TEST_F(Inhabitants, CampEffectShowsItsOwner) {
    // The place travels in thousandths: an intParameter1 of 2000 puts the camp at x = 2. The float
    // of 3 becomes the size of its effect.
    auto raiseCampEvent = [](GameEvent event, int64_t id, int32_t owner) {
        auto parameter = EventParameter::Get(owner);
        parameter->longParameter = id;
        parameter->intParameter1 = 2000;
        parameter->floatParameter = 3;
        RaiseEvent(event, parameter);
    };
    auto entities = CoreEntry::gEntityMgr();
    raiseCampEvent(GE_CAMP_ENER, 61, static_cast<int32_t>(CampType::NEUTRAL));
    // The same camp is announced twice and must still be there once. In the same way, the second
    // GE_CAMP_LEAVE below finds nothing left to remove.
    raiseCampEvent(GE_CAMP_ENER, 61, static_cast<int32_t>(CampType::NEUTRAL));
    ASSERT_THAT(entities->GetAllCamps(), SizeIs(1));
    auto* camp = dynamic_cast<CampObj*>(entities->GetCampByServerID(61));
    EXPECT_EQ(camp->GetPosition(), (Vec3{2, 0, 0}));
    EXPECT_EQ(camp->EffectSize, (Vec3{3, 3, 3}));
    // The order matters: NEUTRAL follows an owner with a mark, so the old effect has to be taken
    // away, and FRIEND follows ME, whose mark it shares.
    const std::pair<CampType, std::string> marks[] = {{CampType::ENEMY, "theirs(Clone)"},
                                                      {CampType::NEUTRAL, ""},
                                                      {CampType::ME, "ours(Clone)"},
                                                      {CampType::FRIEND, "ours(Clone)"}};
    for (const auto& [owner, mark] : marks) {
        raiseCampEvent(GE_CAMP_UPDATE, 61, static_cast<int32_t>(owner));
        auto effect = camp->CampEffect();
        EXPECT_EQ(effect ? effect->Name() : "", mark);
        if (effect) {
            // Just two axes grow with the size; z keeps 1.
            EXPECT_EQ(effect->GetTransform().LocalScale(), (Vec3{3, 3, 1}));
        }
    }
    raiseCampEvent(GE_CAMP_LEAVE, 61, 0);
    raiseCampEvent(GE_CAMP_LEAVE, 61, 0);
    EXPECT_THAT(entities->GetAllCamps(), IsEmpty());

    // A camp of the next map, announced on the way there.
    MapMgr& maps = MapMgr::Instance();
    maps.Init();
    auto entry = engine::New<MsgData_sEnterScene>();
    entry->MapID = 7;
    RaiseEvent(GE_SC_ENTER_SCENE, EventParameter::Get(engine::Ptr<MsgData>(entry)));
    // The next map is announced but not loaded, so this camp has to wait. It gets its object once
    // the load has begun, been noted and been followed by GE_AFTER_LOADSCENE. Made earlier, it
    // would stand in the map that is being left.
    raiseCampEvent(GE_CAMP_ENER, 62, static_cast<int32_t>(CampType::ME));
    EXPECT_THAT(entities->GetAllCamps(), IsEmpty());
    RaiseEvent(GE_BEGIN_LOADSCENE);
    maps.NoteMapLoaded();
    RaiseEvent(GE_AFTER_LOADSCENE);
    camp = dynamic_cast<CampObj*>(entities->GetCampByServerID(62));
    ASSERT_TRUE(camp);
    EXPECT_EQ(camp->GetPosition(), (Vec3{2, 0, 0}));
    EXPECT_EQ(camp->CampObjType(), CampType::ME);
}

TEST_F(Inhabitants, PortalChecksLevelAndPlayerState) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    player->SetPosition(Vec3{50, 0, 50});
    auto* body = player->Owner().AddComponent<engine::BoxCollider>();
    for (int32_t config : {1, 2, 3})
        Announce(Record<MsgData_sSceneObjectEnterStaticObj>(EnEntType_StaticObj, 70 + config, config));
    Announce(Monster(21));
    Settle();
    // At this level portal 1 does not react to the player, while portals 2 and 3 do.
    PlayerData::Instance().BaseAttr->SetLevel(39);
    auto enterPortal = [&](int32_t config, engine::Collider& collider) {
        // The first call throws away older messages, so what the second returns comes from this
        // one trigger. Of those, just the lines with the portal's own wording are kept.
        Problems();
        Entity* portal = CoreEntry::gEntityMgr()->GetPortalByServerID(70 + config);
        portal->OnTriggerEnter(collider);
        auto lines = Problems();
        std::erase_if(lines, [](const std::string& line) { return line.find("客户端主动判断") == line.npos; });
        return lines;
    };
    EXPECT_THAT(enterPortal(1, *body), IsEmpty());
    EXPECT_THAT(enterPortal(2, *body), ElementsAre(HasSubstr("97")));
    EXPECT_THAT(enterPortal(3, *body), ElementsAre(HasSubstr("104")));
    EXPECT_THAT(enterPortal(2, *Find(21)->Owner().AddComponent<engine::BoxCollider>()), IsEmpty()) << "a monster";
    player->EnterState(StateParameter(AS_FEAR));
    EXPECT_THAT(enterPortal(2, *body), IsEmpty()) << "fear drives him";
    player->EnterState(StateParameter(AS_STAND));
    EXPECT_THAT(enterPortal(2, *body), SizeIs(1));

    // Portals don't take the dead, and a player who gets up beside a portal has not come to go through it.
    Kill(own);
    EXPECT_THAT(enterPortal(2, *body), IsEmpty());
    // Getting up does not arm the portal again. That takes an OnTriggerExit, and the entry after
    // it is the first to work.
    Revive(own, 1);
    EXPECT_THAT(enterPortal(2, *body), IsEmpty());
    CoreEntry::gEntityMgr()->GetPortalByServerID(72)->OnTriggerExit(*body);
    EXPECT_THAT(enterPortal(2, *body), SizeIs(1));

    // A portal that opens around the player has no effect until he has left it.
    Leave(72, EnEntType_StaticObj);
    // He is put in place before the portal is announced, so his first contact with it comes from
    // the portal's arrival and not from a step of his.
    player->SetPosition(Vec3{1, 0, 0});
    Announce(Record<MsgData_sSceneObjectEnterStaticObj>(EnEntType_StaticObj, 72, 2));
    Settle();
    EXPECT_THAT(enterPortal(2, *body), IsEmpty());
    CoreEntry::gEntityMgr()->GetPortalByServerID(72)->OnTriggerExit(*body);
    EXPECT_THAT(enterPortal(2, *body), SizeIs(1));

    // The portal still has no effect when the player gets another body in it.
    ASSERT_TRUE(CoreEntry::gSceneLoader()->ChangeBody(*player, 12));
    CoreEntry::gEntityMgr()->GetPortalByServerID(72)->OnTriggerExit(*body);
    // The new body is another object, so the collider has to come from the current MainPlayer. The
    // exit reported for the old collider does not count as his leaving.
    body = CoreEntry::gActorMgr()->MainPlayer->Owner().AddComponent<engine::BoxCollider>();
    EXPECT_THAT(enterPortal(2, *body), IsEmpty());

    // He has entered the map elsewhere, and was here before the portal: he has come to go through it.
    Leave(72, EnEntType_StaticObj);
    // An arrival point away from where he stands means that he has walked here since. The portal
    // may then take him at the first contact, without the exit that the cases above needed.
    MapMgr::Instance().PlayerInitPos = {50, 50};
    Announce(Record<MsgData_sSceneObjectEnterStaticObj>(EnEntType_StaticObj, 72, 2));
    Settle();
    EXPECT_THAT(enterPortal(2, *body), SizeIs(1));
    // The arrival point lives in a singleton, so it is put back here and not left for later tests.
    MapMgr::Instance().PlayerInitPos = {};
}

TEST_F(Inhabitants, PortalWithoutModelShowsItsEffect) {
    Announce(Record<MsgData_sSceneObjectEnterStaticObj>(EnEntType_StaticObj, 74, 4));
    Announce(Record<MsgData_sSceneObjectEnterStaticObj>(EnEntType_StaticObj, 75, 9));
    Settle();
    // Configuration 4 has an effect and no model, which is enough for a portal. Nothing comes of
    // configuration 9, so the count stays at one.
    EXPECT_THAT(CoreEntry::gEntityMgr()->GetAllPortals(), SizeIs(1));
    auto* portal = dynamic_cast<PortalObj*>(CoreEntry::gEntityMgr()->GetPortalByServerID(74));
    ASSERT_TRUE(portal);
    EXPECT_TRUE(portal->EffectObj());
}

TEST_F(Inhabitants, EachStatueIsPlacedOnce) {
    StatueMgr& statues = StatueMgr::Instance();
    auto setStatueData = [&](int32_t type, int32_t dress) {
        auto hero = engine::New<MsgData_sSceneStatueData>();
        hero->Type = type;
        hero->RoleId = 80 + type;
        hero->Name = "Hero";
        hero->Prof = 1;
        hero->Dress = dress;
        statues.SetMsgData(hero);
    };
    auto loader = CoreEntry::gSceneLoader();
    setStatueData(1, 2001);
    setStatueData(2, 2003);  // a model that cannot be had
    SceneObject* body = loader->LoadStatueGameObject(statues.GetStatueData(1));
    ASSERT_TRUE(body);
    auto* statue = body->GetComponent<StatueObj>();
    EXPECT_EQ(statue->GetPosition(), (Vec3{1, 2, 3}));
    EXPECT_EQ(statue->GetTransform().LocalScale().x, 2);
    EXPECT_EQ(statue->mBaseAttr->Name, "Hero");
    EXPECT_FALSE(Find(81)) << "nobody fights a stone";
    // Each pass meets type 1 already placed and type 2 still without a model. The placed statue
    // must not be placed twice, and the failed one must not be counted.
    for (int pass = 0; pass < 3; ++pass) loader->LoadStatue();
    EXPECT_EQ(statues.GetStatueCount(), 1) << "however often the other one is missing";
}

}  // namespace
}  // namespace QEND
