// The loading screen between two maps. It loads the next map's scene, shows the progress, and activates the scene when
// it is complete. It begins anew each time its object is switched on.
#pragma once

#include <optional>

#include "engine/scene/SceneLoad.h"
#include "engine/ui/ProgressBar.h"
#include "scene/LoadingScreen.h"

namespace engine {
class RawImage;
}

namespace QEND {

class LoadingWindowImpl : public LoadingScreen {
public:
    static void Describe(engine::Type<LoadingWindowImpl>& type);

    // Loads the scene of a map. If another map is being loaded, that load is given up, and its results are ignored.
    static void LoadScene(const std::string& strLevel);
    // Returns whether a map is being loaded, or has been loaded and comes up in the next frame.
    static bool IsLoadingMap();
    // Gives up the load, since the player goes elsewhere. The window stays open.
    static void CancelLoad();
    // Called in each frame. Gives up the map if its load fails, makes no progress or gets no loading screen.
    static void GiveUpMapIfStuck();
    // Shows the panels of the map that has just been loaded.
    static void ShowHud();

    // Seconds (unscaled time) after which a map is given up: without progress, and without a loading screen.
    static constexpr double ProgressTimeoutSeconds = 60, WindowTimeoutSeconds = 10;

    engine::Ref<engine::ProgressBar> LoadingProgress;
    engine::Ref<engine::SceneObject> sloder;  // the part of the bar that is hidden while an app store reviews the game
    engine::Ref<engine::RawImage> BackImage;

    // Shows the progress, in percent.
    void SetProgressBar(int32_t displayProgress);
    void SetBackSprite();
    void SetIS_REVIEW();

    void OnEnabled() override;
    void OnDisabled() override;

private:
    // Begins to load the scene that LoadScene has named last.
    void LoadNextMap();
    void GE_LOADSCENE_PROGRESS(const engine::Ptr<engine::SceneLoad>& operation, float step);
    // Carries out the load, from the frame after the screen has come up.
    engine::Task RunMapLoad();
    // Waits while the package with the map is still being downloaded, and shows its progress.
    engine::Task AwaitMapPackage();
    void StartSceneLoad();
    engine::Task LoadAndShowProgress();
    engine::Task CountBarUpTo(int32_t percent);
    void loadsceneFinished();

    int32_t m_displayProgress = 0;
    std::string m_scenePath;  // the scene that this window loads
    // The tip's usual text, while the tip shows the progress of a download.
    std::optional<std::string> m_tipBeforeDownload;
    engine::Task m_loadTask;
    engine::Ptr<engine::SceneLoad> _sceneOperat;
    float _sceneStep = 0;
    bool _realLoad = false;  // the map's bundle has been loaded
};

}  // namespace QEND
