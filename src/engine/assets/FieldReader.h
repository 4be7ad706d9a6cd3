// Fills described objects, records and plain values from JSON, field by field. Templates and scenes use it for their
// components, clips and shaders for their own content:
//
//     Ptr<Asset> ReadStates(const AssetSource& source) {
//         auto states = New<AnimatorStates>();
//         FieldReader(source).ReadFields(Json::ParseContentFile(source.bytes), *states);
//         return states;
//     }
//
// Only stored members can be set. A field that is unknown or does not fit is reported with its place and passed over.
// docs/content.md tells how each kind of field is written.
#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/AssetReader.h"
#include "engine/text/Json.h"

namespace engine {

class FieldReader {
public:
    explicit FieldReader(const AssetSource& source) : source_(source) {}

    // Sets the members of `target`. The caller reads the members in `skipped` itself.
    template <class T>
    void ReadFields(const Json& fields, T& target, std::initializer_list<std::string_view> skipped = {}) {
        if constexpr (detail::ObjectClass<T>)
            ReadFields(fields, target.GetType(), static_cast<Object*>(&target), skipped);
        else if constexpr (detail::RecordClass<T>)
            ReadFields(fields, TypeOf<T>(), static_cast<Record*>(&target), skipped);
        else
            ReadFields(fields, TypeOf<T>(), &target, skipped);
    }
    void ReadFields(const Json& fields, const TypeInfo& type, void* self,
                    std::initializer_list<std::string_view> skipped = {});

    // Returns a value of this type; throws if the text does not fit. Members of a plain value that are left out are
    // those of `currentValue`.
    Value ReadValue(const Json& json, const ValueType& type, const Value& currentValue = {});

    // Reports a problem with its place in the file.
    void Report(const Json& json, std::string_view problem) const;

    // Returns the object to which a field refers by a path inside the file; throws if there is none. Without this
    // function, such fields can't be set.
    std::function<Ref<Object>(std::string_view path, const TypeInfo& type)> findObject;

    // Returns where the fields belong, for messages: "Frame/Ok Button".
    std::function<std::string()> describeOwner;

private:
    Value ReadStruct(const Json& json, const TypeInfo& type, Value value);
    Value ReadRecord(const Json& json, const ValueType& type);
    Value LoadRecord(const Json& path, const TypeInfo& kind);
    std::string DescribePlace(const Json& json) const;

    const AssetSource& source_;
    std::vector<std::string> fields_;  // the names of the fields that are being read, outermost first
};

// A curve is written as its keys, [time, value] or [time, value, slope] or [time, value, slope before, slope after], or
// as an object with "keys" and "loops". Throws for anything else.
Ptr<Curve> ReadCurve(const Json& json);
// A gradient is written as its keys: [time, colour] for each.
Ptr<Gradient> ReadGradient(const Json& json);

}  // namespace engine
