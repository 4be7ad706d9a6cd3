// One argument of a UI event: a value of any kind, and which kind its sender gave.
#pragma once

#include "engine/type/Type.h"

namespace QEND {

class ValueArg {
public:
    enum ValueType : int32_t {
        NoValue = 0,
        BoolValue = 1,
        IntValue = 2,
        FloatValue = 3,
        DoubleValue = 4,
        StringValue = 5,
        SceneObjectValue = 6,
        OtherObject = 7
    };

    static void Describe(engine::Type<ValueArg>& type);

    template <class T>
    void SetValue(const T& value) {
        Set(engine::ToValue(value));
        if (std::same_as<T, float>) mValueType = FloatValue;
    }
    // Returns the value, or the text "NoValue" when none was set.
    engine::Value GetValue() const { return mValueType == NoValue ? engine::Value("NoValue") : value; }
    ValueType Kind() const { return mValueType; }

private:
    void Set(engine::Value newValue);

    ValueType mValueType = NoValue;
    engine::Value value;
};

}  // namespace QEND
