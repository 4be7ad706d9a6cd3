// The clothes of characters whom the server announces, and their transformations.
#include "actor/ActorOutfit.h"
#include "actor/MorphMgr.h"
#include "actor/OtherPlayer.h"
#include "actor/PetObj.h"
#include "actor/SceneLoader.h"
#include "data/EquipDataMgr.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/behavior/BehaviorAgent.h"
#include "scene/Inhabitants.h"

namespace QEND {
namespace {

using engine::Ref;
using engine::Vec3;
using testing::ElementsAre;
using testing::SizeIs;

TEST_F(Inhabitants, ReturningPetHasAiAndSingleHalo) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    CoreEntry::gObjPoolMgr()->PushToPool(14, 10);
    auto pet = Record<MsgData_sSceneObjectEnterPet>(EnEntType_Pet, 33, 2);
    pet.Job = 1;
    pet.Owner = own;
    for (int stay = 0; stay < 2; ++stay) {
        Announce(pet);
        Settle();
        ASSERT_TRUE(Find(33));
        auto halos = Find(33)->GetTransform().FindChild("E_Root")->Owner().Children();
        ASSERT_THAT(halos, SizeIs(1));
        EXPECT_EQ(halos[0]->Name(), "feet(Clone)");
        EXPECT_TRUE(Find(33)->m_actorAI && Find(33)->m_actorAI->Enabled()) << "nobody thinks for it in stay " << stay;
        Leave(33, EnEntType_Pet);
    }
}

TEST_F(Inhabitants, ChangingClothesKeepsPlayerState) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    Announce(Player(41));
    Settle();
    Ref<OtherPlayer> player = Find<OtherPlayer>(41);
    StepUntil([&] { return player->Outfit().HasWing(); });
    CoreEntry::gActorMgr()->MainPlayer->SelectTarget(player.Get());

    Change(41, MODEL_CHANGE_DRESS, 2003);  // a model that cannot be had
    std::vector<std::string> problems;
    StepUntil([&] {
        if (problems.empty()) problems = Problems();
        return !problems.empty();
    });
    EXPECT_EQ(Find(41), player);
    EXPECT_EQ(player->resid, 11);

    player->SetPosition(Vec3{3, 0, 4});
    player->mBaseAttr->SetCurHP(3'000'000'000);  // more than his announcement has room for
    Change(41, MODEL_CHANGE_DRESS, 2002);
    Settle();
    Ref<ActorObj> changed = Find(41);
    EXPECT_EQ(changed->resid, 12);
    EXPECT_EQ(changed->GetPosition(), (Vec3{3, 0, 4}));
    EXPECT_EQ(changed->curHp(), 3'000'000'000);
    EXPECT_FALSE(changed->IsDeath());
    StepUntil([&] { return changed->Outfit().HasWing(); });
    EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->m_SelectTargetObject, changed);
    EXPECT_THAT(Here(), ElementsAre(own, 41));

    // The main player's body changes at once, and stays if the new model can't be loaded. His pet and those who have
    // selected him turn to the new body.
    PlayerData& data = PlayerData::Instance();
    data.SetJob(1);
    auto pet = Record<MsgData_sSceneObjectEnterPet>(EnEntType_Pet, 31);
    pet.Owner = own;
    pet.Job = 1;
    Announce(pet);
    Settle();
    changed->m_SelectTargetObject = CoreEntry::gActorMgr()->MainPlayer;
    for (auto [dress, model] : {std::pair(2002, 12), {2003, 12}}) {
        data.BaseAttr->Dress = dress;
        Change(own, MODEL_CHANGE_DRESS, dress);
        ASSERT_TRUE(CoreEntry::gActorMgr()->MainPlayer);
        EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->resid, model);
        EXPECT_THAT(CoreEntry::gActorMgr()->GetAllPlayerActors(), SizeIs(2));
        EXPECT_EQ(Find<PetObj>(31)->m_MasterActor, CoreEntry::gActorMgr()->MainPlayer);
        EXPECT_EQ(changed->m_SelectTargetObject, CoreEntry::gActorMgr()->MainPlayer);
    }
    // The star level that he shows may be told later than the change of his looks.
    MsgData_sEquipPosStarSelect selected;
    selected.star = 3;
    EquipDataMgr::Instance().onEquipStarSelect(selected);
    EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->resid, 11);
}

