// The dialog when the game cannot be started: try again, or quit. It is built into the program, since what failed may
// be the content, the scripts or the panels.
#pragma once

#include <string>

#include "engine/object/Component.h"

namespace QEND {

class StartFailure : public engine::Component {
public:
    static void Describe(engine::Type<StartFailure>& type);

    // What went wrong stands in the log, or is said here when trying again is of no use.
    static void Show(const std::string& reason = "");

    // Runs the start-up scene again, and the main script too if that had failed.
    void Retry();
    void Quit();
};

}  // namespace QEND
