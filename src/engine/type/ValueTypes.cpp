/*
 * Instantiates ValueTypeOf explicitly for bool, several number types, strings, Value, a TypeInfo
 * pointer and two kinds of vector, so that the code of these functions is generated in this
 * translation unit. Nothing is called here.
 */
#include "engine/type/ValueType.h"

namespace engine {

template const ValueType& ValueTypeOf<bool>();
template const ValueType& ValueTypeOf<int32_t>();
template const ValueType& ValueTypeOf<uint32_t>();
template const ValueType& ValueTypeOf<int64_t>();
template const ValueType& ValueTypeOf<uint64_t>();
template const ValueType& ValueTypeOf<float>();
template const ValueType& ValueTypeOf<double>();
template const ValueType& ValueTypeOf<std::string>();
template const ValueType& ValueTypeOf<std::string_view>();
template const ValueType& ValueTypeOf<Value>();
template const ValueType& ValueTypeOf<const TypeInfo*>();
template const ValueType& ValueTypeOf<std::vector<int32_t>>();
template const ValueType& ValueTypeOf<std::vector<std::string>>();

}  // namespace engine
