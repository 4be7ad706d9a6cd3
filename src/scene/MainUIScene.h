// Stands in the scenes of the login and of the roles: brings up the scene's first panel, and its music, which is the
// sound source on this object.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class MainUIScene : public engine::Component {
public:
    static void Describe(engine::Type<MainUIScene>& type);

    // The first such scene of a game begins with the login.
    static bool& bLoginPanel();

    void OnFirstFrame() override;
};

}  // namespace QEND
