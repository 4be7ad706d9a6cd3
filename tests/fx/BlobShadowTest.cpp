// The shadows under bodies, and how the player's picture setting changes them.
#include "actor/PlayerObj.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "engine/render/Projector.h"
#include "engine/render/WorldQuality.h"
#include "fx/BlobShadow.h"
#include "fx/SettingManager.h"
#include "res/PackedContent.h"
#include "types.h"

namespace QEND {
namespace {

using engine::SceneObject;
using engine::Vec3;

// Puts actors above a ground box and checks which kind of shadow each one shows. The constructor
// packs the shadow templates and builds the ground, Add places and initialises an actor, and the
// two finders look up the resulting clones. The plain shadow is a child of its actor, while the
// better one is searched by name in the whole world. The picture setting goes through a singleton
// and also changes the shadows of actors that already exist.
class BlobShadows : public PackedContent {
protected:
    BlobShadows() {
        AddGameTypes(runtime.Types());
        Pack({{"Lua/main.lua", ""},
              {"Effect/common/fx_shadow.template", "{}"},
              {"Effect/common/fx_shadow_pro.template",
               R"({"components": [{"class": "CameraLock"}, {"class": "Projector"}]})"}});
        SceneObject* ground = runtime.Create("ground");
        ground->SetLayer(engine::LayerNumber("ground"));
        // The box is 2 high around the origin, so its top is at y = 1. The tests expect the plain
        // shadow 0.1 above that, at 1.1.
        ground->AddComponent<engine::BoxCollider>()->SetSize({100, 2, 100});
    }

    // The place is set before Init, because the shadow is expected below it at once, without a
    // step. The qualified call runs Entity's own Init even if T overrides it.
    template <class T>
    Entity* Add(const Vec3& place) {
        SceneObject* body = runtime.Create("body");
        body->GetTransform().SetPosition(place);
        T* entity = body->AddComponent<T>();
        entity->Entity::Init(1, 2, 3, "", false);
        entity->RegisterEvent();
        return entity;
    }
    static SceneObject* FindBlob(const Entity* entity) {
        auto* blob = entity->GetTransform().FindChild("fx_shadow(Clone)");
        return blob ? &blob->Owner() : nullptr;
    }
    SceneObject* FindBetterShadow() { return runtime.Find("fx_shadow_pro(Clone)"); }
};

TEST_F(BlobShadows, FollowPictureSetting) {
    Entity *player = Add<PlayerObj>({5, 3, 0}), *other = Add<ActorObj>({-5, 3, 0});
    EXPECT_EQ(FindBlob(player)->GetTransform().Position(), (Vec3{5, 1.1f, 0})) << "on the ground";
    EXPECT_EQ(FindBlob(player)->GetTransform().LocalScale(), (Vec3{3, 3, 3}));
    SettingManager::Instance().SetPicSetting(3);
    // The size is set once here. The rows below remove the better shadow in between, and the new
    // one must still have size 7.
    player->m_blodShadow->SetShadowProSize(7);
    struct Row {
        int32_t picture;
        bool player, betterShadow, other, sun;
    };
    // With 3 the better shadow replaces the player's plain one, and with 2 the player has the
    // plain one again while others have none. An unlisted value such as 7 shows neither kind but
    // leaves the sun's shadows on, unlike 1.
    for (const Row& row : {Row{3, false, true, true, true}, Row{1, false, false, false, false},
                           Row{2, true, false, false, true}, Row{7, false, false, false, true}}) {
        SettingManager::Instance().SetPicSetting(row.picture);
        // Hiding and showing a body must not bring back a shadow that the setting has turned off.
        for (Entity* actor : {player, other}) {
            static_cast<ActorObj*>(actor)->HideBody();
            static_cast<ActorObj*>(actor)->ShowBody();
        }
        EXPECT_EQ(FindBlob(player)->ActiveSelf(), row.player) << row.picture;
        EXPECT_EQ(FindBetterShadow() != nullptr, row.betterShadow) << row.picture;
        EXPECT_EQ(FindBlob(other)->ActiveSelf(), row.other) << row.picture;
        EXPECT_EQ(engine::Shared<engine::WorldQuality>().shadows, row.sun) << row.picture;
    }

    SettingManager::Instance().SetPicSetting(3);
    EXPECT_EQ(FindBetterShadow()->GetComponent<engine::Projector>()->size, 7) << "as before";
    player->SetPosition({7, 2, 1});
    runtime.Step(0.1);
    // The better shadow keeps an offset of (0, 2, 1) from the player, so (7, 2, 1) becomes (7, 4,
    // 2).
    EXPECT_EQ(FindBetterShadow()->GetTransform().Position(), (Vec3{7, 4, 2}));
    player->HideBlobShadow();
    EXPECT_FALSE(FindBetterShadow());
    player->ShowBlobShadow();
    EXPECT_TRUE(FindBetterShadow());
}

TEST_F(BlobShadows, EndWithPooledBodyAndReturnWithReuse) {
    SettingManager::Instance().SetPicSetting(3);
    Entity* player = Add<PlayerObj>({5, 3, 0});
    engine::Ref<BlobShadow> shadow = player->m_blodShadow;
    shadow->DestroyShadow();
    runtime.Step(0.1);
    EXPECT_FALSE(FindBlob(player) || FindBetterShadow());
    SettingManager::Instance().SetPicSetting(3);
    EXPECT_FALSE(FindBetterShadow()) << "nobody is there any more";
    // The next owner of the body may begin at the same place.
    player->Entity::Init(1, 2, 3, "", false);
    EXPECT_EQ(FindBlob(player)->GetTransform().Position(), (Vec3{5, 1.1f, 0}));
    EXPECT_TRUE(FindBetterShadow());

    SceneObject* bare = runtime.Create("bare");
    auto* marker = bare->AddComponent<ActorObj>();
    // The type must be 0 before Init runs, since that is where the shadow is made. Then there is
    // neither a clone nor a BlobShadow.
    marker->m_shadowType = 0;
    marker->Entity::Init(1, 2, 3, "", false);
    EXPECT_FALSE(FindBlob(marker) || marker->m_blodShadow);
}

}  // namespace
}  // namespace QEND
