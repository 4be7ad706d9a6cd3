// The loading screen between two maps. It loads the next map's scene, shows how far that is, and lets the scene in when
// it is complete. It stands on the loading screen's objects and begins each time they come up.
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

    // Into the scene of a map. One that is under way elsewhere is given up: what still comes of it counts for nothing.
    static void LoadScene(const std::string& strLevel);
    // Whether a map is being loaded, or is loaded and does not stand yet.
    static bool IsUnderWay();
    // The game goes elsewhere.
    static void Cancel();
    // In each frame. A load that fails, stands still or finds no screen is given up.
    static void Watch();
    // The map that was loaded stands: its panels come up.
    static void Leave();

    // Seconds of the unscaled clock without a sign of progress, and without a loading screen.
    static constexpr double Patience = 60, WindowPatience = 10;

    engine::Ref<engine::ProgressBar> LoadingProgress;
    engine::Ref<engine::SceneObject> sloder;  // what a store's reviewers do not see of the bar
    engine::Ref<engine::RawImage> BackImage;

    // In percent.
    void SetProgressBar(int32_t displayProgress);
    void SetBackSprite();
    void SetIS_REVIEW();

    void OnEnabled() override;
    void OnDisabled() override;

private:
    // With the map that is loaded now.
    void Begin();
    void GE_LOADSCENE_PROGRESS(const engine::Ptr<engine::SceneLoad>& operation, float step);
    // From the frame after the screen came up.
    engine::Task Run();
    // The map may come with a package that is still on its way.
    engine::Task AwaitContent();
    void StartLoad();
    engine::Task ShowProgress();
    engine::Task CountTo(int32_t percent);
    void loadsceneFinished();

    int32_t m_displayProgress = 0;
    std::string m_level;                    // that this window loads
    std::optional<std::string> m_usualTip;  // while it tells of what is on its way
    engine::Task m_run;
    engine::Ptr<engine::SceneLoad> _sceneOperat;
    float _sceneStep = 0;
    bool _realLoad = false;  // its bundle is there
};

}  // namespace QEND
