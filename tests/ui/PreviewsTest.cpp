// Models in panels: the one that was asked for last is shown, each camera sees only the models of its own rig, and
// nothing is drawn for a panel that is hidden.
#include "SampleContent.h"
#include "actor/ActorMgr.h"
#include "actor/MorphMgr.h"
#include "actor/PlayerObj.h"
#include "core/CommonTools.h"
#include "core/EventNames.h"
#include "data/OtherPlayerData.h"
#include "data/PlayerData.h"
#include "data/TeamData.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/math/Bounds.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/ui/PointerEvent.h"
#include "res/ResourceLoader.h"
#include "ui/MagicKeyDrag.h"
#include "ui/ModelSlots.h"
#include "ui/PersonPreviews.h"
#include "ui/PlayerModelShowInfo.h"
#include "ui/PreviewImages.h"
#include "ui/RideModelShow.h"
#include "ui/RoleDrag.h"
#include "ui/TeamModelShow.h"
#include "ui/UIModelLoader.h"

namespace QEND {
namespace {

using testing::IsEmpty;

// A rig outlives the panel that opened it and is reached through statics such as CurModeShow(). A
// test that needs a new one has to destroy the old one itself.
class Previews : public SampleContent {
protected:
    void SetUp() override {
        SampleContent::SetUp();
        panels->Init();
        PlayerData& player = PlayerData::Instance();
        player.SetJob(1);
        // The tests know these clothes by their model: dress 2002 shows zhanshi_M_2_pre, which is
        // model row 121, and dress 2003 shows zhanshi_M_3_pre, which is row 131.
        player.BaseAttr->Dress = 2002;
        player.BaseAttr->Weapon = 5;
        log.Take();
    }

