// One guard around a step, such as those on the way into the world. One that fails is logged with its place, and the
// caller goes another way:
//
//     if (!TryStep("entering a map", [&] { Enter(); })) GiveUpMap("it fails");
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

template <class F>
bool TryStep(std::string_view place, F&& step) {
    bool done = false;
    engine::Guard(place, [&] {
        step();
        done = true;
    });
    return done;
}

}  // namespace QEND
