// Functions of everything that stands in the world: it can be hidden and shown, its materials change, it stands on the
// ground, the registry knows it, and it has a radius.
#include "actor/ActorMgr.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Layers.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SkinnedMeshRenderer.h"
#include "res/PackedContent.h"

namespace QEND {
namespace {

using engine::Material;
using engine::SceneObject;
using engine::SkinnedMeshRenderer;

// Checks an actor on a small scene: a body that carries the ActorObj, and child parts with or
// without renderers. A test adds its parts before Init, then changes the actor and reads the
// result from scene objects, materials or colliders. Tests that call Init pack a Lua main file
// first. Renderers are asked for both the shared and the own material, which tells a change to
// this body from one that would reach others.
class Entities : public PackedContent {
protected:
    SceneObject* AddPart(const std::string& name) {
        SceneObject* part = runtime.Create(name);
        part->GetTransform().SetParent(&body->GetTransform());
        return part;
    }
    // Adds a part of the body with this number of materials.
    SkinnedMeshRenderer* AddSkin(size_t materials) {
        auto* skin = AddPart("skin")->AddComponent<SkinnedMeshRenderer>();
        std::vector<engine::Ptr<Material>> created(materials);
        // Each slot gets a Material of its own, so a changed colour can be traced to a single
        // slot. With 0 materials the loop does nothing and the renderer gets an empty list.
        for (auto& material : created) material = engine::New<Material>(engine::Shader::Find("Diffuse"));
        skin->SetSharedMaterials(std::move(created));
        return skin;
    }

