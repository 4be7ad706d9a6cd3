// Loads a scene whose bundle is in memory. A scene that is loaded in the background isn't entered until a listener of
// OnAsyncLoading allows it.
#pragma once

#include <vector>

#include "engine/scene/SceneLoad.h"
#include "res/Loader.h"

namespace QEND {

class LevelLoader : public Loader {
public:
    static constexpr LoaderType Kind = SCENE;
    LevelLoader() : Loader(Kind) {}

    // Called with the progress of the load: up to 0.9 while it goes on, and 1 when the scene only waits for permission
    // to start.
    using AsyncLoading = engine::Callback<void(const engine::Ptr<engine::SceneLoad>& operation, float rate)>;
    static std::vector<AsyncLoading>& OnAsyncLoading();

    using Loader::Init;
    void Load() override;
    void Update() override;
    void Reset() override;

protected:
    void OnLoadCompleted(const engine::Value& data) override;

private:
    void OnLoadProgress(float rate);

    engine::Ptr<engine::SceneLoad> m_request;
};

}  // namespace QEND
