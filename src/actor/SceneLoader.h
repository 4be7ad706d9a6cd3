// Creates and removes the objects that the server announces.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class SceneLoader : public engine::Component {
public:
    static void Describe(engine::Type<SceneLoader>& type) { type.Base<engine::Component>(); }

    // Has the server show the main player and everything around him.
    void LoadPlayer();
};

}  // namespace QEND