    // Puts a space after each name, in the order of the children. Comparing the whole string
    // therefore also proves that no second model is left: two would give "a(Clone) b(Clone) ".
    static std::string ModelNamesOn(const engine::Ref<engine::Transform>& anchor) {
        std::string names;
        for (const engine::Transform* child : anchor->Children()) names += child->Owner().Name() + " ";
        return names;
    }
    // Returns -1 if there is no such hand, so that a missing body can't pass for a body with an
    // empty hand, which gives 0.
    static int CountHeldBy(const engine::Ref<engine::Transform>& anchor, const char* hand) {
        const engine::Transform* point = CommonTools::DeepFindChild(*anchor, hand);
        return point ? point->ChildCount() : -1;
    }
    // Returns the rigs whose pictures are drawn in this frame.
    std::vector<std::string> DrawnRigs() {
        std::vector<std::string> rigs;
        for (const auto& camera : engine::Camera::TakeCamerasToDraw()) {
            // Cameras without a target are left out, since they don't draw a picture for a panel.
            // A rig is named once for each of its cameras, so ElementsAre with one name also means
            // one camera.
            if (camera->target) rigs.push_back(camera->Owner().Root().Name());
        }
        return rigs;
    }
    PlayerModelShowInfo& WaitForPlayerRig() {
        // The rig itself may be missing for some frames, and its model comes later still, so both
        // are asked for anew in each check. The returned reference is valid only until the rig is
        // destroyed.
        StepUntil([] {
            const auto& rig = PlayerModelShowInfo::CurModeShow();
            return rig && rig->ModelParent->ChildCount() > 0;
        });
        return *PlayerModelShowInfo::CurModeShow();
    }
    template <class Event>
    static void TriggerEventForBag(Event event, int32_t bag) {
        auto parameter = EventParameter::Get();
        parameter->intParameter = bag;
        CoreEntry::gEventMgr()->TriggerEvent(event, parameter);
    }
};

TEST_F(Previews, PlayerModelWearsLastRequestedClothes) {
    panels->Open("UIRole");
    PlayerModelShowInfo& rig = WaitForPlayerRig();
    Settle();
    EXPECT_EQ(ModelNamesOn(rig.ModelParent), "zhanshi_M_2_pre(Clone) ");
    EXPECT_EQ(CountHeldBy(rig.ModelParent, "DM_R_Hand"), 1);

    // The player changes his clothes in the bag, and still holds his weapon.
    PlayerData::Instance().BaseAttr->Dress = 2003;
    // The event carries nothing but the bag. The new dress is taken from PlayerData, so it must be
    // set before the event is triggered.
    TriggerEventForBag(GE_SC_PLAYER_SHOW_CHANGED, 0);
    Settle();
    EXPECT_EQ(ModelNamesOn(rig.ModelParent), "zhanshi_M_3_pre(Clone) ");
    EXPECT_EQ(CountHeldBy(rig.ModelParent, "DM_R_Hand"), 1);

    // While the player is transformed, his clothes don't change here. They do when the transformation ends.
    auto* player = runtime.Create("player")->AddComponent<PlayerObj>();
    // The same number is given to SetInMorph below. That is what ties the transformation to the
    // main player.
    player->ServerID = 7;
    CoreEntry::gActorMgr()->MainPlayer = player;
    CoreEntry::gMorphMgr()->SetInMorph(7);
    // The request isn't lost, only put off: model 121 doesn't show now, but it is what appears
    // after GE_SC_CHANGE_END, although nobody asks for it again.
    PlayerModelShowInfo::TryGod(2, 121);
    Settle();
    EXPECT_EQ(ModelNamesOn(rig.ModelParent), "zhanshi_M_3_pre(Clone) ");
    // The manager has to forget the transformation before its end is announced, or the clothes
    // would still count as hidden when the event is handled.
    CoreEntry::gMorphMgr()->ForgetMorph(7);
    TriggerEventForBag(GE_SC_CHANGE_END, 0);
    Settle();
    EXPECT_EQ(ModelNamesOn(rig.ModelParent), "zhanshi_M_2_pre(Clone) ");
    CoreEntry::gActorMgr()->MainPlayer = nullptr;
    // Without the tried-on clothes the player is back in dress 2003. The next part starts from
    // there and expects zhanshi_M_3_pre again.
    PlayerModelShowInfo::CancelTryFashion(2);
    Settle();

    // Clothes and a weapon are tried on, and taken off again while they load.
    CoreEntry::gResLoader()->ClearPrefabs();
    // The first argument chooses the part, 2 for clothes and 1 for a weapon. No frame passes
    // between these four calls, and the prefabs were just cleared, so the cancelling comes before
    // the loads are done. Results that arrive late must not replace what the player really wears.
    PlayerModelShowInfo::TryGod(2, 101);
    PlayerModelShowInfo::TryGod(1, 402);
    PlayerModelShowInfo::CancelTryFashion(2);
    PlayerModelShowInfo::CancelTryFashion(1);
    Settle();
    EXPECT_EQ(ModelNamesOn(rig.ModelParent), "zhanshi_M_3_pre(Clone) ");
    EXPECT_EQ(CountHeldBy(rig.ModelParent, "DM_R_Hand"), 1);

    // Clothes that can't be loaded leave the old ones on, and others can be shown later.
    LuaMgr::Instance()->DoString("ConfigData.NpcConfig.Model[131].skl = 'Animation/nowhere'");
    // Row 121 can still be loaded, so this puts on zhanshi_M_2_pre. Cancelling then asks for dress
    // 2003, which is the broken row 131, and the model of row 121 has to stay.
    PlayerModelShowInfo::TryGod(2, 121);
    Settle();
    PlayerModelShowInfo::CancelTryFashion(2);
    Settle();
    EXPECT_EQ(ModelNamesOn(rig.ModelParent), "zhanshi_M_2_pre(Clone) ");
    EXPECT_THAT(Problems(), testing::Contains(testing::HasSubstr("加载衣服id:131失败")));
    // Row 101 is intact. The failed load before it must not leave the rig waiting for an answer
    // that never comes.
    PlayerModelShowInfo::TryGod(2, 101);
    Settle();
    EXPECT_EQ(ModelNamesOn(rig.ModelParent), "zhanshi_M_1_pre(Clone) ");
}

TEST_F(Previews, OnlyModelsOfShownPanelsAreDrawn) {
    EXPECT_THAT(DrawnRigs(), IsEmpty());
    panels->Open("UIRole");
    WaitForPlayerRig();
    Step(0.01);
    EXPECT_THAT(DrawnRigs(), testing::ElementsAre("PlayerModelShowInfo(Clone)"));
    panels->Close("UIRole");
    Step(0.01);
    EXPECT_THAT(DrawnRigs(), IsEmpty());
    // The panel closes before the player's model has loaded: it doesn't appear afterwards.
    engine::Runtime::Current().DestroyNow(&PlayerModelShowInfo::CurModeShow()->Owner());
    // With the prefabs and the record of loads emptied, and the rig destroyed above, opening the
    // panel has to load everything again. Otherwise the model could be there at once, and closing
    // would not come before it.
    CoreEntry::gResLoader()->ClearPrefabs();
    loads->Clear();
    // There is no step between opening and closing, so the loads end only during Settle, when the
    // panel is already gone.
    panels->Open("UIRole");
    panels->Close("UIRole");
    Settle();
    EXPECT_FALSE(PlayerModelShowInfo::FindVisibleRig());
    // A dialog in front of the panel has a model of its own. The player's model behind it isn't drawn.
    panels->Open("UIRole");
    WaitForPlayerRig();
    Step(0.01);
    panels->ShowDialog("UIRide", true, 0);
    Step(0.01);
    EXPECT_THAT(DrawnRigs(), testing::ElementsAre("RideModelShow(Clone)"));
    panels->Close("UIRide");
    Step(0.01);
    EXPECT_THAT(DrawnRigs(), testing::ElementsAre("PlayerModelShowInfo(Clone)"));
    panels->Close("UIRole");
    // HideAllDialog hides the dialog without an event, as when another panel takes the whole screen.
    panels->Open("UIRole");
    WaitForPlayerRig();
    panels->HideAllDialog();
    Step(0.01);
    EXPECT_THAT(DrawnRigs(), IsEmpty());
}

// The player looks through his mounts as fast as he can touch them: only the last one stays.
TEST_F(Previews, OnlyLastSelectedMountRemains) {
    constexpr int32_t mounts = 50;
    // The looks repeat after 12 mounts, and Lua counts from 1: id 1 takes looks[2], which is 102,
    // id 12 takes looks[1], which is 101, and id 50 takes looks[3], which is 103. So mounts 50 and
    // 1 differ, as the checks after the loop need. Mount 51 has a model that can't be loaded.
    LuaMgr::Instance()->DoString(R"(
        local looks = {101, 102, 103, 104, 121, 131, 203, 202, 206, 208, 210, 211}
        for id = 1, 50 do
            t_horse[id] = {id = id, name = tostring(id), model1 = looks[id % #looks + 1], modelui1 = looks[id % #looks + 1], consume_item = {}}
        end
        t_horse[51] = {id = 51, name = "missing", model1 = 1, modelui1 = 1, consume_item = {}}
    )");
    panels->Open("UIRide");
    size_t objects = 0;
    for (int round = 0; round < 3; ++round) {
        for (int32_t id = 1; id <= mounts; ++id) {
            RideModelShow::ShowRideModel(id);
            const auto& rig = RideModelShow::CurModeShow();
            // No frame has passed since the request, so the old mount must leave its parent within
            // the call, not at the end of the frame. This is an ASSERT because Child(0) is used
            // next.
            ASSERT_EQ(rig->ModelParent->ChildCount(), 1);
            EXPECT_EQ(rig->GetHorseModel(), &rig->ModelParent->Child(0)->Owner());
        }
        Step(0.01);
        // exchange stores the new count and returns that of the round before. The first round only
        // fills caches and has nothing to compare with. Afterwards a single object left behind by
        // each mount would add 50 per round.
        const size_t before = std::exchange(objects, runtime.ObjectCount());
        EXPECT_TRUE(round == 0 || objects == before) << objects << " after " << before;
    }
    const std::string last = RideModelShow::CurModeShow()->GetHorseModel()->Name();
    log.Take();
    RideModelShow::ShowRideModel(mounts + 1);
    // The message names the mount's id, 51, and not its model, which is 1. After the failure the
    // mount shown before stays on the rig.
    EXPECT_THAT(Problems(), testing::Contains(testing::HasSubstr("加载坐骑失败 skin:51")));
    EXPECT_EQ(RideModelShow::CurModeShow()->GetHorseModel()->Name(), last);
    RideModelShow::ShowRideModel(1);
    EXPECT_NE(RideModelShow::CurModeShow()->GetHorseModel()->Name(), last);

    // A mount whose entry begins at once stands still after it.
    runtime.DestroyNow(&RideModelShow::CurModeShow()->Owner());
    RideModelShow::ShowRideModel(1);
    const auto& rig = RideModelShow::CurModeShow();
    rig->mEnterActionName = "bite001";
    RideModelShow::ShowEnterAnimation();
    // These are four seconds in steps of 0.1, meant to outlast the entry clip, after which the
    // mount has to be back in "stand".
    for (int i = 0; i < 40; ++i) Step(0.1);
    EXPECT_TRUE(rig->GetHorseModel()->FindBelow<engine::ClipPlayer>()->IsPlaying("stand"));
}

TEST_F(Previews, MountPlaysEntryAndTouchAnimations) {
    panels->Open("UIRide");
    RideModelShow::ShowRideModel(1);
    const auto* mount = RideModelShow::CurModeShow()->GetHorseModel()->FindBelow<engine::ClipPlayer>();
    // The check at the top of the second round also proves that the entry has returned to "stand"
    // by itself within the four seconds of the first.
    for (auto playAnimation : {&RideModelShow::ShowEnterAnimation, &RideModelShow::ShowHorseActionAnimation}) {
        EXPECT_TRUE(mount->IsPlaying("stand"));
        playAnimation();
        EXPECT_FALSE(mount->IsPlaying("stand"));
        for (int i = 0; i < 40; ++i) Step(0.1);
    }
}

// Panels may use rigs of all kinds at once. Each camera sees only the models of its own rig.
TEST_F(Previews, CamerasSeeOnlyTheirOwnModels) {
    auto info = engine::New<MsgData_sOtherHumanBSInfoRet>();
    info->Prof = 2;
    OtherPlayerData::Instance().BasicInfo = info;
    for (int32_t job = 1; job <= 3; ++job) {
        auto mate = engine::New<MsgData_sTeamRole>();
        mate->Prof = job;
        TeamData::Instance().Members.push_back(mate);
    }
    PlayerModelShowInfo::ShowPlayerModel(0, 1.1f, -4.6f, 2, 0, 0, 0);
    WaitForPlayerRig();
    OtherPlayerModelShow::ShowOtherPlayerModel();
    NpcCameraShow::ShowModel("Animation/npc/miller");
    RideModelShow::ShowRideModel(1);
    TeamModelShow::ShowTeamModel();
    // All six use the same rig prefab, so they would stand in the same place and see each other if
    // the copies weren't moved apart.
    for (int i = 0; i < 3; ++i) {
        auto* key = runtime.Create("key")->AddComponent<MagicKeyDrag>();
        key->modelParentPath = "UI/Prefabs/MagicKey/MagicKeyRig";
        key->SetModel(501, 1, nullptr);
        auto* role = runtime.Create("role")->AddComponent<RoleDrag>();
        role->modelParentPath = "UI/Prefabs/MagicKey/MagicKeyRig";
        role->SetModel(101);
    }
    Settle();
    // Climbs to the ancestor just below UIRoot3d, or to the topmost object if the part isn't under
    // UIRoot3d. Two parts belong to the same rig exactly if this gives the same transform.
    const auto rigOf = [&](const engine::Component& part) {
        const engine::Transform* at = &part.GetTransform();
        while (at->Parent() && at->Parent() != &panels->UIRoot3d()->GetTransform()) at = at->Parent();
        return at;
    };
    std::set<const engine::Texture*> pictures;
    int cameras = 0;
    for (engine::Component* found : runtime.FindComponents(engine::TypeOf<engine::Camera>())) {
        const auto* camera = static_cast<engine::Camera*>(found);
        if (!camera->target) continue;
        ++cameras;
        pictures.insert(camera->target.Get());
        int visibleOwnModels = 0;
        for (engine::Component* other : runtime.FindComponents(engine::TypeOf<engine::Renderer>())) {
            // A box of fixed size around the position stands in for the true bounds of the model.
            // Rigs must therefore keep enough distance for these boxes, too, not only for their
            // meshes.
            const engine::Vec3 at = other->GetTransform().Position();
            const bool seen = camera->ViewedSpace().Touches({at, {3, 3, 3}});
            if (rigOf(*other) == rigOf(*camera)) {
                // The sum grows by one for each renderer that is seen. "Stand" doesn't count,
                // since a camera that sees nothing but the stand would show an empty preview.
                visibleOwnModels += seen && other->Owner().Name() != "Stand";
            } else {
                EXPECT_FALSE(seen) << rigOf(*camera)->Owner().Name() << " sees " << rigOf(*other)->Owner().Name();
            }
        }
        EXPECT_GT(visibleOwnModels, 0) << rigOf(*camera)->Owner().Name();
    }
    // Player, other player, NPC, mount and team make five, and three keys and three roles make six
    // more. The set of pictures has the same size only if no two cameras draw into the same
    // texture.
    EXPECT_EQ(cameras, 11);
    EXPECT_EQ(pictures.size(), 11u);

    // Only the places of the three members are shown.
    int shown = 0;
    // ActiveSelf asks for the switch of the place itself, so the result doesn't depend on whether
    // the rig around it is shown.
    for (const auto& member : TeamModelShow::CurModeShow()->TeamMembers) shown += member->Owner().ActiveSelf();
    EXPECT_EQ(shown, 3);
}

// A team member appears once his clothes can be loaded, and gets his weapon once that can be loaded.
TEST_F(Previews, TeamMemberShowsPartsOnceLoadable) {
    auto* mate = runtime.Create("mate")->AddComponent<TeamMemberModelShow>();
    mate->ModelParent = &runtime.Create("table")->GetTransform();
    auto show = [&] {
        mate->ShowDress(131);
        mate->ShowWeapon(402, 1);
    };
    for (const char* missing : {"131", "402"}) {
        const std::string row = engine::Format("local row = ConfigData.NpcConfig.Model[{0}] ", missing);
        // The right path is kept in the field `is` of the row, so that each part can be made
        // loadable again on its own.
        LuaMgr::Instance()->DoString(row + "row.is = row.skl row.skl = 'Animation/nowhere'");
    }
    show();
    // Neither part can be loaded yet. The weapon also needs the hand of a body, so the clothes are
    // repaired first below.
    EXPECT_EQ(mate->ModelParent->ChildCount(), 0);
    LuaMgr::Instance()->DoString("local row = ConfigData.NpcConfig.Model[131] row.skl = row.is");
    show();
    EXPECT_EQ(ModelNamesOn(mate->ModelParent), "zhanshi_M_3_pre(Clone) ");
    EXPECT_EQ(CountHeldBy(mate->ModelParent, "DM_R_Hand"), 0);
    LuaMgr::Instance()->DoString("local row = ConfigData.NpcConfig.Model[402] row.skl = row.is");
    show();
    // The clothes were requested a second time here, too. Exactly one weapon shows that repeating
    // a request doesn't pile up parts.
    EXPECT_EQ(CountHeldBy(mate->ModelParent, "DM_R_Hand"), 1);
}

TEST_F(Previews, PairedWeaponsNeedBothHands) {
    const auto make = [&](std::initializer_list<const char*> parts) {
        auto* whole = runtime.Create("whole");
        for (const char* part : parts) runtime.Create(part)->GetTransform().SetParent(&whole->GetTransform());
        return whole;
    };
    // The numbers are cases, not counts: 0 is a body with only the left hand, 1 one with only the
    // right hand, and 2 one with both.
    for (const int hands : {0, 1, 2}) {
        ShownModel shown;
        shown.body = hands == 0   ? make({"DM_L_Hand"})
                     : hands == 1 ? make({"DM_R_Hand"})
                                  : make({"DM_L_Hand", "DM_R_Hand"});
        shown.ReplaceWeapon(make({"DM_R_wuqi01", "DM_L_wuqi01"}), true);
        // Together the two checks say "both or none". With one hand missing, && and || must both
        // be false, so half a pair is never held.
        EXPECT_EQ(shown.rightWeapon && shown.leftWeapon, hands == 2);
        EXPECT_EQ(shown.rightWeapon || shown.leftWeapon, hands == 2);
        shown.ReplaceWeapon(make({}), false);
        // A single weapon goes into the right hand. Case 0 has none, so it stays without a weapon,
        // while cases 1 and 2 get one.
        EXPECT_EQ(static_cast<bool>(shown.rightWeapon), hands > 0);
    }
}

TEST_F(Previews, DragTurnsStageOnEveryVisit) {
    auto* drag = runtime.Create("touches")->AddComponent<RoleSelectDrag>();
    engine::PointerEvent finger;
    finger.movement = {10, 0};
    // The stage is destroyed after each visit and built again under the same names. The second
    // visit fails if the component still holds the stage part of the first.
    for (int visit = 1; visit <= 2; ++visit) {
        engine::SceneObject* stagePart = panels->UIRoot3d().Get();
        // Each part becomes the child of the one before, so stagePart ends at the innermost,
        // cs_fb_taizi03, which is the one that turns.
        for (const char* name : {"RoleUI", "cs_juese_pingtai001", "Object", "cs_fb_taizi03"}) {
            engine::SceneObject* part = runtime.Create(name);
            part->GetTransform().SetParent(&stagePart->GetTransform(), false);
            stagePart = part;
        }
        Step(0.02);
        drag->SetModel(runtime.Create("role"));
        drag->OnDrag(finger);
        // A movement of 10 to the right turns the stage by -3 degrees, which reads as 357. The new
        // stage starts at 0, so both visits give the same angle.
        EXPECT_NEAR(stagePart->GetTransform().Angles().y, 357, 0.01) << visit;
        runtime.DestroyNow(&panels->UIRoot3d()->GetTransform().FindChild("RoleUI")->Owner());
    }
}

// Each slot keeps its own model and picture, whoever else uses the rig.
TEST_F(Previews, SlotsKeepPicturesUntilLastUserLeaves) {
    auto makeShow = [&] {
        auto* show = runtime.Create("show")->AddComponent<CrownModelShow>();
        show->mModelParentPath = "UI/Prefabs/Hall/MonsterRig";
        return show;
    };
    CrownModelShow *first = makeShow(), *second = makeShow();
    // The slot counts from 0 and is followed by the number of slots: slot 1 of 2 exists, slot 2 of
    // 2 doesn't, and slot 3 of 4 does. The returned reference turns false when the picture is
    // destroyed, which the checks below rely on.
    auto picture = first->SetModel(201, 1, 2);
    ASSERT_TRUE(picture);
    EXPECT_TRUE(panels->UIRoot3d()->FindBelow<engine::ClipPlayer>()) << "the model stands before its camera";
    EXPECT_FALSE(first->SetModel(201, 2, 2)) << "there are two";
    EXPECT_TRUE(second->SetModel(202, 3, 4));
    runtime.DestroyNow(&second->Owner());
    EXPECT_TRUE(picture) << "it is still shown";
    // The slot has another model now but still the same picture, so whatever already displays it
    // needn't be told.
    EXPECT_EQ(first->SetModel(203, 1, 2), picture);
    runtime.DestroyNow(&first->Owner());
    EXPECT_FALSE(picture);

    auto* weapons = runtime.Create("weapons")->AddComponent<SecrectTreasure>();
    weapons->modelParentPath = "UI/Prefabs/Hall/WeaponRig";
    auto modelNameIn = [](size_t slot) { return SecrectTreasure::RoleModelList()[slot]->Name(); };
    weapons->SetModel(401, 0);
    EXPECT_TRUE(SecrectTreasure::RoleModelList()[0]->GetTransform().Parent());
    weapons->SetModel(402, 1);
    weapons->SetModel(401, 0);
    weapons->SetModel(401, 1);
    EXPECT_EQ(modelNameIn(1), modelNameIn(0)) << "what another slot shows can come here, too";
    // Both numbers lie outside the slots and must be ignored without touching what slots 0 and 1
    // show.
    for (int32_t slot : {-1, 4}) weapons->SetModel(402, slot);
    EXPECT_EQ(modelNameIn(0), modelNameIn(1));
    SecrectTreasure::RoleModelList().clear();  // scripts may do so
    // Nothing is expected of these two calls except that they get through when the list no longer
    // has an entry for slot 0.
    weapons->SetModel(402, 0);
    weapons->SetWing(1);
}

// The character plays its entry first. Only then it can be turned, and shows its skills.
TEST_F(Previews, RoleTurnsAndShowsSkillsAfterEntry) {
    auto* anchor = runtime.Create("stage");
    auto* ui = runtime.Create("touches");
    // The object is created outside the game, so that Path and the drag area are filled in before
    // the component starts to run in AddToGame.
    auto* stage = runtime.CreateDetached("loader", engine::TypeOf<engine::Transform>());
    auto* loader = stage->AddComponent<UIModelLoader>();
    loader->Path = "stage";
    loader->mModelDragUI = ui;
    runtime.AddToGame(*stage);
    // The text holds two skills, separated by '#'. Clicks go through them in turn and begin again
    // after the last, hence whirl001, rush001, whirl001 below.
    loader->SetModel("1011#1012", 101, 401, 0, false, 0, 0, true);
    ASSERT_TRUE(loader->Body());
    EXPECT_EQ(loader->GetTransform().Parent(), nullptr);
    EXPECT_EQ(anchor->GetTransform().ChildCount(), 1);
    const auto* player = loader->Body()->GetComponent<engine::ClipPlayer>();
    engine::PointerEvent drag;
    drag.movement = {5, 0};
    const engine::Quat ahead = loader->Body()->GetTransform().LocalRotation();
    // The entry is still playing: the drag must not turn the body, and the click must neither
    // interrupt the clip nor use up the first skill.
    loader->OnDragEvent(ui, &drag);
    loader->OnClickEvent(ui);
    EXPECT_EQ(loader->Body()->GetTransform().LocalRotation(), ahead);
    EXPECT_TRUE(player->IsPlaying("enter001"));
    for (int i = 0; i < 15; ++i) Step(0.1);
    EXPECT_TRUE(player->IsPlaying("enter001_standby"));
    loader->OnDragEvent(ui, &drag);
    EXPECT_NE(loader->Body()->GetTransform().LocalRotation(), ahead);
    for (const char* clip : {"whirl001", "rush001", "whirl001"}) {
        loader->OnClickEvent(ui);
        // If this second click counted, the next skill would start or be skipped, and the clip
        // expected below would be the wrong one.
        loader->OnClickEvent(ui);  // it is not over yet
        Step(0.25);
        EXPECT_TRUE(player->IsPlaying(clip)) << clip;
        for (int i = 0; i < 15; ++i) Step(0.1);
        EXPECT_TRUE(player->IsPlaying("enter001_standby"));
    }
}

}  // namespace
}  // namespace QEND
