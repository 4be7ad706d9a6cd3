// Fades everything on and below its object: the alphas of all groups above a graphic multiply, up to the outermost
// canvas.
#pragma once

#include "engine/object/Component.h"

namespace engine {

class CanvasGroup : public Component {
public:
    static void Describe(Type<CanvasGroup>& type) { type.Base<Component>().Fields<&CanvasGroup::alpha>(); }

    float alpha = 1;
};

}  // namespace engine
