// Shows what `key` stands for in the player's language: the sprite of an image, the texture of a RawImage or a mesh, or
// the font of a text. If there is nothing in this language, the object keeps what its template shows.
#pragma once

#include <string>

#include "engine/object/Component.h"

namespace engine {

class LocalizedAsset : public Component {
public:
    static void Describe(Type<LocalizedAsset>& type);

    std::string key;

    // Called when the component is enabled, and each time the player chooses a language.
    void Show();
    void OnEnabled() override { Show(); }
};

}  // namespace engine
