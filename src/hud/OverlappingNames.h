// Fades names that would cover each other: the more important one stays, the others come back when there is room for
// them.
#pragma once

#include "engine/ui/Text.h"

namespace QEND {

class OverlappingNames {
public:
    // Adds the text of something that hangs directly below a canvas; the lowest rank is read first. `fadedObject` is
    // the object that is faded: the text itself, or one that contains it.
    void Add(engine::Transform& item, const engine::Text* text, engine::SceneObject& fadedObject, float rank);
    // Fades out a name that nobody needs to read now.
    static void FadeOutStep(engine::SceneObject& fadedObject) { FadeStep(fadedObject, false); }
    // Fades each name a step in or out. Has to be called in each frame, after all names were added again.
    void FadeStepAndClear();

private:
    struct Name {
        engine::Transform* item;
        engine::SceneObject* fadedObject;
        engine::Rect area;  // on the canvas
        float bottom;       // the lower edge of all that belongs to the name
        float rank;
    };
    static bool Covers(const Name& name, const Name& shownName);
    static void FadeStep(engine::SceneObject& fadedObject, bool fadesIn);

    std::vector<Name> names;
};

}  // namespace QEND
