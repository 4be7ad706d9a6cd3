// Shows the sprite of the image on its object as a round picture, when scripts ask for it: faces of players.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class CirleTexture : public engine::Component {
public:
    static void Describe(engine::Type<CirleTexture>& type);
    void SetSpriteName();  // takes no name: shows the sprite that is there now
};

// Ties what it sits on to the screen again while a phone still turns and settles.
class UIAnchorUpdate : public engine::Component {
public:
    static void Describe(engine::Type<UIAnchorUpdate>& type);
    int32_t SetCount = 10;
    void OnFirstFrame() override;

private:
    engine::Task Repeat();
};

}  // namespace QEND
