// For functions that rely on a record and are called with none: the game's one empty record of a class. Whatever the
// last of them has written into it is gone.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

template <class T>
T* Blank() {
    struct Holder {
        engine::Ptr<T> record = engine::New<T>();
    };
    T* blank = engine::Shared<Holder>().record.Get();
    *blank = T();
    return blank;
}

}  // namespace QEND
