// Runs a step, such as those on the way into the world, and returns whether it has succeeded. A failure is logged with
// the step's name, and the caller does something else:
//
//     if (!TryStep("entering a map", [&] { Enter(); })) GiveUpMap("it fails");
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

template <class F>
bool TryStep(std::string_view stepName, F&& step) {
    bool succeeded = false;
    engine::RunAndLogFailure(stepName, [&] {
        step();
        succeeded = true;
    });
    return succeeded;
}

}  // namespace QEND
