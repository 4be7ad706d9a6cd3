// An object in the scenes of the login and of the role selection. It shows the scene's first panel and plays its music,
// which is the AudioSource on this object.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class MainUIScene : public engine::Component {
public:
    static void Describe(engine::Type<MainUIScene>& type);

    // Whether the next such scene begins with the login; true until the first one has come up.
    static bool& bLoginPanel();

    void OnFirstFrame() override;
};

}  // namespace QEND
