// One guard around each step of the way into the world. A step that fails is logged with its place, and the caller goes
// another way:
//
//     if (!TryStep("the map's data", [&] { Read(map); })) GiveUpMap(map);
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
