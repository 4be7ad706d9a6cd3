// Single bundles that are loaded by their path on this device, as older folders have them.
#include "PackedContent.h"
#include "engine/assets/Assets.h"
#include "res/BundleManager.h"
#include "res/LoadBundle.h"
#include "types.h"

namespace QEND {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

class LocalBundles : public PackedContent {
protected:
    // No Pack() runs here, so the folder has no bundles and no manifests when the load module
    // starts. The tests write the single files they need afterwards.
    LocalBundles() {
        AddGameTypes(runtime.Types());
        Start();
    }
    // Returns once the task has ended, so callers may pass callbacks that write to their local
    // variables.
    void RunTask(engine::Task task) {
        engine::Task running = loads->StartTask(std::move(task));
        StepUntil([&] { return running.Ended(); });
    }
    // The 7 is passed through to the callback as its first extra value, so "wolf 7" shows that
    // name, model and argument all arrived. If the callback is never called, the result stays
    // empty and equals neither expected text.
    std::string LoadModelAndDescribe(const std::string& name) {
        std::string found;
        RunTask(BundleManager::LoadModel(
            name,
            [&](const std::string& asked, engine::Ptr<engine::Template> made, engine::Value first, engine::Value,
                engine::Value) { found = asked + (made ? " " + first.ToText() : " is missing"); },
            7, {}, {}));
        return found;
    }
};

TEST_F(LocalBundles, LoadedModelStaysUntilReleased) {
    const std::string file = folder / "Model/wolf.data";
    Write(file, {{"Model/wolf.template", "{}"}});
    EXPECT_EQ(LoadModelAndDescribe("wolf"), "wolf 7");
    EXPECT_EQ(LoadModelAndDescribe("wolf"), "wolf 7");
    // With the file gone, the next "wolf 7" can only come from the model in memory. After the
    // release the same call has to go to the file again and fails.
    engine::files::Delete(file);
    EXPECT_EQ(LoadModelAndDescribe("wolf"), "wolf 7");
    BundleManager::ReleaseSingleBundle();
    EXPECT_EQ(LoadModelAndDescribe("wolf"), "wolf is missing");
    EXPECT_THAT(log.Take(), Contains(HasSubstr("load single assetbundle none :wolf")));
    // Models below LocalPathRoot are found, too.
    Write(BundleManager::LocalPathRoot() + "/Model/wolf.data", {{"Model/wolf.template", "{}"}});
    EXPECT_EQ(LoadModelAndDescribe("wolf"), "wolf 7");
}

TEST_F(LocalBundles, GroupsStayOpenUntilReleased) {
    Write(folder / "UI/CommonData/login.data", {{"UI/Old/Login.template", "{}"}});
    auto found = [] { return bool(engine::Shared<engine::Assets>().Find("UI/Old/Login.template")); };
    RunTask(BundleManager::LoadMainUI());  // there is no such group
    RunTask(BundleManager::LoadLoginUI());
    EXPECT_TRUE(found());
    BundleManager::ReleaseLoginBundle();
    EXPECT_FALSE(found());
}

TEST_F(LocalBundles, CopiesOnlyGameFiles) {
    engine::TempFolder players;
    engine::files::Write(players / "diary.txt", "secret");
    engine::files::Write(folder / "list.txt", "ours");
    auto copier = CoreEntry::CoreRootObj()->AddComponent<LoadBundle>();
    // This path begins with the game's folder but climbs out of it, such as /tmp/a/../b/diary.txt
    // for the folders /tmp/a and /tmp/b. Comparing the start of the path would not be enough to
    // refuse it.
    const std::string aside = "/../" + std::filesystem::path(players.Path()).filename().string() + "/diary.txt";
    // The allowed file comes first and fills copy.txt with "ours". The two refused sources must
    // then leave that text as it is, so the order matters.
    for (const std::string& from : {folder / "list.txt", players / "diary.txt", folder.Path() + aside}) {
        RunTask(copier->CopyFile("file://" + from, folder / "copy.txt", {}));
        EXPECT_EQ(engine::files::ReadText(folder / "copy.txt"), "ours") << from;
    }
}

TEST_F(LocalBundles, MissingAnimationOrSoundReturnsNull) {
    // The bundle exists but holds a template, so the request for a clip finds the wrong type. The
    // sound below has no file at all. Both callbacks still have to be called, with null.
    Write(folder / "Animation/walk.data", {{"Animation/walk.template", "{}"}});
    std::vector<std::string> heard;
    RunTask(BundleManager::LoadAnimation("walk", [&](const std::string& path, engine::Ptr<engine::AnimationClip> clip) {
        heard.push_back(path + (clip ? "" : " is no clip"));
    }));
    RunTask(BundleManager::LoadSound(
        "none",
        [&](const std::string& path, engine::Ptr<engine::AudioClip> clip, engine::Value, engine::Value, engine::Value) {
            heard.push_back(path + (clip ? "" : " is missing"));
        },
        {}, {}, {}));
    EXPECT_THAT(heard, ElementsAre("walk is no clip", "none is missing"));
}

}  // namespace
}  // namespace QEND
