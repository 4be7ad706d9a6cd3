// What the loading screens share: the glow that runs along with their bar, the tips, and the backdrop.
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

    // Loads one of the loading backdrops, in the player's language if there is such a one, for the next screens to
    // show.
    static engine::Task LoadBackdrop();
    // What the login shows, if it has pictures of its own. Each map lets go of them.
    static void LoadLoginPictures();
    // Lets go of everything that the last map had loaded.
    static void ClearScene();
    // What the update window showed, for the start to go on with.
    static engine::Ptr<engine::Texture>& KeptPicture();

    engine::Ref<engine::Text> _tip;
    engine::Ref<engine::Transform> EffectTran;  // the glow's parent
    std::string EffectName;
    engine::Ref<engine::MeshRenderer> EffectMR;  // the glow; looked up by its name when it is not set

protected:
    // The texts of the tips, in the player's language.
    void LoadTips();
    // Shows another tip every half second, for as long as this screen exists.
    engine::Task TurnTips();
    void MoveGlow(float progress);

    std::array<std::string, 4> _strtip;
};

}  // namespace QEND
