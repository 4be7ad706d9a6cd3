// Bodies from the pools, and the models of what a character wears.
#include "actor/ActorMgr.h"
#include "actor/ObjectPoolManager.h"
#include "actor/SceneLoader.h"
#include "config/WornModels.h"
#include "core/EventMgr.h"
#include "core/EventNames.h"
#include "core/LuaMgr.h"
#include "data/MainRole.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "res/PackedContent.h"

namespace QEND {
namespace {

using engine::Ref;
using engine::SceneObject;
using engine::Vec3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Checks how a model number becomes a body in the scene, and how worn items become a model number.
// Each test first calls PackWorld, which packs the Lua tables and templates, installs the pool
// manager, then fetches the loader and counts the loading events in loaded. Bodies are requested
// through the loader and compared with the tables, while WornModels is called directly. Failures
// are read from the log through Errors.
class ModelLoading : public PackedContent {
protected:
    void PackWorld(bool fallback = true) {
        // Equip 2001 and item 1 share looks; the other worn items have model numbers of their own,
        // so a result tells its source: 41 is vmesh1 of fashion 9. Model 12 names a template that
        // isn't packed.
        std::vector<Text> texts = {{"Animation/hero.template", R"({"name": "hero"})"}, {"Lua/main.lua", R"(
            local looks = {vmesh1 = 11, vmesh2 = 12, vmesh3 = 13, vmesh4 = 14}
            ConfigData = {
                NpcConfig = {Model = {[11] = {skl = "Animation/hero", size = 15000, type = 10, san_born = "born"},
                                      [12] = {skl = "Animation/none", size = 10000, type = 10, san_born = ""}}},
                ZhanNuConfig = {ZhanNu = {[1] = {model = 51}}, ShiZhuang = {[1] = {}, [2] = {vmesh1 = 61, vmesh2 = 62}}}}
            t_playerinfo = {[1] = {dress = 2001, arm = 1}, [3] = {dress = 0, arm = 0}}
            t_equip = {[2001] = looks, [2002] = {vmesh1 = 21}}
            t_item = {[1] = looks}
            t_equipstarup = {[7] = {fashions_effectlv = 2, model1 = 31}, [8] = {fashions_effectlv = 0, model1 = 0}}
            t_fashions = {[9] = {vmesh1 = 41, vmesh1_light2 = 42}}
            t_newwing = {[1003] = {modelID = 71}}
            t_newwingskin = {[4] = {modelID = 72}}
            t_shenbing = {[105] = {model = 81}, [106] = {model = 0}}
        )"}};
        if (fallback) texts.push_back({"Animation/player/zhanshi/zhanshi_M_1_pre.template", R"({"name": "plain"})"});
        Pack(texts);
        CoreEntry::SetgObjPoolMgr(CoreEntry::CoreRootObj()->AddComponent<ObjectPoolManager>());
        loader = CoreEntry::gSceneLoader();
        MainRole::Instance().serverID = 5;
        CoreEntry::gEventMgr()->AddListener(GE_PLAYER_LOADING_OVER,
                                            EventMgr::EventFunction([this](GameEvent, EventParameter*) { ++loaded; }));
    }
    // Takes the log and keeps the lines that begin with E. An empty line is dropped too, since
    // line[0] of an empty string is the null character.
    std::vector<std::string> Errors() {
        auto lines = log.Take();
        std::erase_if(lines, [](const std::string& line) { return line[0] != 'E'; });
        return lines;
    }
    Ref<SceneLoader> loader;
    int loaded = 0;
};

TEST_F(ModelLoading, RecycledBodyIsReused) {
    PackWorld();
    Ref<SceneObject> body = loader->LoadPlayer(11);
    ASSERT_TRUE(body);
    Ref<PlayerObj> player = CoreEntry::gActorMgr()->MainPlayer;
    EXPECT_EQ(&player->Owner(), body.Get());
    EXPECT_EQ(loaded, 1);
    EXPECT_EQ(player->mActorType, AT_LOCAL_PLAYER);
    EXPECT_EQ(player->enterAction, "born");
    EXPECT_EQ(player->resid, 11);
    // The size in the table counts in ten-thousandths: 15000 / 10000 = 1.5.
    EXPECT_EQ(body->GetTransform().LocalScale(), (Vec3{1.5f, 1.5f, 1.5f}));
    EXPECT_EQ(CoreEntry::gActorMgr()->GetActorByServerID(5), player.Get());

    // Recycling switches the body off without destroying it, so the next request for model 11 gets
    // the same object. Its old PlayerObj is replaced, and the count of one actor shows that none
    // is left beside the new main player.
    player->RecycleObj();
    EXPECT_TRUE(body);
    EXPECT_FALSE(body->ActiveInHierarchy());
    EXPECT_EQ(loader->LoadPlayer(11), body.Get());
    EXPECT_FALSE(player) << "another one has the body now";
    EXPECT_EQ(body->GetComponents<ActorObj>().size(), 1u);
    EXPECT_TRUE(CoreEntry::gActorMgr()->IsMainPlayer(5));
}

TEST_F(ModelLoading, MissingPlayerModelUsesDefaultBody) {
    PackWorld();
    EXPECT_EQ(loader->CreateGameObject(99), nullptr) << "no such model";
    // Model 12 has a row but no template, model 99 has no row at all. LoadPlayer answers both with
    // the default body, where CreateGameObject gives null for 99.
    for (int32_t model : {12, 99}) {
        SceneObject* plain = loader->LoadPlayer(model);
        ASSERT_TRUE(plain);
        EXPECT_EQ(plain->Name(), "plain(Clone)");
    }
    EXPECT_EQ(loaded, 2);
}

TEST_F(ModelLoading, MissingDefaultBodyIsReported) {
    PackWorld(false);
    EXPECT_EQ(loader->LoadPlayer(12), nullptr);
    EXPECT_EQ(loaded, 0);
    EXPECT_FALSE(CoreEntry::gActorMgr()->MainPlayer);
    EXPECT_THAT(Errors(), testing::Contains(HasSubstr("zhanshi_m_1_pre")));
}

TEST_F(ModelLoading, BodyIsPlacedOnGroundWhenRequested) {
    PackWorld();
    SceneObject* hill = runtime.Create("hill");
    hill->SetLayer(engine::LayerNumber("ground"));
    hill->AddComponent<engine::BoxCollider>()->SetSize({10, 6, 10});
    for (bool grounded : {true, false}) {
        // The top of the box is at 6 / 2 = 3, so a grounded body goes from y = 8 down to 3 and the
        // other stays at 8. The scale passed here counts, not the 1.5 of model 11.
        SceneObject* body = loader->CreateGameObject(11, {1, 8, 2}, {0, 90, 0}, {2, 2, 2}, grounded);
        EXPECT_EQ(body->GetTransform().Position(), (Vec3{1, grounded ? 3.0f : 8.0f, 2}));
        EXPECT_NEAR(body->GetTransform().Angles().y, 90, 0.01f);
        EXPECT_EQ(body->GetTransform().LocalScale(), (Vec3{2, 2, 2}));
    }
}

TEST_F(ModelLoading, WornItemsSelectTheirModels) {
    PackWorld();
    // Clothes: at 7 stars the effect level is 2, which picks vmesh1_light2 of the fashion, or
    // model1 = 31 for equip 2002; at 8 stars both are 0 and the plain look stays. With nothing
    // worn, job 1 falls back on dress 2001 and so on 11. Wing 3 is row 1000 + 3 of t_newwing, wing
    // 4 a row of t_newwingskin. Weapons go by fashion, honour, divine weapon, then the worn one:
    // honour 90 is itself the model, divine 5 is row 105, and row 106 with model 0 passes on to
    // weapon 2002.
    struct {
        int32_t found, expected;
    } cases[] = {
        // fashion, clothes, job, stars
        {WornModels::GetClothesModelID(9, 2001, 1, 8), 41},
        {WornModels::GetClothesModelID(9, 2001, 1, 7), 42},
        {WornModels::GetClothesModelID(0, 0, 1, 0), 11},
        {WornModels::GetClothesModelID(0, 2002, 1, 8), 21},
        {WornModels::GetClothesModelID(0, 2002, 1, 7), 31},
        {WornModels::GetClothesModelID(0, 2001, 4, 0), 14},
        // fashion, wing, job
        {WornModels::GetWingModelID(9, 3, 1), 41},
        {WornModels::GetWingModelID(0, 3, 1), 71},
        {WornModels::GetWingModelID(0, 4, 1), 72},
        {WornModels::GetWingModelID(0, 5, 1), 0},
        // level, job
        {WornModels::GetZhanNuModelID(1, 2), 51},
        {WornModels::GetZhanNuModelID(2, 2), 62},
        {WornModels::GetZhanNuModelID(2, 3), 61},
        {WornModels::GetZhanNuModelID(3, 1), 0},
        // fashion, honour, divine, weapon, job
        {WornModels::GetWeaponModelID(9, 90, 5, 1, 1), 41},
        {WornModels::GetWeaponModelID(0, 90, 5, 1, 1), 90},
        {WornModels::GetWeaponModelID(0, 0, 5, 1, 1), 81},
        {WornModels::GetWeaponModelID(0, 0, 6, 2002, 1), 21},
        {WornModels::GetWeaponModelID(0, 0, 0, 0, 1), 11},
        {WornModels::GetWeaponModelID(0, 0, 0, 1, 5), 0},
    };
    // For GetZhanNuModelID, level 1 has an empty look and takes 51. Level 2 has vmesh1 and vmesh2
    // but no vmesh3, so job 3 gets vmesh1 = 61.
    for (size_t i = 0; i < std::size(cases); ++i) EXPECT_EQ(cases[i].found, cases[i].expected) << "case " << i;
    EXPECT_THAT(Errors(), IsEmpty());

    // Job 3 has dress 0 and job 2 has no row in t_playerinfo, so both end at number 0, while 3000
    // stands in no table. Each of these four calls gives 0 and logs one error, in the order of the
    // calls.
    EXPECT_EQ(WornModels::GetClothesModelID(0, 0, 3, 0), 0);
    EXPECT_EQ(WornModels::GetClothesModelID(0, 3000, 1, 0), 0);
    EXPECT_EQ(WornModels::GetWeaponModelID(0, 0, 0, 0, 2), 0);
    EXPECT_EQ(WornModels::GetWeaponModelID(0, 0, 0, 3000, 1), 0);
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("衣服编号为0"), HasSubstr("3000的衣服"), HasSubstr("武器编号为0"),
                                      HasSubstr("3000的武器")));
}

}  // namespace
}  // namespace QEND
