// Copies of records of any described class.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class Clone : public engine::Record {
public:
    static void Describe(engine::Type<Clone>& type);

    // Returns a copy of the record, with copies of the records that it refers to, and of theirs. Lists are copied, but
    // not the records in them.
    static engine::Ptr<engine::Record> Copy(const engine::Ptr<engine::Record>& obj);
    // Returns a copy of the record alone, which refers to the same records. Null for null, and for a class that has no
    // constructor without arguments.
    static engine::Ptr<engine::Record> CopyShallow(const engine::Ptr<engine::Record>& src);
    // Scripts call this. It returns a struct, such as a vector, as it is, and copies a record with `copyRecord`. Throws
    // TypeMismatch for a number or a text.
    static engine::Value CopyValue(const engine::Value& value, decltype(Copy)& copyRecord);
};

}  // namespace QEND