    SceneObject* body = runtime.Create("body");
    // Members are initialised in the order of their declaration, so body has to stay above actor,
    // which is added to it.
    ActorObj* actor = body->AddComponent<ActorObj>();
};

TEST_F(Entities, HiddenEntityReappearsAtNextInit) {
    SceneObject* hand = AddPart("hand_left");
    SceneObject* name = AddPart("E_top");
    auto* skin = AddSkin(1);
    auto* badge = AddPart("badge")->AddComponent<engine::MeshRenderer>();
    // This part is destroyed between Init and HideSelf, so hiding has to cope with a renderer that
    // is gone by then.
    SceneObject& lostPart = AddSkin(1)->Owner();
    actor->HideSelf();
    EXPECT_TRUE(hand->ActiveSelf() && skin->Enabled()) << "it is not in the world yet";

    Pack({{"Lua/main.lua", ""}});
    actor->Init(1, 2, 3, "", false);
    runtime.DestroyNow(&lostPart);
    actor->HideSelf();
    EXPECT_FALSE(hand->ActiveSelf() || skin->Enabled() || badge->Enabled());
    EXPECT_TRUE(name->ActiveSelf());
    int32_t first = actor->EntityID;
    actor->Init(1, 2, 3, "", false);
    EXPECT_TRUE(hand->ActiveSelf() && skin->Enabled() && badge->Enabled()) << "each stay begins in sight";
    EXPECT_EQ(first, 1);
    EXPECT_EQ(actor->EntityID, 2);
}

TEST_F(Entities, MaterialChangesAffectOnlyOwnBody) {
    Pack({{"Lua/main.lua", ""}, {"Shaders.shader", "{}"}});
    std::vector<Text> shaders;
    for (std::string name : {"Character", "CharacterAlpha"}) {
        // For Character this makes RapnoMobile-Character.shader with the name
        // RapnoMobile/Character inside: a dash in the file name, a slash in the shader name that
        // the expectations use.
        shaders.push_back({"RapnoMobile-" + name + ".shader", R"({"name": "RapnoMobile/)" + name + R"("})"});
    }
    Write(BundleFilePath("shaders.content"), shaders);
    auto *oneMaterial = AddSkin(1), *twoMaterials = AddSkin(2), *noMaterial = AddSkin(0), *onFixedLayer = AddSkin(1);
    onFixedLayer->Owner().SetLayer(22);
    auto shared = oneMaterial->SharedMaterial();
    actor->SetMaterialShader("", "_Shine", 2);
    actor->Init(1, 2, 3, "", false);
    EXPECT_EQ(oneMaterial->SharedMaterial(), shared) << "nothing was changed before";

    actor->StealthSelf(true);
    EXPECT_EQ(oneMaterial->OwnMaterial()->ShaderName(), "RapnoMobile/CharacterAlpha");
    EXPECT_EQ(oneMaterial->OwnMaterial()->GetFloat("_BodyAlpha"), 0.5f);
    EXPECT_EQ(shared->ShaderName(), "Diffuse") << "others look as before";
    EXPECT_EQ(onFixedLayer->OwnMaterial()->ShaderName(), "Diffuse");
    actor->StealthSelf(false);
    // The end of stealth sets the Character shader; it does not bring back Diffuse, with which the
    // skin began.
    EXPECT_EQ(oneMaterial->OwnMaterial()->ShaderName(), "RapnoMobile/Character");

    // The integer is a packed colour with red in its highest byte: 0x33 is 51, and 51 / 255 = 0.2.
    actor->SetMaterialShader("", "_RimColor", 0x33000000);
    EXPECT_NEAR(oneMaterial->OwnMaterial()->GetColor("_RimColor").r, 0.2f, 0.001f);
    // With an empty property name nothing may be written, whether the shader name is empty or
    // unknown. An unchanged Version shows that.
    uint32_t version = oneMaterial->OwnMaterial()->Version();
    actor->SetMaterialShader("", "", 1);
    actor->SetMaterialShader("None/Such", "", 1);
    EXPECT_EQ(oneMaterial->OwnMaterial()->Version(), version);
    actor->SetMaterialColor("", "_Color", {1, 0, 0, 1});
    EXPECT_EQ(oneMaterial->OwnMaterial()->MainColor(), (engine::Color{1, 0, 0, 1}));
    // Of two materials just the last one is coloured.
    EXPECT_NE(twoMaterials->OwnMaterials()[0]->MainColor(), (engine::Color{1, 0, 0, 1}));
    EXPECT_EQ(twoMaterials->OwnMaterials()[1]->MainColor(), (engine::Color{1, 0, 0, 1}));
    EXPECT_EQ(noMaterial->OwnMaterial(), nullptr);
}

TEST_F(Entities, PositionIsPlacedOnGround) {
    SceneObject* hill = runtime.Create("hill");
    hill->SetLayer(engine::LayerNumber("ground"));
    // The box is 6 high around the origin, so its top is at y = 3, and it reaches from -5 to 5 in
    // x. At x = 2 the actor lands on it; at x = 20 there is no ground below and the height is 0.
    hill->AddComponent<engine::BoxCollider>()->SetSize({10, 6, 10});
    actor->SetPosition(2, 4);
    EXPECT_EQ(actor->GetPosition(), (engine::Vec3{2, 3, 4}));
    actor->SetPosition(20, 4);
    EXPECT_EQ(actor->GetPosition(), (engine::Vec3{20, 0, 4}));
}

TEST_F(Entities, RegistryFindsPlayersUntilRemoved) {
    ActorMgr& actors = *CoreEntry::gActorMgr();
    auto* player = runtime.Create("player")->AddComponent<PlayerObj>();
    player->ServerID = actor->ServerID = 5;
    actors.AddActorObj(nullptr);
    actors.AddActorObj(actor);
    EXPECT_EQ(actors.GetActorByServerID(5), nullptr) << "of no kind that is kept";
    actors.AddActorObj(player);
    actors.MainPlayer = player;
    EXPECT_EQ(actors.GetActorByServerID(5), player);
    EXPECT_EQ(actors.GetActorByServerID(6), nullptr);
    // Clearing empties the lookup by number but leaves MainPlayer set, so IsMainPlayer still says
    // yes.
    actors.ClearActor();
    EXPECT_EQ(actors.GetActorByServerID(5), nullptr);
    EXPECT_TRUE(actors.IsMainPlayer(5));
    actors.AddActorObj(player);
    runtime.DestroyNow(player);
    EXPECT_EQ(actors.GetActorByServerID(5), nullptr);
    EXPECT_FALSE(actors.IsMainPlayer(5));
}

TEST_F(Entities, PlayerRadiusFollowsControllerAndScale) {
    auto* player = body->AddComponent<PlayerObj>();
    EXPECT_EQ(player->GetColliderRadius(), 0.5f);
    body->AddComponent<engine::CharacterController>()->SetRadius(0.4f);
    body->GetTransform().SetLocalScale({2, 1, 1});
    // The controller's radius is multiplied by the scale, which is 2 along x alone: 0.4 * 2 = 0.8.
    EXPECT_EQ(player->GetColliderRadius(), 0.8f);
}

}  // namespace
}  // namespace QEND
