// Makes the content that lies on this device ready and starts the game with it. Stands in the program's first scene.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class ContentStart : public engine::Component {
public:
    static void Describe(engine::Type<ContentStart>& type) { type.Base<engine::Component>(); }

    void OnFirstFrame() override;
};

}  // namespace QEND
