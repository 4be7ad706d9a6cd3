// Runs a step, such as those on the way into the world, and returns whether it has succeeded. A failure is logged with
// its place, and the caller does something else:
//
//     if (!TryStep("entering a map", [&] { Enter(); })) GiveUpMap("it fails");
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

template <class F>
bool TryStep(std::string_view place, F&& step) {
    bool done = false;
    engine::RunAndLogFailure(place, [&] {
        step();
        done = true;
    });
    return done;
}

}  // namespace QEND
