// Starts the game, in the scene "Init": creates the hub and its managers, lets the scripts start, and leads to the
// login.
//
// The main script has to define two functions: InitGame() is called again and again until it returns true, and
// GetInitProgress() returns how far it has come, from 0 to 1.
#pragma once

#include "engine/render/Texture.h"
#include "engine/type/Callback.h"
#include "start/LoginTransition.h"

namespace QEND {

class InitGame : public LoginTransition {
public:
    static void Describe(engine::Type<InitGame>& type);

    // The background picture of the update window, which the start shows, too.
    static engine::Ptr<engine::Texture> _textureBg();
    static void Set_textureBg(engine::Ptr<engine::Texture> texture);

    void Init();
    engine::Task InitProcess() override;
    void InitEnd();

    void OnCreated() override { CreateLoadingWindow(); }
    void OnFirstFrame() override;

private:
    // How many seconds of each frame the scripts' start may use.
    static constexpr double gap = 0.05;

    void RequireScriptStartFunctions();
    engine::Task StartScripts(float barShare);

    engine::Callback<bool()> m_LuaInitCall;
    engine::Callback<float()> m_LuaGetInitProCall;
};

}  // namespace QEND
