// The dialog that is shown when the game can't be started: the player can try again or quit. It is built into the
// program, since what failed may be the content, the scripts or the panels.
#pragma once

#include <string>

#include "engine/object/Component.h"

namespace QEND {

class StartFailure : public engine::Component {
public:
    static void Describe(engine::Type<StartFailure>& type);

    // Shows the dialog. With a `reason`, it shows that and only lets the player quit, as trying again is of no use
    // then.
    static void Show(const std::string& reason = "");

    // Runs the start-up scene again, and the main script too if that had failed.
    void Retry();
    void Quit();
};

}  // namespace QEND
