// Shows the sprite of the image on its object as a round picture, when scripts ask for it: faces of players.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class CirleTexture : public engine::Component {
public:
    static void Describe(engine::Type<CirleTexture>& type);
    void SetSpriteName();  // takes no name: shows the sprite that is there now
};

}  // namespace QEND
