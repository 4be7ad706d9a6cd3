// Loads single bundles with the extension ".data", for scripts: groups of the UI, models, effects, sounds and
// animations. The game's own content comes from LoadModule.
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
    // All get null when there is no such bundle.
    using LoadSingleFinish = engine::Callback<void(const std::string& modelName, engine::Ptr<engine::Template> resObj,
                                                   Value param1, Value param2, Value param3)>;
    using LoadSoundFinish =
        engine::Callback<void(const std::string& modelName, engine::Ptr<engine::AudioClip> audioClip, Value param1,
                              Value param2, Value param3)>;
    using LoadAnimationFinish =
        engine::Callback<void(const std::string& animPath, engine::Ptr<engine::AnimationClip> animClip)>;

    // Names of folders and files below LocalPathRoot, or below the package.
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

    // Returns the path of the package.
    static std::string LocalLoadPath();
    // Returns the folder in which developers' tools put bundles.
    static std::string DevelopOutputPath();
    static std::string UpdateOutputPath();
    static std::string LocalPathRoot();
    // Returns the path of a bundle: below the game's data if it is there, else in the package.
    static std::string GetBundleLoadPath(const std::string& subFolder, const std::string& localName);
    static std::string GetBundleLoadUrl(const std::string& subFolder, const std::string& localName);

    // Load the bundles of the UI, each group only once. Start these functions as tasks of a component.
    static engine::Task LoadLoginUI();
    static engine::Task LoadFontUI();
    static engine::Task LoadCommonUI();
    static engine::Task LoadMainUI();
    // Loads a model and calls back with its template. One that is asked for again is kept in memory.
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

    // Assigns their shaders again, by name, to all materials below the object.
    static void ChangeShader(engine::Transform& obj);
};
