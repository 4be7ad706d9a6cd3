// Copies of records of any described class.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class Clone : public engine::Record {
public:
    static void Describe(engine::Type<Clone>& type);

    // With copies of the records that it refers to, and of theirs. Lists are copied with the items they hold.
    static engine::Ptr<engine::Record> Copy(const engine::Ptr<engine::Record>& obj);
    // The record alone: what it refers to is shared. None for none and for a class that scripts cannot make.
    static engine::Ptr<engine::Record> CopyFields(const engine::Ptr<engine::Record>& src);
    // What scripts hand over: a plain value needs neither of these.
    static engine::Value CopyValue(const engine::Value& value, decltype(Copy)& copyRecord);
};

}  // namespace QEND
