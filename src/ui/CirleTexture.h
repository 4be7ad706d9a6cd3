// Shows the sprite of the image on its object as a round picture, such as a player's face. Scripts call SetSpriteName()
// for that.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class CirleTexture : public engine::Component {
public:
    static void Describe(engine::Type<CirleTexture>& type);
    void SetSpriteName();  // takes no name: shows the image's present sprite
};

}  // namespace QEND
