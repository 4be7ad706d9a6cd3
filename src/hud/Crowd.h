// Names that hang over the same place and would hide each other: the more important one is read, the others fade away
// until there is room for them.
#pragma once

#include "engine/ui/Text.h"

namespace QEND {

class Crowd {
public:
    // A text of something that hangs directly below a canvas; the lowest rank is read first. `fades` is the text
    // itself, or an object that has it.
    void Add(engine::Transform& item, const engine::Text* text, engine::SceneObject& fades, float rank);
    // A name that nobody needs to read now.
    static void Hide(engine::SceneObject& fades) { Fade(fades, false); }
    // Decides about all names that were added since the last call.
    void MakeRoom();

private:
    struct Name {
        engine::Transform* item;
        engine::SceneObject* fades;
        engine::Rect area;  // on the canvas
        float foot;         // the lower edge of all that belongs to it
        float rank;
    };
    static bool Overlap(const Name& name, const Name& read);
    static void Fade(engine::SceneObject& fades, bool in);

    std::vector<Name> names;
};

}  // namespace QEND
