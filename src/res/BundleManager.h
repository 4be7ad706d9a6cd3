// Single bundles with the extension ".data" by their address on this device, for scripts: groups of the UI, models,
// effects, sounds and animations. The game's own content does not come this way (see LoadModule).
#pragma once

#include <string>

#include "engine/animation/AnimationClip.h"
#include "engine/assets/Bundle.h"
#include "engine/audio/AudioClip.h"
#include "engine/scene/Template.h"
#include "engine/type/Callback.h"

class BundleManager {
public:
    using Value = engine::Value;
    // All are called with none when there is no such bundle.
    using LoadSingleFinish = engine::Callback<void(const std::string& modelName, engine::Ptr<engine::Template> resObj,
                                                   Value param1, Value param2, Value param3)>;
    using LoadSoundFinish =
        engine::Callback<void(const std::string& modelName, engine::Ptr<engine::AudioClip> audioClip, Value param1,
                              Value param2, Value param3)>;
    using LoadAnimationFinish =
        engine::Callback<void(const std::string& animPath, engine::Ptr<engine::AnimationClip> animClip)>;

    // The folders and files below LocalPathRoot, or below the package.
    static constexpr const char* FolderLoginUI = "Login";
    static constexpr const char* FolderMainUI = "MainUI";
    static constexpr const char* FolderCommonUI = "Tips";
    static constexpr const char* UIFontName = "font.data";
    static constexpr const char* UIBaseName = "baseui.data";
    static constexpr const char* UISoundName = "uisound.data";
    static constexpr const char* UILoginName = "login.data";
    static constexpr const char* UIMainName = "main.data";
    static constexpr const char* UICommonName = "common.data";
    static constexpr const char* PathUICommon = "/UI/CommonData";
    static constexpr const char* PathUIPrefab = "/UI/Prefabs";
    static constexpr const char* PathModelPrefab = "/Model";
    static constexpr const char* PathEffectPrefab = "/Effect";
    static constexpr const char* PathSoundPrefab = "/Sound";
    static constexpr const char* PathAnimationAsset = "/Animation";
    static constexpr const char* PathTableData = "/Data";

    static void Describe(engine::Type<BundleManager>& type);

    // The package, and where the tools of a developer put bundles.
    static std::string LocalLoadPath();
    static std::string DevelopOutputPath();
    static std::string UpdateOutputPath();
    static std::string LocalPathRoot();
    // Below the game's data when it is there, else in the package.
    static std::string GetBundleLoadPath(const std::string& subFolder, const std::string& localName);
    static std::string GetBundleLoadUrl(const std::string& subFolder, const std::string& localName);

    // All of these are to be started on a component. Each group is loaded once.
    static engine::Task LoadLoginUI();
    static engine::Task LoadFontUI();
    static engine::Task LoadCommonUI();
    static engine::Task LoadMainUI();
    // A template that is asked for more than once is kept.
    static engine::Task LoadModel(std::string modelName, LoadSingleFinish delFinish, Value param1, Value param2,
                                  Value param3);
    static engine::Task LoadEffect(std::string modelName, LoadSingleFinish delFinish, Value param1, Value param2);
    static engine::Task LoadSound(std::string soundPath, LoadSoundFinish delFinish, Value param1, Value param2,
                                  Value param3);
    static engine::Task LoadAnimation(std::string animPath, LoadAnimationFinish delFinish);

    static void ReleaseLoginBundle();
    static void CleanGroupBundle(const std::string& groupName);
    static void ReleaseGroupBundle();
    static void ReleaseSingleBundle();

    // Gives all materials below their shaders anew, by the names of these.
    static void ChangeShader(engine::Transform& obj);
};
