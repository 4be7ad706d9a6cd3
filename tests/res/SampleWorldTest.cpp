// The sample world as a player gets it: packed, and loaded by path.
#include "PackedContent.h"
#include "PackedSample.h"
#include "actor/ObjectPoolManager.h"
#include "actor/SceneLoader.h"
#include "config/WornModels.h"
#include "engine/audio/AudioClip.h"
#include "engine/render/Shader.h"
#include "engine/ui/Font.h"
#include "res/ResourceLoader.h"
#include "types.h"

namespace QEND {
namespace {

class SampleWorld : public PackedContent {};

TEST_F(SampleWorld, LoadsFromItsBundles) {
    AddGameTypes(runtime.Types());
    CopyPackedSample(folder.Path());
    Start();
    ResourceLoader& loader = *CoreEntry::gResLoader();
    EXPECT_TRUE(loader.LoadResource("Animation/monster/mon012_xueren_pre"));
    EXPECT_TRUE(loader.LoadResource("UI/Prefabs/Main/UIMain"));
    EXPECT_TRUE(loader.LoadTextAsset("Lua/main.lua"));
    EXPECT_TRUE(loader.LoadShader("RapnoMobile/Character"));
    EXPECT_TRUE(loader.LoadFont("UI/Font/Main"));
    EXPECT_TRUE(loader.LoadAudioClip("Sound/ui/click"));
    EXPECT_TRUE(loader.LoadAudioClip("Sound/music/meadow"));

    // A new role of each job has a body of its own.
    CoreEntry::SetgObjPoolMgr(CoreEntry::CoreRootObj()->AddComponent<ObjectPoolManager>());
    // Names go into a set, so two jobs that share a body, or a body that isn't made, leave it
    // short: if jobs 1 and 2 came out with the same name, it would hold 3 instead of 4.
    std::set<std::string> bodies;
    for (int32_t job = 1; job <= 4; ++job) {
        // A null result is left out instead of being followed, so a missing body shows as a wrong
        // count below and not as a crash.
        auto* body = CoreEntry::gSceneLoader()->CreateGameObject(WornModels::GetClothesModelID(0, 0, job, 0));
        if (body) bodies.insert(body->Name());
    }
    EXPECT_EQ(bodies.size(), 4u);

    loads->LoadScene("Scene/map/meadow", nullptr, false, true);
    runtime.Step(0);
    EXPECT_EQ(runtime.ActiveScene(), "meadow");
    // This comes last, so that it also covers what the loads, the four bodies and the change of
    // scene may have reported.
    EXPECT_THAT(Problems(), testing::IsEmpty());
}

}  // namespace
}  // namespace QEND
