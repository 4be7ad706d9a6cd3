// Labels, boxes and buttons for diagnostics: no objects, just calls in each frame from the hook OnDraw.
//
//     if (Shared<ImmediateUi>().Button({10, 60, 100, 30}, "60 fps")) device.targetFrameRate = 60;
//
// Rectangles are in pixels from the top left of the screen. The window draws what was added in the last frame.
#pragma once

#include <string>
#include <vector>

#include "engine/math/Vector.h"

namespace engine {

class ImmediateUi {
public:
    ImmediateUi();

    struct Item {
        enum class Kind : uint8_t { Label, Box, Button } kind;
        Rect area;
        std::string text;
        Color color;
        float size;  // of the text, in pixels
    };

    void Label(const Rect& area, std::string text, const Color& color = {1, 1, 1, 1}, float size = 16);
    void Box(const Rect& area, std::string text);
    // Returns true in the frame in which the mouse or a finger goes down on the button.
    bool Button(const Rect& area, std::string text);

    const std::vector<Item>& Items() const { return items_; }

private:
    std::vector<Item> items_;
};

}  // namespace engine
