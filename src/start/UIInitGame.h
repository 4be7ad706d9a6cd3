// The loading window at the start of the game, and on the way back to the login: a bar and a line of text. In the
// version for a store's reviewers, it shows tips instead of the bar.
#pragma once

#include "engine/ui/RectTransform.h"
#include "scene/LoadingScreen.h"

namespace engine {
class RawImage;
}

namespace QEND {

class UIInitGame : public LoadingScreen {
public:
    static void Describe(engine::Type<UIInitGame>& type);

    // The width of the empty and of the full bar.
    float ProgresXStart = 23;
    float ProgresXEnd = 843;
    engine::Ref<engine::RectTransform> Progress;  // the filled part
    int32_t IS_REVIEW = 0;

    // Returns the picture behind the window; null when the window's template has none.
    engine::RawImage* FindBackdrop() const;

    // Sets the progress, from 0 to 1.
    void SetProgress(float progress);
    void SetLoadTip(const std::string& text);
    void SetHideProgress();
    engine::Task SetTip();

    void OnCreated() override;
    void OnDestroyed() override;
};

}  // namespace QEND
