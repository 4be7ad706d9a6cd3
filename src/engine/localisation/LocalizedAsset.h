// Shows what a key stands for in the player's language: the picture of an image, the texture of a plain picture or a
// mesh, or the font of a text. A key without anything in this language leaves what the template shows.
#pragma once

#include <string>

#include "engine/object/Component.h"

namespace engine {

class LocalizedAsset : public Component {
public:
    static void Describe(Type<LocalizedAsset>& type);

    std::string key;

    // Runs when the object comes up, and each time the player chooses a language.
    void Show();
    void OnEnabled() override { Show(); }
};

}  // namespace engine
