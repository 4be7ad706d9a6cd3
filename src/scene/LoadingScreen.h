// The base of the loading screens: the glow that runs along with their bar, the tips, and the backdrop.
#pragma once

#include <array>
#include <string>

#include "engine/render/MeshRenderer.h"
#include "engine/render/Texture.h"
#include "engine/ui/Text.h"

namespace QEND {

class LoadingScreen : public engine::Component {
public:
    static void Describe(engine::Type<LoadingScreen>& type);

    // Loads a random backdrop for the next loading screens: in the player's language if there is one, else in English.
    static engine::Task PreloadBackdrop();
    // Loads the pictures of the login if the settings name some. Each map releases them.
    static void LoadLoginPictures();
    // Releases everything that was loaded for the last map.
    static void ClearScene();
    // The picture of the update window, with which the start of the game goes on.
    static engine::Ptr<engine::Texture>& PictureOfUpdateWindow();

    engine::Ref<engine::Text> _tip;
    engine::Ref<engine::Transform> EffectTran;  // the glow's parent
    std::string EffectName;
    engine::Ref<engine::MeshRenderer> EffectMR;  // the glow; looked up by its name when it is not set

protected:
    // Reads the texts of the tips in the player's language.
    void LoadTips();
    // Shows another tip every half second, for as long as this screen exists.
    engine::Task CycleTips();
    void MoveGlow(float progress);

    std::array<std::string, 4> _strtip;
};

}  // namespace QEND
