// The loading window of the game's start and of the way back to the login: a bar and a line of text. A store's
// reviewers see tips in place of the bar.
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

    // The bar's width when it is empty and when it is full.
    float ProgresXStart = 23;
    float ProgresXEnd = 843;
    engine::Ref<engine::RectTransform> Progress;  // the filled part
    int32_t IS_REVIEW = 0;

    // The picture behind the window; none when its template has none.
    engine::RawImage* Backdrop() const;

    // 0 to 1.
    void SetProgress(float v);
    void SetLoadTip(const std::string& text);
    void SetHideProgress();
    engine::Task SetTip();

    void OnCreated() override;
    void OnDestroyed() override;
};

}  // namespace QEND
