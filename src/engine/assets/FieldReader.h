// Fills described objects, records and plain values from JSON, field by field. Templates and scenes read their
// components so, clips and shaders their own content:
//
//     Ptr<Asset> ReadStates(const AssetSource& source) {
//         auto states = New<AnimatorStates>();
//         FieldReader(source).ReadFields(Json::ParseContent(source.bytes), *states);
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

    // Members called like one of `known` are the caller's own business.
    template <class T>
    void ReadFields(const Json& fields, T& target, std::initializer_list<std::string_view> known = {}) {
        if constexpr (detail::ObjectClass<T>)
            ReadFields(fields, target.GetType(), static_cast<Object*>(&target), known);
        else if constexpr (detail::RecordClass<T>)
            ReadFields(fields, TypeOf<T>(), static_cast<Record*>(&target), known);
        else
            ReadFields(fields, TypeOf<T>(), &target, known);
    }
    void ReadFields(const Json& fields, const TypeInfo& type, void* self,
                    std::initializer_list<std::string_view> known = {});

    // A value of this type; throws when the text does not fit. Members that are not told keep what `present` has.
    Value ReadValue(const Json& json, const ValueType& type, const Value& present = {});

    // Reports what is wrong at this place of the file.
    void Report(const Json& json, std::string_view problem) const;

    // Finds what a field refers to by a path inside the file; throws when there is nothing. Without it such fields
    // cannot be set.
    std::function<Ref<Object>(std::string_view path, const TypeInfo& type)> findObject;

    // Where the fields belong, asked for by messages only: "Frame/Ok Button".
    std::function<std::string()> owner;

private:
    Value ReadStruct(const Json& json, const TypeInfo& type, Value value);
    Value ReadRecord(const Json& json, const ValueType& type);
    std::string Place(const Json& json) const;

    const AssetSource& source_;
    std::vector<std::string> fields_;  // that are being read, outermost first
};

// A curve is written as its keys, [time, value] or [time, value, slope] or [time, value, slope before, slope after], or
// as an object with "keys" and "loops".
Ptr<Curve> ReadCurve(const Json& json);
// [time, colour] for each key.
Ptr<Gradient> ReadGradient(const Json& json);

}  // namespace engine