TEST_F(Inhabitants, WingsMoveOnlyWhilePlayerLives) {
    auto fallen = Player(41);
    fallen.CurHp = 0;
    Announce(fallen);
    Announce(Player(42));
    const auto isWingMoving = [](int64_t id) {
        return Find(id)->Outfit().Wing.model->GetComponent<engine::ClipPlayer>()->IsPlaying();
    };
    StepUntil([] { return Find(41) && Find(42) && Find(41)->Outfit().HasWing() && Find(42)->Outfit().HasWing(); });
    Settle();
    EXPECT_FALSE(isWingMoving(41)) << "he comes so";
    EXPECT_TRUE(isWingMoving(42));
    Kill(42);
    Settle();
    EXPECT_FALSE(isWingMoving(42));
    for (int64_t id : {41, 42}) {
        Revive(id);
        EXPECT_TRUE(isWingMoving(id));
    }
}

TEST_F(Inhabitants, ClothesChangeAppearsAfterTransformation) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    PlayerData& data = PlayerData::Instance();
    data.SetJob(1);
    data.BaseAttr->Dress = 2001;
    auto morphs = CoreEntry::gMorphMgr();
    RaiseEvent(GE_AFTER_LOADSCENE);
    morphs->DoMorphing(own, 1);
    const int32_t shape = CoreEntry::gActorMgr()->MainPlayer->resid;
    data.BaseAttr->Dress = 2002;
    Change(own, MODEL_CHANGE_DRESS, 2002);
    EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->resid, shape);
    morphs->DoMorphingFinish(own);
    EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->resid, 12);

    // A copy of a player also changes its clothes.
    auto copy = Record<MsgData_sSceneObjectEnterVirtualPlayer>(EntType_VirtualPlayer, 51);
    copy.Job = 1;
    copy.Dress = 2001;
    copy.HP = 10;
    Announce(copy);
    Settle();
    Change(51, MODEL_CHANGE_DRESS, 2002);
    Settle();
    ASSERT_TRUE(Find(51));
    EXPECT_EQ(Find(51)->resid, 12);
    EXPECT_EQ(Find(51)->mActorType, AT_PVP_PLAYER);
}

TEST_F(Inhabitants, OtherPlayersAppearInCurrentShape) {
    ASSERT_TRUE(CoreEntry::gSceneLoader()->LoadPlayer(11));
    auto morphs = CoreEntry::gMorphMgr();
    Announce(Player(41, 2002));
    Settle();
    morphs->DoMorphing(41, 1);
    Settle();
    ASSERT_EQ(Find(41)->resid, 11);
    // Nobody tells of the end of a transformation while he is out of sight.
    Leave(41, EnEntType_Player);
    Announce(Player(41, 2002));
    Settle();
    EXPECT_EQ(Find(41)->resid, 12);
    StepUntil([&] { return Find(41)->Outfit().HasWing(); });

    // A hidden player stays hidden in new clothes.
    Find(41)->OnStealthState(true, false);
    Change(41, MODEL_CHANGE_DRESS, 2001);
    Settle();
    EXPECT_EQ(Find(41)->resid, 11);
    EXPECT_TRUE(Find(41)->m_bStealthState);

    // A transformation may begin while a player still waits for room.
    for (int64_t id : {42, 43, 44, 45, 46}) Announce(Player(id, 2002));
    Settle();
    ASSERT_FALSE(Find(46));
    morphs->DoMorphing(46, 1);
    Leave(42, EnEntType_Player);
    Settle();
    ASSERT_TRUE(Find(46));
    EXPECT_EQ(Find(46)->resid, 11);

    // He may also change his clothes while his body is loading.
    Leave(43, EnEntType_Player);
    CoreEntry::gObjPoolMgr()->ReleaseObjectPool();
    Announce(Player(47));
    StepUntil([&] { return manager->GetCacheNumber(EnEntType_Player) == 0; });
    Change(47, MODEL_CHANGE_DRESS, 2002);
    StepUntil([&] { return Find(47) && Find(47)->resid == 12; });
}

}  // namespace
}  // namespace QEND
