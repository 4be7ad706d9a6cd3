/*
 * Stores a UI event's argument together with a tag for its kind, which Set derives from the value
 * itself.
 */
#include "core/ValueArg.h"

#include "engine/object/SceneObject.h"

namespace QEND {

void ValueArg::Describe(engine::Type<ValueArg>& type) {
    type.Constructor<>()
        .Property("mValueType", &ValueArg::Kind)
        .Method("SetValue", &ValueArg::SetValue<engine::Value>)
        .Methods<&ValueArg::GetValue>();
}

void ValueArg::Set(engine::Value newValue) {
    using Kind = engine::Value::Kind;
    switch (newValue.GetKind()) {
        case Kind::Bool:
            mValueType = BoolValue;
            break;
        case Kind::Int:
            mValueType = IntValue;
            break;
        case Kind::Number:
            // SetValue changes this to FloatValue afterwards when its argument was a C++ float.
            mValueType = DoubleValue;
            break;
        case Kind::Text:
            mValueType = StringValue;
            break;
        case Kind::Object:
            mValueType = newValue.ObjectRef().As<engine::SceneObject>() ? SceneObjectValue : OtherObject;
            break;
        default:
            // A value of no listed kind still counts as set, so GetValue returns it and not
            // "NoValue".
            mValueType = OtherObject;
    }
    value = std::move(newValue);
}

}  // namespace QEND
