// Loads a scene whose bundle is there. One loaded in the background is held back until whoever listens to
// OnAsyncLoading lets it in.
#pragma once

#include <vector>

#include "engine/scene/SceneLoad.h"
#include "res/Loader.h"

namespace QEND {

class LevelLoader : public Loader {
public:
    static constexpr LoaderType Kind = SCENE;
    LevelLoader() : Loader(Kind) {}

    // Hears how far the load is: up to 0.9 while it goes on, and 1 when the scene only waits to be let in.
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
