// The labels, boxes and buttons that diagnostics called for in the last frame, as a picture over everything else.
// Internal to the window.
#pragma once

#include "engine/diagnostics/ImmediateUi.h"
#include "engine/ui/TextLayout.h"
#include "engine/ui/UiPicture.h"

namespace engine {

class ImmediatePicture {
public:
    void Build();
    const UiPicture& Get() const { return picture_; }

private:
    void AddText(const ImmediateUi::Item& item);
    void AddQuad(const Rect& area, const Rect& uv, const Color& color);

    UiPicture picture_;
    TextLayout layout_;
    float screenHeight_ = 0;
};

}  // namespace engine
