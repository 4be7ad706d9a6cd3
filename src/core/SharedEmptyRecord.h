// SharedEmptyRecord<T>() returns an empty record, for functions that need one but were called with null. The game keeps
// one for each class: every call sets it back, and what was written into it is lost.
#pragma once

#include "engine/object/Runtime.h"

namespace QEND {

template <class T>
T* SharedEmptyRecord() {
    struct Holder {
        engine::Ptr<T> record = engine::New<T>();
    };
    T* blank = engine::Shared<Holder>().record.Get();
    *blank = T();
    return blank;
}

}  // namespace QEND
